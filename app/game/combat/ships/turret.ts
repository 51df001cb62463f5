/** The turret of the player's ship. It turns towards its last target, and its barrels fire in turn. */
import { type Group, type Object3D, Vector3 } from "three";
import { clock } from "../../core/loop/clock";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { publish, services } from "../../core/services";
import { getWeaponLevel, weaponTier } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { clamp, smoothstep, wrapAngle } from "../../core/values/math";
import { disposeObject3D } from "../../engine/scene/disposal";
import { hasEnhancedVisuals } from "./enhanced-visuals";
import { addRim } from "./rim-light";
import type { ShipTemplate } from "./ship-template";
import { buildTurret, type Turret } from "./turret-model";

/** Progress at which a flash is all but invisible. */
const FLASH_NEARLY_OVER = 0.999;
/** Barrels that fire within this time flash together. */
const VOLLEY_MS = 6;
/** How long the turret keeps aiming at its last target. */
const AIM_MS = 700;

type Flash = ReturnType<ReturnType<NonNullable<typeof services.VirizaMuzzleFxFactory>>["build"]>;

/** The turret on the player's ship. */
const mounted = {
  model: null as Group | null,
  flash: null as Flash | null,
  /** When a barrel last fired. */
  flashAt: Number.NEGATIVE_INFINITY,
  /** The barrel that flashes; -1 = all. */
  barrel: -1,
  /** Whether the flash has been drawn once, so that its shaders are compiled. */
  isFlashCompiled: false,
};

const gunOf = (model: Group) => model.userData.turret as Turret;
const currentTier = () => weaponTier(getWeaponLevel(progress.weapon));

/** Mounts the equipped gun on a hull and removes the previous one. */
export function mountTurret(hull: Group): void {
  const old = mounted.model;
  if (old?.parent === hull) {
    hull.remove(old);
    disposeObject3D(old);
  }
  const model = buildTurret(progress.weapon, currentTier());
  model.position.set(...(hull.userData.hdTemplate as ShipTemplate).mount);
  if (hasEnhancedVisuals) addRim(model);
  hull.add(model);
  Object.assign(mounted, { model, flash: null, flashAt: Number.NEGATIVE_INFINITY, isFlashCompiled: false });
}

function attachFlash({ weaponId, muzzles, head }: Turret): Flash | null {
  const flash = services.VirizaMuzzleFxFactory?.().build(
    weaponId,
    muzzles.map(({ x, y, z }) => [x, y, z] as const),
  );
  if (!flash) return null;
  flash.group.traverse((part: Object3D) => {
    part.renderOrder = DRAW_ORDER.muzzleFlash;
    part.frustumCulled = false;
  });
  head.add(flash.group);
  return flash;
}

/** Updates the turret each frame. Call it after the hull has been posed. */
export function updateTurret(hull: Group, seconds: number): void {
  const current = mounted.model && gunOf(mounted.model);
  if (current?.weaponId !== progress.weapon || current.tier !== currentTier()) mountTurret(hull);
  const model = mounted.model as Group;
  const gun = gunOf(model);
  aimHead(model, gun, Math.min(1, 14 * seconds));
  gun.recoil = Math.max(0, gun.recoil - 7 * seconds);
  const slide = smoothstep(gun.recoil);
  gun.head.position.z = -0.012 * slide;
  gun.barrel.position.z = -0.075 * slide;
  mounted.flash ??= attachFlash(gun);
  drawFlash(gun.weaponId);
}

const target = new Vector3();

function aimHead(model: Group, { head }: Turret, share: number): void {
  const aim = services.__virizaAim;
  let yaw = 0;
  let pitch = 0;
  if (aim && clock.now() - aim.at < AIM_MS) {
    model.updateWorldMatrix(true, false);
    const { x, y, z } = model.worldToLocal(target.copy(aim));
    yaw = Math.atan2(x, z);
    pitch = -0.7 * clamp(Math.atan2(y, Math.hypot(x, z)), 0, 0.75);
  }
  const heading = head.rotation.y + wrapAngle(yaw - head.rotation.y) * share;
  head.rotation.set(head.rotation.x + (pitch - head.rotation.x) * share, heading, 0, "YXZ");
}

function drawFlash(id: string): void {
  const { flash, flashAt, barrel, isFlashCompiled } = mounted;
  if (!flash) return;
  let age = (clock.now() - flashAt) / flash.look.ms;
  // Draw the flash once before the first shot, so that compiling its shaders doesn't delay it.
  if (age >= 1 && !isFlashCompiled) age = FLASH_NEARLY_OVER;
  mounted.isFlashCompiled = true;
  flash.group.visible = age < 1;
  if (age >= 1) return;
  flash.group.scale.setScalar(services.virizaWeaponLooks?.flashSize(id) ?? 1);
  flash.set(age, barrel);
}

declare module "../../core/services" {
  interface Services {
    VirizaTurret: {
      /** World position of the next barrel to fire; null without a turret. The vector is reused by the next call. */
      nextMuzzle(): Vector3 | null;
      /** Plays recoil (0 to 1) and flash of the barrel that `nextMuzzle` returned last. */
      kick(amount?: number): void;
      /** The turret's model, if there is one. */
      readonly turret: Group | null;
    };
  }
}

const muzzle = new Vector3();

publish("VirizaTurret", {
  nextMuzzle() {
    const { model } = mounted;
    if (!model?.parent?.parent) return null;
    const gun = gunOf(model);
    gun.head.updateWorldMatrix(true, false);
    return gun.head.localToWorld(muzzle.copy(gun.muzzles[gun.next++ % gun.muzzles.length] as Vector3));
  },
  kick(amount = 1) {
    if (!mounted.model) return;
    const gun = gunOf(mounted.model);
    gun.recoil = Math.min(1, gun.recoil + amount);
    const count = gun.muzzles.length;
    const barrel = (gun.next - 1 + count) % count;
    const now = clock.now();
    mounted.barrel = now - mounted.flashAt < VOLLEY_MS && barrel !== mounted.barrel ? -1 : barrel;
    mounted.flashAt = now;
  },
  get turret() {
    return mounted.model;
  },
});
