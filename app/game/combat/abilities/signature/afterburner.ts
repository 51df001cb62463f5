/**
 * The Spark's ability: overdriven engines, fireballs, and a burning trail that damages everything close to the deck.
 */
import { Vector3 } from "three";
import { ops } from "../../../core/operations";
import { visibleShipPosition } from "../../../core/scene/space";
import { run, shakeCamera } from "../../../core/state/run";
import { random, randomBetween, randomOf } from "../../../core/values/random";
import { drawBeam, drawBillboard } from "../../../engine/effects/light-shapes";
import type { PuffRequest } from "../../../engine/effects/particle-pool";
import { emitPuff } from "../../../engine/effects/particles";
import { effectTime, repeat, startEffect } from "../../../engine/effects/timed-effects";
import { bolt, flash, ring, sparks } from "../effects";
import { hiss, sound, tone } from "../sounds";
import { hit, nearest, playerPos, SKY_RANGE, scaled, threats } from "../strikes";
import type { SignatureAbility } from "./ability";

/**
 * Starts four timed effects that share one duration: the glow around the ship, random fireballs, a
 * trail of flames, and a regular check for threats touching that trail. The trail lives in the
 * flames set: dropFlame adds a position, the end of that flame's own effect removes it, and burn
 * tests threats and mines against whatever is left. Damage therefore follows the flames that are
 * still drawn. activate must reset the trail before the effects begin.
 */
const COLOR = 0xff6a2a;
const GOLD = 0xffc04a;
const DURATION = 6000;
/** A flame on the deck lasts this long, and burns threats up to this height. */
const FLAME_MS = 900;
const FLAME_HEIGHT = 2.2;
/**
 * Reach against a mine; for other threats burn adds half their radius.
 */
const FLAME_RADIUS = 0.9;

/** Positions of the burning flames, and of the newest one. */
const flames = new Set<Vector3>();
let newestFlame = new Vector3();

export const afterburner: SignatureAbility = {
  id: "afterburner",
  name: "Afterburner",
  color: COLOR,
  icon: "flame",
  description: "Engines into overdrive: faster ship and guns, fireballs launched at the meteors, a burning trail.",
  cooldown: 16_000,
  duration: DURATION,
  boost: { speedMultiplier: 1.5, fireRateMultiplier: 1.3, damageMultiplier: 1.15 },

  activate() {
    // Drops flames left from an earlier use. Moving newestFlame to the ship keeps the first streak
    // from stretching back to where the last trail ended.
    flames.clear();
    newestFlame = playerPos().setY(0.35);
    ring(playerPos(), COLOR, 0.3, 3.5, 450);
    flash(visibleShipPosition(), 0xffb060, 2.4, 300);
    shakeCamera(0.12);
    sound(
      "afterburner",
      hiss([300, 2400], 1.2, 0.14, { type: "lowpass", attack: 0.08 }),
      tone("sawtooth", [60, 180], 0.9, 0.07, { cutoff: 900 }),
    );
    startEffect(DURATION, showCorona);
    repeat(420, DURATION, throwFireball);
    // With a drop every 70 ms and a life of 900 ms, about 13 flames burn at a time.
    repeat(70, DURATION, dropFlame);
    repeat(250, DURATION, burn);
  },
};

/**
 * Scratch vectors that showCorona overwrites in each call, to avoid creating new ones; they carry
 * nothing over between calls.
 */
const back = new Vector3();
const side = new Vector3();
const end = new Vector3();

