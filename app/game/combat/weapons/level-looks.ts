/** How far a gun is upgraded shows on its shots and on its flash: they grow, glow from level 10, and burn white from level 25. */
import type { Group } from "three";
import { publish } from "../../core/services";
import { getWeaponLevel, weaponTier } from "../../core/state/lookups";
import type { WeaponStats } from "../../core/tables";
import { clamp01 } from "../../core/values/rounding";
import { addProjectileHalo } from "../../engine/effects/shared-looks";

/** Size of a shot: up to 18 % more at level 35. */
function sizeFor(level: number): number {
  return 1 + 0.18 * clamp01((level - 1) / 34);
}

const tierOf = (id: string) => weaponTier(getWeaponLevel(id));

/** Size of the muzzle's flash. */
const flashSize = (id: string) => 1 + 0.3 * tierOf(id);

/** Recoil of one shot, 0 to 1; the heavy guns kick with all they have. */
export function kickOf(id: string): number {
  const base = id === "rail" || id === "nova" ? 1 : 0.55;
  return Math.min(1, base * (1 + 0.22 * tierOf(id)));
}

/** Breadth of the halo of a shot, as a share of the look's own measure, and its opacity, by tier. */
const HALOS = [
  [0, 0],
  [0.5, 0.4],
  [0.66, 0.6],
] as const;

/** Shows a weapon's level on one of its shots, once. */
export function dress(mesh: Group, { id, color }: Pick<WeaponStats, "id" | "color">): Group {
  if (mesh.userData.dvLevelLook) return mesh;
  mesh.userData.dvLevelLook = true;
  const level = getWeaponLevel(id);
  mesh.scale.multiplyScalar(sizeFor(level));
  const [size, opacity] = HALOS[weaponTier(level)];
  if (size > 0) addProjectileHalo(mesh, color, size, opacity).name = "dvShotHalo";
  if (weaponTier(level) === 2) addProjectileHalo(mesh, 0xffffff, 0.2, 0.85).name = "dvShotCore";
  return mesh;
}

const weaponLooks = { version: "1.3.13", sizeFor, tier: weaponTier, dress, flashSize };

declare module "../../core/services" {
  interface Services {
    virizaWeaponLooks: typeof weaponLooks;
  }
}

publish("virizaWeaponLooks", weaponLooks);
