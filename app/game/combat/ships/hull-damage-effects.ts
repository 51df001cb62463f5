/** Damage effects of the player's ship: below 50 % hull it smokes and its wingtip lights blink, below 25 % it burns. */
import { type Group, type Sprite, Vector3 } from "three";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { linearHex } from "../../core/scene/linear-colour";
import { run } from "../../core/state/run";
import { jitter, random } from "../../core/values/random";
import { attachGlowSprite } from "../../engine/effects/attached-glows";
import { effectsLevel } from "../../engine/effects/effects-level";
import type { PuffRequest } from "../../engine/effects/particle-pool";
import { emitPuff } from "../../engine/effects/particles";
import { playerHull } from "./player-ship";
import type { ShipTemplate } from "./ship-template";

const LAMP = linearHex(0xff1a0a);
const FIRE = linearHex(0xff5a0a);

interface DamageParts {
  lamps: [Sprite, Sprite];
  fire: Sprite;
  /** The hull's longer side, in its local space. */
  length: number;
}

/**
 * Keyed by hull, so a new hull gets its own sprites on its first frame, and the entry doesn't keep
 * an old hull alive.
 */
const partsOf = new WeakMap<Group, DamageParts>();
/** When to emit the next smoke and sparks, on the run's clock. */
const next = { smoke: 0, sparks: 0 };

function addParts(hull: Group): DamageParts {
  const [width, , length] = (hull.userData.hdTemplate as ShipTemplate).size;
  const longer = Math.max(width, length);
  // `x` and `z` are shares of the hull's width and length, so the lamps sit at 0.46 of the width
  // to either side; `y` is in local units. Sprites start at opacity 0.
  const part = (name: string, color: number, size: number, x: number, y: number, z: number) => {
    const sprite = attachGlowSprite(hull, color, 0, size * longer);
    sprite.name = name;
    sprite.position.set(x * width, y, z * length);
    return sprite;
  };
  const parts: DamageParts = {
    lamps: [part("dvDamageLight", LAMP, 0.3, -0.46, 0, -0.08), part("dvDamageLight", LAMP, 0.3, 0.46, 0, -0.08)],
    fire: part("dvDmgFlare", FIRE, 0.5, 0.34, 0.02, -0.12),
    length: longer,
  };
  partsOf.set(hull, parts);
  return parts;
}

/**
 * The two lamps get opposite opacities, so each sprite needs a material of its own.
 */
function setOpacity(sprite: Sprite, opacity: number): void {
  sprite.visible = opacity > 0;
  sprite.material.opacity = opacity;
}

on("runFrame", (now, frameScale) => {
  if (!playerHull) return;
  const { lamps, fire, length } = partsOf.get(playerHull) ?? addParts(playerHull);
  const share = run.playerHealth / ops.getMaxHealth();
  // A share of 0 counts as not hurt, so a destroyed ship shows none of these effects.
  const isHurt = run.gameRunning && share > 0 && share < 0.5;
  const isCritical = isHurt && share < 0.25;
  // The lamps take turns, so one is lit at all times while the ship is hurt. A cycle lasts 250
  // units of `now`, with the first lamp lit for 87.5 of them; when critical it lasts 125, split
  // evenly.
  const isOn = isCritical ? (0.008 * now) % 1 < 0.5 : (0.004 * now) % 1 < 0.35;
  setOpacity(lamps[0], isHurt && isOn ? 0.95 : 0);
  setOpacity(lamps[1], isHurt && !isOn ? 0.95 : 0);
  if (!isCritical) setOpacity(fire, 0);
  // The fire doesn't flicker while the game is paused.
  else if (frameScale > 0) {
    setOpacity(fire, 0.65 + 0.35 * random());
    // The 0.5 repeats the flare's size in `addParts`; change both together.
    fire.scale.setScalar(0.5 * length * (0.85 + 0.3 * random()));
  }
  // Effects level 0 stops only the particles; lamps and flare are already set above.
  if (!isHurt || effectsLevel() === 0) return;
  if (now >= next.smoke) {
    // Counted from `now` and not from the missed time, so a long frame is followed by one puff,
    // not a burst. A critical puff at 1000 sets the next to 1055.
    next.smoke = now + (isCritical ? 55 : 95);
    emitSmoke(playerHull, isCritical);
    if (isCritical) emitFire(fire);
  }
  if (now >= next.sparks) {
    next.sparks = now + (isCritical ? 160 : 320) + 200 * random();
    emitSparks(playerHull, isCritical ? 5 : 3);
  }
});