/** Makes the ship look like the head of a comet, with flames trailing behind it. */
function showCorona(t: number): void {
  // t runs from 0 to 1, so the glow fades in over the first twelfth (500 ms) and out over the last
  // eighth (750 ms).
  const strength = Math.min(1, 12 * t, 8 * (1 - t));
  const ship = visibleShipPosition();
  back.copy(run.playerVelocity).setY(0);
  const speed = back.length();
  // Dividing by the negative speed normalises and reverses in one step, so back points away from
  // the direction of travel. A ship that hardly moves would mean dividing by almost zero, so its
  // flames point along +z instead.
  if (speed > 0.01) back.divideScalar(-speed);
  else back.set(0, 0, 1);
  const time = effectTime() / 1000;
  drawBillboard("glow", ship, 2.6 + 0.2 * Math.sin(time * 31), COLOR, 0.9 * strength);
  for (let i = 0; i < 5; i++) {
    const kind = i === 2 ? "beam" : "streak";
    // Runs from -1 to 1 over the five jets. The middle one is the longest and the outer two are
    // 30% shorter.
    const off = (i - 2) / 2;
    const reach = (2.6 + 14 * speed) * (1 - 0.3 * Math.abs(off)) * (0.85 + 0.15 * Math.sin(time * 40 + i * 2));
    // (z, 0, -x) is back turned by a quarter, which lines the jets up across the ship, at most
    // 0.32 to either side.
    side
      .set(back.z, 0, -back.x)
      .multiplyScalar(0.32 * off)
      .add(ship);
    drawBeam(kind, side, end.copy(side).addScaledVector(back, reach), 0.55, i % 2 ? GOLD : COLOR, strength, 0);
  }
}

function throwFireball(): void {
  const targets = nearest(playerPos(), SKY_RANGE, 3);
  // The index is drawn from three even if fewer threats were found; a miss falls back to the
  // first. With two targets, the first is therefore chosen two times out of three.
  const target = targets[Math.floor(random() * 3)] ?? targets[0];
  if (!target) return;
  const from = visibleShipPosition();
  from.y += 0.4;
  bolt(from, target, COLOR, scaled(8, 0.6), {
    size: 0.55,
    speed: 16,
    arc: 2.5,
    splash: 1.6,
    onHit: (at) => sparks(at, GOLD, 8, 4, 500),
  });
  sound("fireball", hiss([2000, 500], 0.25, 0.05, { type: "lowpass" }));
}

/**
 * One request reused for each puff. dropFlame sets position, colour, size, rise and life before
 * each emitPuff; growth and opacity stay as they are here.
 */
const fire: PuffRequest = { x: 0, y: 0, z: 0, growth: 0.03, opacity: 0.95 };

function dropFlame(): void {
  const place = playerPos().setY(0.35);
  // Kept in a local so that this flame's streak goes on pointing to its own predecessor after
  // newestFlame has moved on.
  const before = newestFlame;
  newestFlame = place;
  flames.add(place);
  const color = randomOf([COLOR, GOLD]);
  const size = randomBetween(1.5, 2.1);
  startEffect(
    FLAME_MS,
    (t) => {
      drawBillboard("glow", place, size * (1.1 - 0.7 * t), color, 0.95 * (1 - t));
      drawBeam("streak", place, before, 0.75 * (1 - t), COLOR, 0.8 * (1 - t));
    },
    () => flames.delete(place),
  );
  // Fire rises from the deck, and sparks fly off the engines.
  for (let i = 0; i < 3; i++) {
    Object.assign(fire, { x: place.x + randomBetween(-0.4, 0.4), y: place.y, z: place.z + randomBetween(-0.4, 0.4) });
    fire.color = randomOf([COLOR, GOLD, 0xe0431a]);
    fire.size = randomBetween(0.24, 0.42);
    fire.vy = randomBetween(0.02, 0.06);
    fire.life = randomBetween(22, 44);
    emitPuff(fire);
  }
  sparks(visibleShipPosition(), GOLD, 2, 3, 500);
}

function burn(): void {
  // Overlapping flames count once per check, since some stops at the first one within reach.
  const isBurning = ({ x, z }: Vector3, y: number, reach: number) =>
    [...flames].some((flame) => Math.hypot(flame.x - x, flame.y - y, flame.z - z) < reach);
  for (const threat of threats()) {
    const { position } = threat.mesh;
    // Height is tested separately, so isBurning gets a fixed 0.2, close to the flames' 0.35, and
    // in effect measures distance along the deck. A threat of radius 0.6 burns within 1.2.
    if (position.y > FLAME_HEIGHT || !isBurning(position, 0.2, FLAME_RADIUS + 0.5 * threat.radius)) continue;
    hit(threat, scaled(4, 0.3), COLOR);
  }
  for (const mine of run.groundHazards) {
    if (isBurning(mine.mesh.position, mine.mesh.position.y, FLAME_RADIUS)) ops.damageGroundMine(mine, 5, COLOR);
  }
}
