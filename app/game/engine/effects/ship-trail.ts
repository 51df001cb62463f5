/** The light that a flying ship leaves behind: two small glows at its engines, and a wake that grows with the quality. */
import { Vector3 } from "three";
import { isRunGoing } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { services } from "../../core/services";
import { getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import type { PuffRequest } from "./particle-pool";
import { emitPuff } from "./particles";
import { emitSoftGlow } from "./shards";

/** The wake, by quality: ms between two of its lights, how many side by side, and what each is like. */
const WAKE = {
  low: { gap: 90, count: 1, light: { opacity: 0.18, scale: 0.36, life: 18 } },
  medium: { gap: 54, count: 2, light: { opacity: 0.32, scale: 0.52, life: 26 } },
  high: { gap: 34, count: 2, light: { opacity: 0.44, scale: 0.68, life: 34 } },
  cinematic: { gap: 24, count: 3, light: { opacity: 0.52, scale: 0.78, life: 42 } },
} as const;
/** Milliseconds between two pairs of engine glows. */
const GLOW_GAP = 45;
/** Squares of the speeds, in units per step, from which on each of them shows. */
const GLOW_SPEED = 0.0007;
const WAKE_SPEED = 0.00045;

/** When each showed last, on the frame's time. */
const shownAt = { glow: 0, wake: 0 };
/** Against the ship's flight, one unit long. */
const back = new Vector3();
const wakeLight: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.004, shape: "glow", size: 0.5, growth: 0.018 };

const trailColor = () => services.VirizaShipColors?.trailColor() || getHero().accent || 0x49f5ff;

/** Two glows behind the ship, while it flies. */
export function showEngineGlow(now: number): void {
  if (run.playerVelocity.lengthSq() < GLOW_SPEED || now - shownAt.glow < GLOW_GAP) return;
  shownAt.glow = now;
  back.copy(run.playerVelocity).setLength(-1);
  const { x, y, z } = shipSeenAt().addScaledVector(back, 0.62);
  const color = trailColor();
  for (const side of [-1, 1]) {
    emitSoftGlow(x + 0.16 * side, y, z + 0.035 * side, color, 0.28, 24, back.x * 0.0155, 0.003, back.z * 0.0155);
  }
}

export function showWake(now: number): void {
  const { gap, count, light } = WAKE[ops.getGraphicsQuality()];
  if (!isRunGoing() || run.playerVelocity.lengthSq() < WAKE_SPEED || now - shownAt.wake < gap) return;
  shownAt.wake = now;
  Object.assign(wakeLight, light);
  wakeLight.color = trailColor();
  back.copy(run.playerVelocity).setLength(-1);
  wakeLight.vx = back.x * 0.028;
  wakeLight.vz = back.z * 0.028;
  for (let i = 0; i < count; i++) {
    const side = 0.22 * (i - (count - 1) / 2);
    const place = shipSeenAt().addScaledVector(back, 0.54 + 0.05 * i);
    wakeLight.x = place.x - back.z * side;
    wakeLight.y = place.y;
    wakeLight.z = place.z + back.x * side;
    emitPuff(wakeLight);
  }
}
