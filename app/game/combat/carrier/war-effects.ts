/** The visual effects of the carrier's systems: missile strikes, laser, repairs, shield grid and boss radar. */
import { Vector3, type Vector3Like } from "three";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { visibleShipPosition } from "../../core/scene/space";
import type { EnemyRecord } from "../../core/state/records";
import { shakeCamera } from "../../core/state/run";
import { jitter, random, randomBetween } from "../../core/values/random";
import { effectsLevel } from "../../engine/effects/effects-level";
import { emitParticles } from "../../engine/effects/emitters";
import { flash, sparks } from "../../engine/effects/flashes";
import { drawBeam, drawBillboard, drawDisc, drawSphere } from "../../engine/effects/light-shapes";
import type { PuffRequest } from "../../engine/effects/particle-pool";
import { emitPuff } from "../../engine/effects/particles";
import { startEffect } from "../../engine/effects/timed-effects";
import { isCombatTargetActive } from "../threats/targets";
import { dronePositions, findWarDrone } from "./fleet-drones";

export const ORANGE = 0xff7a1a;
export const CYAN = 0x49f5ff;
export const GREEN = 0x34d399;
const FIRE = 0xff4d2e;
const PALE = 0xeaf8ff;
const SHIELD = 0x7df9ff;
const GOLD = 0xffcf4a;
/** The middle of the deck, where repair effects are shown. */
const DECK_CENTER: Vector3Like = { x: 0, y: 0.22, z: 0 };
const SHIELD_CENTER: Vector3Like = { x: 0, y: 0.38, z: 0 };

/** Opacity at progress `t` (0 to 1): full at first, then fading out. */
const fadeOut = (t: number) => Math.min(1, (1 - t) / 0.85);

/** A beam of light that is widest halfway through its time. */
function ray(from: Vector3Like, to: Vector3Like, color: number, width: number, duration: number): void {
  startEffect(duration, (t) =>
    drawBeam("beam", from, to, 4 * width * (1 + 0.45 * Math.sin(Math.PI * t)), color, fadeOut(t)),
  );
}

/** A laser shot from a laser drone, or else from any drone, or else from the player's ship. */
export function showLaser({ x, y, z }: Vector3Like): void {
  const target = new Vector3(x, y, z);
  const from = (findWarDrone("laser") ?? findWarDrone() ?? visibleShipPosition()).clone();
  flash(from, CYAN, 0.7, 160);
  ray(from, target, CYAN, 0.038, 280);
  flash(target, CYAN, 1.1, 220);
  sparks(target, CYAN, 6, 4, 420);
}

/** A missile strike from a missile drone, or from `origin` if there is none. */
export function showStrike({ x, y, z }: Vector3Like, origin: Vector3Like, level = 1): void {
  const target = new Vector3(x, y, z);
  const from = (findWarDrone("missile") ?? new Vector3(origin.x, origin.y, origin.z)).clone();
  flash(from, ORANGE, 1, 200);
  ray(from, target, ORANGE, 0.055, 520);
  flash(target, GOLD, 1.9 + 0.25 * level, 360);
  for (let i = 0; i < 3; i++) {
    const spot = { x: target.x + jitter(0.7), y: target.y + 0.5 * random(), z: target.z + jitter(0.7) };
    shockWave(spot, i === 1 ? GOLD : FIRE, 0.3 + 0.1 * i + 0.05 * level, 800 + 60 * i);
  }
  sparks(target, ORANGE, 18 + 4 * level, 6, 1050);
  emitParticles(target, 18 + 4 * level, ORANGE, true);
  shakeCamera(0.12 + 0.025 * level);
}

const tip = new Vector3();
const tail = new Vector3();

/** A faint, flat shock wave with a ring of splinters that overtakes it. */
function shockWave({ x, y, z }: Vector3Like, color: number, radius: number, duration: number): void {
  const center = { x, y, z };
  const splinters = effectsLevel() < 2 ? 5 : 10;
  startEffect(duration, (t) => {
    const scale = 1 + 2.6 * t;
    const steps = (t * duration) / SIMULATION_STEP_MS;
    const distance = (0.55 * radius + 0.028 * steps) * scale;
    const half = 0.17 * 0.985 ** steps * scale;
    const strength = fadeOut(t);
    drawDisc("ring", center, 1.05 * radius * scale, color, 0.5 * strength);
    for (let i = 0; i < splinters; i++) {
      const angle = (2 * Math.PI * i) / splinters;
      const cos = Math.cos(angle);
      const sin = Math.sin(angle);
      tip.set(x + distance * cos - half * sin, y + 0.06, z + distance * sin + half * cos);
      tail.set(x + distance * cos + half * sin, y + 0.06, z + distance * sin - half * cos);
      drawBeam("beam", tail, tip, 0.65 * half, i % 2 ? color : 0xffffff, 0.74 * strength, 0.74 * strength);
    }
  });
}

