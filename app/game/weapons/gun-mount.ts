/**
 * Where the mounted gun stands on the ship's back: its barrels, which fire in turn, and their flash. It has no body of
 * its own; a ship that carries a turret offers the same service in its place.
 */
import { Group, type Object3D, Vector3 } from "three";
import { clock } from "../core/clock";
import { after, before, ops } from "../core/operations";
import { progress } from "../core/progress";
import { publish, services } from "../core/services";
import { shipSeenAt } from "../core/space";
import { stage } from "../core/stage";
import { flashSize } from "./level-looks";
import type { Mouth, MuzzleFlash } from "./muzzle-flash";

/** The barrels' mouths, in the order in which they fire. */
const MOUTHS: Readonly<Record<string, readonly Mouth[]>> = {
  pulse: [
    [0.055, 0.095, 0.47],
    [-0.055, 0.095, 0.47],
  ],
  spark: [[0, 0.1, 0.56]],
  rail: [[0, 0.1, 0.8]],
  tri: [
    [0, 0.125, 0.42],
    [0.07, 0.08, 0.39],
    [-0.07, 0.08, 0.39],
  ],
  plasma: [[0, 0.09, 0.42]],
  laser: [[0, 0.1, 0.7]],
  frost: [[0, 0.09, 0.43]],
  solar: [
    [0.09, 0.085, 0.4],
    [-0.09, 0.085, 0.4],
  ],
  void: [[0, 0.11, 0.47]],
  nova: [
    [0.115, 0.1, 0.46],
    [-0.115, 0.1, 0.46],
    [0, 0.225, 0.46],
  ],
};

/** From the mouths' measure to the world's. */
const SCALE = 2.6;
/** How long a flash lasts, in ms. */
const FLASH_MS: Readonly<Record<string, number>> = { rail: 140, nova: 130, solar: 120, laser: 110 };
const SHORT_FLASH_MS = 95;
/** Barrels that fire within this time flash together. */
const TOGETHER_MS = 6;
/** A flash is drawn over the hull that carries it. */
const OVER_HULL = 12;

const mount = new Group();
mount.scale.setScalar(SCALE);
const mouth = new Vector3();

const gun = {
  id: "",
  flash: null as MuzzleFlash | null,
  /** Barrels handed out so far. */
  fired: 0,
  flashAt: Number.NEGATIVE_INFINITY,
  /** The barrel that flashes; -1 = all. */
  barrel: -1,
};

const mouthsOf = (id: string) => MOUTHS[id] ?? (MOUTHS.pulse as readonly Mouth[]);

/** Puts the mount on the ship's back, pointing at the last target. */
function place(): void {
  mount.position.copy(shipSeenAt());
  const aim = services.__virizaAim;
  if (aim) mount.rotation.y = Math.atan2(aim.x - mount.position.x, aim.z - mount.position.z);
  mount.updateMatrixWorld();
}

function mountGun(id: string): void {
  if (gun.flash) {
    mount.remove(gun.flash.group);
    ops.disposeObject3D(gun.flash.group);
  }
  gun.id = id;
  gun.flash = services.VirizaMuzzleFxFactory?.().build(id, mouthsOf(id)) ?? null;
  if (!gun.flash) return;
  gun.flash.group.traverse((part: Object3D) => {
    part.renderOrder = OVER_HULL;
    part.frustumCulled = false;
  });
  mount.add(gun.flash.group);
}

const turret = {
  nextMuzzle(): Vector3 | null {
    if (!stage.player) return null;
    const mouths = mouthsOf(progress.weapon);
    place();
    return mount.localToWorld(mouth.set(...(mouths[gun.fired++ % mouths.length] as Mouth)));
  },
  kick(): void {
    const now = clock.now();
    const count = mouthsOf(progress.weapon).length;
    const barrel = (gun.fired - 1 + count) % count;
    gun.barrel = now - gun.flashAt < TOGETHER_MS && barrel !== gun.barrel ? -1 : barrel;
    gun.flashAt = now;
  },
  turret: null,
};

declare module "../core/services" {
  interface Services {
    VirizaTurret: {
      /** Place in the world of the barrel whose turn it is; null without a turret. It holds until the next call. */
      nextMuzzle(): Vector3 | null;
      /** The barrel that was handed out last has fired: recoil of so much, 0 to 1, and its flash. */
      kick(amount: number): void;
      /** The turret's model, if it has one. */
      turret: Object3D | null;
    };
  }
}

publish("VirizaTurret", turret);

after("init", "weapon-level-looks", (started) => {
  if (started) stage.scene.add(mount);
});

// Inside the layer that moves the ship to where it is drawn.
before("drawScene", "weapon-level-looks", () => {
  if (gun.id !== progress.weapon) mountGun(progress.weapon);
  const age = (clock.now() - gun.flashAt) / (FLASH_MS[gun.id] ?? SHORT_FLASH_MS);
  mount.visible = age < 1;
  if (!mount.visible || !gun.flash) return;
  place();
  gun.flash.group.scale.setScalar(flashSize(gun.id));
  gun.flash.set(age, gun.barrel);
});
