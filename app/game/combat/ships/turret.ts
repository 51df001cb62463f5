/** The mounted gun on the ship's back: it turns to its last target, its barrels fire in turn, slide back and flash. */
import { type Group, type Object3D, Vector3 } from "three";
import { clock } from "../../core/loop/clock";
import { publish, services } from "../../core/services";
import { getWeaponLevel, weaponTier } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { clamp, ease, shortTurn } from "../../core/values/rounding";
import { disposeObject3D } from "../../engine/scene/disposal";
import { hasFineLooks } from "./fine-looks";
import { addRim } from "./rim-light";
import type { ShipTemplate } from "./ship-template";
import { buildTurret, type Turret } from "./turret-model";

/** How long a flash lasts, in ms. */
const FLASH_MS: Readonly<Record<string, number>> = { rail: 140, nova: 130, solar: 120, laser: 110 };
const SHORT_FLASH_MS = 95;
const ALMOST_GONE = 0.999;
/** Barrels that fire within this time flash together. */
const TOGETHER_MS = 6;
/** A flash is drawn over the hull that carries it. */
const OVER_HULL = 12;
/** So long the gun looks at where it last fired, in ms. */
const AIM_MS = 700;

type Flash = ReturnType<ReturnType<NonNullable<typeof services.VirizaMuzzleFxFactory>>["build"]>;

/** The gun of the pilot's ship. */
const mounted = {
  model: null as Group | null,
  flash: null as Flash | null,
  /** 0 until it has been drawn once. */
  flashAt: 0,
  /** The barrel that flashes; -1 = all. */
  barrel: -1,
};

const gunOf = (model: Group) => model.userData.turret as Turret;
const presentTier = () => weaponTier(getWeaponLevel(progress.weapon));

/** Puts the equipped gun on a hull, in place of the one that it carries. */
export function mountTurret(hull: Group): void {
  const old = mounted.model;
  if (old?.parent === hull) {
    hull.remove(old);
    disposeObject3D(old);
  }
  const model = buildTurret(progress.weapon, presentTier());
  model.position.set(...(hull.userData.hdTemplate as ShipTemplate).mount);
  if (hasFineLooks) addRim(model);
  hull.add(model);
  mounted.model = model;
  mounted.flashAt = 0;
  mounted.flash = null;
}

function hangFlash({ weaponId, muzzles, head }: Turret): Flash | null {
  const flash = services.VirizaMuzzleFxFactory?.().build(
    weaponId,
    muzzles.map(({ x, y, z }) => [x, y, z] as const),
  );
  if (!flash) return null;
  flash.group.traverse((part: Object3D) => {
    part.renderOrder = OVER_HULL;
    part.frustumCulled = false;
  });
  head.add(flash.group);
  return flash;
}

/** One frame of the gun; call it once the hull has its pose. */
export function updateTurret(hull: Group, seconds: number): void {
  const present = mounted.model && gunOf(mounted.model);
  if (present?.weaponId !== progress.weapon || present.tier !== presentTier()) mountTurret(hull);
  const model = mounted.model as Group;
  const gun = gunOf(model);
  aimHead(model, gun, Math.min(1, 14 * seconds));
  gun.recoil = Math.max(0, gun.recoil - 7 * seconds);
  const slide = ease(gun.recoil);
  gun.head.position.z = -0.012 * slide;
  gun.barrel.position.z = -0.075 * slide;
  mounted.flash ??= hangFlash(gun);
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
  const turn = yaw - head.rotation.y;
  // The short way round.
  const heading = head.rotation.y + shortTurn(turn) * share;
  head.rotation.set(head.rotation.x + (pitch - head.rotation.x) * share, heading, 0, "YXZ");
}

function drawFlash(id: string): void {
  const { flash, flashAt, barrel } = mounted;
  if (!flash) return;
  // Drawn once before the first shot, the flash has its shaders ready.
  const age = flashAt ? (clock.now() - flashAt) / (FLASH_MS[id] ?? SHORT_FLASH_MS) : ALMOST_GONE;
  if (!flashAt) mounted.flashAt = Number.NEGATIVE_INFINITY;
  flash.group.visible = age < 1;
  if (age >= 1) return;
  flash.group.scale.setScalar(services.virizaWeaponLooks?.flashSize(id) ?? 1);
  flash.set(age, barrel);
}

declare module "../../core/services" {
  interface Services {
    VirizaTurret: {
      /** Place in the world of the barrel whose turn it is; null without a turret. It holds until the next call. */
      nextMuzzle(): Vector3 | null;
      /** The barrel that was handed out last has fired: recoil of so much, 0 to 1, and its flash. */
      kick(amount?: number): void;
      /** The turret's model, if it has one. */
      readonly turret: Group | null;
    };
  }
}

const mouth = new Vector3();

publish("VirizaTurret", {
  nextMuzzle() {
    const { model } = mounted;
    if (!model?.parent?.parent) return null;
    const gun = gunOf(model);
    gun.head.updateWorldMatrix(true, false);
    return gun.head.localToWorld(mouth.copy(gun.muzzles[gun.next++ % gun.muzzles.length] as Vector3));
  },
  kick(amount = 1) {
    if (!mounted.model) return;
    const gun = gunOf(mounted.model);
    gun.recoil = Math.min(1, gun.recoil + amount);
    const count = gun.muzzles.length;
    const barrel = (gun.next - 1 + count) % count;
    const now = clock.now();
    mounted.barrel = now - mounted.flashAt < TOGETHER_MS && barrel !== mounted.barrel ? -1 : barrel;
    mounted.flashAt = now;
  },
  get turret() {
    return mounted.model;
  },
});