const spot = new Vector3();

/** Moves a particle's origin to a position in the hull's local space. */
function placeOnHull(hull: Group, puff: PuffRequest, x: number, y: number, z: number): void {
  // Brings the matrices of the hull and its parents up to date first; otherwise the particles
  // could start where the ship was last drawn.
  hull.updateWorldMatrix(true, false);
  hull.localToWorld(spot.set(x, y, z));
  puff.x = spot.x;
  puff.y = spot.y;
  puff.z = spot.z;
}

/**
 * One request is refilled for each puff; only `growth` and `fromShip` keep their values.
 */
const smokePuff: PuffRequest = { x: 0, y: 0, z: 0, growth: 0.04, fromShip: true };

function emitSmoke(hull: Group, isCritical: boolean): void {
  // This is the hull's size along z, not the longer side that `DamageParts` calls `length`.
  const [, , length] = (hull.userData.hdTemplate as ShipTemplate).size;
  placeOnHull(hull, smokePuff, jitter(0.2), 0.05, -0.3 * length);
  smokePuff.vx = jitter(0.01);
  smokePuff.vy = 0.012 + 0.01 * random();
  smokePuff.vz = jitter(0.01);
  smokePuff.size = isCritical ? 0.22 : 0.16;
  smokePuff.life = isCritical ? 56 : 44;
  smokePuff.opacity = isCritical ? 0.7 : 0.55;
  smokePuff.color = isCritical ? 0x4a4545 : 0x6b6666;
  emitPuff(smokePuff);
}

const firePuff: PuffRequest = {
  x: 0,
  y: 0,
  z: 0,
  size: 0.08,
  growth: 0.014,
  life: 20,
  opacity: 0.9,
  additive: true,
  fromShip: true,
};

function emitFire(fire: Sprite): void {
  // Starts from the flare's world position, so the flames stay with it wherever `addParts` puts
  // it.
  fire.getWorldPosition(spot);
  for (const color of FLAMES) {
    firePuff.x = spot.x + jitter(0.08);
    firePuff.y = spot.y;
    firePuff.z = spot.z + jitter(0.08);
    firePuff.vy = 0.02 + 0.01 * random();
    firePuff.color = color;
    emitPuff(firePuff);
  }
}

/**
 * `emitFire` above may use this because it first runs in a frame, after the module has loaded.
 */
const FLAMES = [0xff5a0a, 0xffb347];
const spark: PuffRequest = {
  x: 0,
  y: 0,
  z: 0,
  shape: "box",
  sx: 0.015,
  sy: 0.015,
  sz: 0.09,
  spin: 0.2,
  life: 16,
  opacity: 0.95,
  additive: true,
  fromShip: true,
};

function emitSparks(hull: Group, count: number): void {
  // Placed once per call, so all sparks of a burst leave from one point and differ only in motion,
  // rotation and colour.
  placeOnHull(hull, spark, jitter(0.4), 0.05, jitter(0.4));
  for (let i = 0; i < count; i++) {
    spark.vx = jitter(0.09);
    spark.vy = 0.03 + 0.06 * random();
    spark.vz = jitter(0.09);
    spark.rx = jitter(6);
    spark.ry = jitter(6);
    spark.color = i % 2 ? 0xffd27a : 0xff9a3a;
    emitPuff(spark);
  }
}
