/**
 * Makes a gun's level visible: shots and muzzle flash get larger, glow from level 10, and have a white core from level
 * 25.
 */
import type { Group } from "three";
import { publish } from "../../core/services";
import { getWeaponLevel, weaponTier } from "../../core/state/lookups";
import type { WeaponId, WeaponStats } from "../../core/tables";
import { clamp01 } from "../../core/values/math";
import { addProjectileHalo } from "../../engine/effects/shared-materials";
import { WEAPON_STYLES } from "./weapon-styles.data";

/** Size factor of a shot, up to 1.18 at level 35. */
function sizeFor(level: number): number {
  return 1 + 0.18 * clamp01((level - 1) / 34);
}

const tierOf = (id: string) => weaponTier(getWeaponLevel(id));

/** Size factor of the muzzle flash. */
const flashSize = (id: string) => 1 + 0.3 * tierOf(id);

/** Recoil of one shot, 0 to 1. */
export function recoilOf(id: WeaponId): number {
  return Math.min(1, WEAPON_STYLES[id].recoil * (1 + 0.22 * tierOf(id)));
}

/** By tier: size and opacity of a shot's halo. */
const HALOS = [
  [0, 0],
  [0.5, 0.4],
  [0.66, 0.6],
] as const;

/** Applies the gun's level to the mesh of a shot. Calling it again has no effect. */
export function applyLevelLook(mesh: Group, { id, color }: Pick<WeaponStats, "id" | "color">): Group {
  if (mesh.userData.dvLevelLook) return mesh;
  mesh.userData.dvLevelLook = true;
  const level = getWeaponLevel(id);
  mesh.scale.multiplyScalar(sizeFor(level));
  const [size, opacity] = HALOS[weaponTier(level)];
  if (size > 0) addProjectileHalo(mesh, color, size, opacity).name = "dvShotHalo";
  if (weaponTier(level) === 2) addProjectileHalo(mesh, 0xffffff, 0.2, 0.85).name = "dvShotCore";
  return mesh;
}

const weaponLooks = { version: "1.3.13", sizeFor, tier: weaponTier, dress: applyLevelLook, flashSize };

declare module "../../core/services" {
  interface Services {
    virizaWeaponLooks: typeof weaponLooks;
  }
}

publish("virizaWeaponLooks", weaponLooks);
