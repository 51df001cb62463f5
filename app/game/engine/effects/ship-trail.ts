/** The light trail of the flying ship: two small engine glows, and a wake with more light in higher qualities. */
import { Vector3 } from "three";
import { isCombatActive } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { services } from "../../core/services";
import { getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import type { PuffRequest } from "./particle-pool";
import { emitPuff } from "./particles";
import { emitSoftGlow } from "./shards";

/** The wake by quality: `gap` is the time between emissions in ms, `count` the number of lights side by side. */
const WAKE = {
  low: { gap: 90, count: 1, light: { opacity: 0.18, scale: 0.36, life: 18 } },
  medium: { gap: 54, count: 2, light: { opacity: 0.32, scale: 0.52, life: 26 } },
  high: { gap: 34, count: 2, light: { opacity: 0.44, scale: 0.68, life: 34 } },
  cinematic: { gap: 24, count: 3, light: { opacity: 0.52, scale: 0.78, life: 42 } },
} as const;
/** Time between two pairs of engine glows. */
const GLOW_GAP_MS = 45;
/** Minimum speeds for the engine glow and the wake, squared, in units per step. */
const GLOW_SPEED = 0.0007;
const WAKE_SPEED = 0.00045;

/** Frame time at which each was last emitted. */
const shownAt = { glow: 0, wake: 0 };
/** Unit vector opposite to the ship's velocity. */
const back = new Vector3();
const wakeLight: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.004, shape: "glow", size: 0.5, growth: 0.018 };

const trailColor = () => services.VirizaShipColors?.trailColor() || getHero().accent || 0x49f5ff;

/** Emits two glows behind the moving ship. */
export function showEngineGlow(now: number): void {
  if (run.playerVelocity.lengthSq() < GLOW_SPEED || now - shownAt.glow < GLOW_GAP_MS) return;
  shownAt.glow = now;
  back.copy(run.playerVelocity).setLength(-1);
  const { x, y, z } = visibleShipPosition().addScaledVector(back, 0.62);
  const color = trailColor();
  for (const side of [-1, 1]) {
    emitSoftGlow(x + 0.16 * side, y, z + 0.035 * side, color, 0.28, 24, back.x * 0.0155, 0.003, back.z * 0.0155);
  }
}

export function showWake(now: number): void {
  const { gap, count, light } = WAKE[ops.getGraphicsQuality()];
  if (!isCombatActive() || run.playerVelocity.lengthSq() < WAKE_SPEED || now - shownAt.wake < gap) return;
  shownAt.wake = now;
  Object.assign(wakeLight, light);
  wakeLight.color = trailColor();
  back.copy(run.playerVelocity).setLength(-1);
  wakeLight.vx = back.x * 0.028;
  wakeLight.vz = back.z * 0.028;
  for (let i = 0; i < count; i++) {
    const side = 0.22 * (i - (count - 1) / 2);
    const position = visibleShipPosition().addScaledVector(back, 0.54 + 0.05 * i);
    wakeLight.x = position.x - back.z * side;
    wakeLight.y = position.y;
    wakeLight.z = position.z + back.x * side;
    emitPuff(wakeLight);
  }
}
