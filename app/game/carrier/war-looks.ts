/** What the strikes and repairs of the carrier's systems look like. Light goes from where a strike comes from to what it hits. */
import { Vector3, type Vector3Like } from "three";
import { ops } from "../core/operations";
import { jitter, random, randomBetween } from "../core/random";
import type { EnemyRecord } from "../core/records";
import { shakeCamera } from "../core/run";
import { shipSeenAt } from "../core/space";
import { effectsLevel } from "../effects/effects-level";
import { beam, flash, ring, shockSphere, sparks } from "../effects/flashes";
import { face, lay } from "../effects/lights";
import type { PuffRequest } from "../effects/particle-pool";
import { emitPuff } from "../effects/particles";
import { fx, schedule } from "../effects/timed-effects";
import { dronesOf, findWarDrone } from "./fleet-drones";

export const ORANGE = 0xff7a1a;
export const CYAN = 0x49f5ff;
export const GREEN = 0x34d399;
const FIRE = 0xff4d2e;
const PALE = 0xeaf8ff;
const SHIELD = 0x7df9ff;
/** Where repairs reach the carrier. */
const HEART: Vector3Like = { x: 0, y: 0.22, z: 0 };

/** A laser drone fires, or the ship itself where there is none. */
export function showLaser({ x, y, z }: Vector3Like): void {
  const target = new Vector3(x, y, z);
  const from = (findWarDrone("laser") ?? shipSeenAt()).clone();
  flash(from, CYAN, 0.7, 160);
  beam(from, target, CYAN, 0.045, 280);
  flash(target, CYAN, 1.1, 220);
  sparks(target, CYAN, 6, 4, 420);
}

/** A heavy strike out of a missile drone, or out of its origin when there is none. */
export function showStrike({ x, y, z }: Vector3Like, origin: Vector3Like, level = 1): void {
  const target = new Vector3(x, y, z);
  const from = (findWarDrone("missile") ?? new Vector3(origin.x, origin.y, origin.z)).clone();
  flash(from, ORANGE, 1, 200);
  beam(from, target, ORANGE, 0.08, 420);
  flash(target, 0xffcf4a, 1.9 + 0.25 * level, 360);
  shockSphere(target, FIRE, 1.1 + 0.2 * level, 520, 0.4);
  sparks(target, ORANGE, 8 + 3 * level, 6, 900);
  ops.emitParticles(target, 18 + 4 * level, ORANGE, true);
  shakeCamera(0.12 + 0.025 * level);
}

const plank: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.02, life: 62, shape: "box", additive: true };

/** Green light from the repair drones, and crosses that rise from the deck. */
export function showRepair(color: number, level: number): void {
  const heart = new Vector3(HEART.x, HEART.y, HEART.z);
  for (const drone of dronesOf("repair")) beam(drone, heart, color, 0.035, 900);
  ring(heart, color, 0.8, 4 + level, 1100);
  const crosses = effectsLevel() < 2 ? 3 : Math.min(8, 4 + 2 * level);
  plank.color = color;
  for (let i = 0; i < crosses; i++) {
    plank.x = randomBetween(-2.8, 2.8);
    plank.z = randomBetween(-2.8, 2.8);
    plank.y = randomBetween(0.4, 0.9);
    // An upright cross, as the camera sees it from behind and above.
    for (const [sx, sz] of [
      [0.12, 0.44],
      [0.44, 0.12],
    ] as const) {
      Object.assign(plank, { sx, sy: 0.08, sz });
      emitPuff(plank);
    }
  }
}

/** The shield grid lights up over a hit. */
export function showShieldFlash(at: Vector3Like, level: number): void {
  shockSphere(at, SHIELD, 2.2 + 0.25 * level, 620, 0.32 + 0.06 * level);
  ring(at, SHIELD, 0.6, 3 + 0.3 * level, 520);
}

/** Light breaks out of a boss that reaches its next phase. */
export function showPhaseRise({ mesh }: EnemyRecord, phase: number): void {
  const color = phase === 2 ? 0xffd166 : 0xff2d2d;
  const heart = mesh.position.clone();
  shockSphere(heart, color, 2.4 + 0.7 * phase, 900, 0.5);
  const rays = 5 + 3 * phase;
  for (let i = 0; i < rays; i++) {
    const angle = (2 * Math.PI * i) / rays + 0.4 * random();
    const reach = 2.2 + phase;
    const end = new Vector3(Math.cos(angle) * reach, jitter(1.2), Math.sin(angle) * reach).add(heart);
    schedule(20 * i, () => beam(heart, end, color, 0.04, 520));
  }
  sparks(heart, color, 12 + 4 * phase, 6, 1100);
  shakeCamera(phase === 3 ? 0.32 : 0.18);
}

/** A ring on the deck that follows a boss, and a marker round the boss itself. */
export function trackBoss({ mesh }: EnemyRecord, duration: number): void {
  const spot = new Vector3();
  fx(duration, (t) => {
    const strength = Math.min(1, 8 * t, 5 * (1 - t));
    const sweep = (4 * t * duration) / 2200;
    spot.copy(mesh.position).setY(0.3);
    lay("ring", spot, 2.4 + 0.25 * Math.sin(0.008 * t * duration), PALE, 0.9 * strength);
    lay("ring", spot, 2.4 * (1 + (sweep % 1)), PALE, 0.6 * strength * (1 - (sweep % 1)));
    face("lock", mesh.position, 2.6 - 0.8 * Math.min(1, 6 * t), PALE, strength, 0.4 * Math.sin(3 * t));
  });
}