const bar: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.012, life: 69, shape: "box", additive: true };

/** Beams from the repair drones, and crosses that rise from the deck. */
export function showRepair(color: number, level: number): void {
  for (const drone of dronePositions("repair")) ray(drone, DECK_CENTER, color, 0.03, 900);
  shockWave(DECK_CENTER, color, 1.25 + 0.25 * level, 1300);
  const crosses = effectsLevel() < 2 ? 3 : Math.min(8, 4 + 2 * level);
  for (let i = 0; i < crosses; i++) {
    bar.x = randomBetween(-2.8, 2.8);
    bar.z = randomBetween(-2.8, 2.8);
    bar.y = randomBetween(0.22, 0.67);
    // Two flat bars; from the camera's angle they look like an upright cross.
    for (const [sx, sz, color] of [
      [0.12, 0.44, GREEN],
      [0.44, 0.12, 0x9fffd0],
    ] as const) {
      Object.assign(bar, { sx, sy: 0.08, sz, color });
      emitPuff(bar);
    }
  }
}

/** The shield grid lights up over the middle of the deck. */
export function showShieldFlash(level: number): void {
  const radius = 3.35 + 0.18 * level;
  startEffect(900, (t) => {
    drawSphere(
      "dome",
      SHIELD_CENTER,
      radius * (1 + 0.08 * Math.sin(Math.PI * t)),
      SHIELD,
      (0.4 + 0.075 * level) * fadeOut(t),
    );
  });
}

/** A burst of light when a boss reaches its next phase, with two rotating slashes. */
export function showBossPhase({ mesh }: EnemyRecord, phase: number): void {
  const color = phase === 2 ? 0xffd166 : 0xff2d2d;
  startEffect(1800, (t) => {
    const scale = 1 + 1.3 * t;
    const angle = 4.86 * t;
    drawSphere("wave", mesh.position, (1.9 + 0.45 * phase) * scale, color, 0.5 * fadeOut(t));
    slash(mesh.position, angle, 1, (1.4 + 0.275 * phase) * scale, color, 0.78 * fadeOut(t));
    slash(mesh.position, angle, -1, (1.1 + 0.225 * phase) * scale, 0xffffff, 0.36 * fadeOut(t));
  });
  const center = mesh.position.clone();
  const from = center.clone().setY(center.y + 0.4);
  const reach = 2.2 + phase;
  for (let i = 0; i < 10 + 6 * phase; i++) {
    const end = new Vector3(Math.cos(i) * reach, jitter(1.2), Math.sin(i) * reach).add(center);
    ray(from, end, color, 0.02, 520 + 20 * i);
  }
  sparks(center, color, 22 + 8 * phase, 6, 1300);
  shakeCamera(phase === 3 ? 0.32 : 0.18);
}

/** A diagonal line of light through a point. */
function slash(at: Vector3, angle: number, side: 1 | -1, half: number, color: number, strength: number): void {
  tip.set(Math.SQRT1_2 * Math.cos(angle), side * Math.SQRT1_2, -Math.SQRT1_2 * Math.sin(angle)).multiplyScalar(half);
  drawBeam("beam", tail.copy(at).sub(tip), tip.add(at), 0.16, color, strength, strength);
}

/** The radar's marks: rings on the deck that follow the boss, and a lock-on marker around it. */
export function trackBoss(boss: EnemyRecord, duration: number): void {
  const { mesh } = boss;
  const spot = new Vector3();
  startEffect(duration, (t) => {
    if (!isCombatTargetActive(boss)) return;
    const strength = Math.min(1, 8 * t, 5 * (1 - t));
    const sweep = (4 * t * duration) / 2200;
    spot.copy(mesh.position).setY(0.3);
    drawDisc("ring", spot, 2.4 + 0.25 * Math.sin(0.008 * t * duration), PALE, 0.9 * strength);
    drawDisc("ring", spot, 2.4 * (1 + (sweep % 1)), PALE, 0.6 * strength * (1 - (sweep % 1)));
    drawBillboard("lock", mesh.position, 2.6 - 0.8 * Math.min(1, 6 * t), PALE, strength, 0.4 * Math.sin(3 * t));
  });
}
