/** The emergency dome: while it is up, the carrier takes no damage, and meteors burst on it. */
import { clock } from "../../core/loop/clock";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run, shakeCamera } from "../../core/state/run";
import { playNoiseBurst } from "../../engine/audio/plain-sounds";
import { emitEnergyRing, emitGlowFlash, emitShockwave } from "../../engine/effects/emitters";
import { drawDisc, drawSphere } from "../../engine/effects/light-shapes";
import { defenseMods, defenseState } from "./defense-state";
import { getWarUpgradeLevel } from "./upgrades";

const DECK_Y = 0.2;
const DOME_R = 16.5;
/** Height as a share of the radius. */
const DOME_H = 0.36;
/** Durations of the visual phases. The dome blinks during the last `ENDING_MS`. */
const INTRO_MS = 300;
const ENDING_MS = 1200;
const HIT_FLASH_MS = 250;
const BLUE = 0x5ad1ff;
const PALE = 0x9fe8ff;
/** A deeper blue for the dome itself: on the warm-coloured deck the plain blue would look grey. */
const DEEP_BLUE = 0x1a9cff;
const CENTER = { x: 0, y: DECK_Y, z: 0 };

/** How long a new dome lasts, in ms. */
export function domeDuration(): number {
  return 5000 + 1000 * getWarUpgradeLevel("shield") + defenseMods.dome;
}

export const domeTimeLeft = () => Math.max(0, defenseState.domeUntil - clock.now());

export function raiseDome(): void {
  const now = clock.now();
  Object.assign(defenseState, { domeUntil: now + domeDuration(), domeAt: now, domeHitAt: 0 });
  emitShockwave({ x: 0, y: 0.4, z: 0 }, BLUE);
  shakeCamera(0.12);
  playNoiseBurst(0.3, 0.06, 1800, "highpass");
}

/** World height of the dome's surface at x, z; minus infinity outside the dome. */
function domeHeight(x: number, z: number): number {
  const squared = 1 - (x * x + z * z) / DOME_R ** 2;
  return squared > 0 ? DECK_Y + DOME_R * DOME_H * Math.sqrt(squared) : Number.NEGATIVE_INFINITY;
}

/** Bursts the meteors that touch the dome. */
export function stepDome(): void {
  if (domeTimeLeft() === 0 || !isPlaying()) return;
  for (const meteor of [...run.obstacles]) {
    const { position } = meteor.mesh;
    if (position.y > domeHeight(position.x, position.z) + 0.5 * (meteor.radius || 0.5)) continue;
    defenseState.domeHitAt = clock.now();
    emitEnergyRing(position, PALE, 1.1, 0.06);
    emitGlowFlash(position, BLUE, 0.8, 14);
    ops.destroyViriza(meteor, true);
  }
}

on("draw", () => {
  const left = domeTimeLeft();
  if (left === 0 || !run.gameRunning) return;
  const now = clock.now();
  const intro = Math.min(1, (now - defenseState.domeAt) / INTRO_MS);
  const ending = left > ENDING_MS || Math.sin(0.04 * now) > 0 ? 1 : 0.35;
  const hit = defenseState.domeHitAt ? Math.max(0, 1 - (now - defenseState.domeHitAt) / HIT_FLASH_MS) : 0;
  const radius = DOME_R * (0.9 + 0.1 * intro);
  const strength = 0.42 + 0.04 * Math.sin(0.004 * now) + 0.35 * hit;
  drawSphere("dome", CENTER, radius, hit > 0 ? PALE : DEEP_BLUE, strength * intro * ending, DOME_H * intro);
  drawDisc("ring", CENTER, radius / 0.9, DEEP_BLUE, 0.75 * intro * ending);
});
