/** The emergency dome: while it stands over the deck no hit reaches the carrier, and meteors burst on it. */
import { clock } from "../../core/loop/clock";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run, shakeCamera } from "../../core/state/run";
import { playNoiseBurst } from "../../engine/audio/plain-sounds";
import { emitEnergyRing, emitGlowFlash, emitShockwave } from "../../engine/effects/emitters";
import { lay, shell } from "../../engine/effects/lights";
import { defenseMods, defenseState } from "./defense-run";
import { getWarUpgradeLevel } from "./upgrades";

const DECK_Y = 0.2;
const DOME_R = 16.5;
/** Its height as a share of its radius. */
const DOME_H = 0.36;
const INTRO = 300;
const ENDING = 1200;
const HIT = 250;
const BLUE = 0x5ad1ff;
const PALE = 0x9fe8ff;
/** The dome's own light is deeper than it looks: over a warm deck the plain blue would turn grey. */
const DEEP = 0x1a9cff;
const FOOT = { x: 0, y: DECK_Y, z: 0 };

/** How long a new dome holds, in ms. */
export function domeDuration(): number {
  return 5000 + 1000 * getWarUpgradeLevel("shield") + defenseMods.dome;
}

export const domeLeft = () => Math.max(0, defenseState.domeUntil - clock.now());

export function raiseDome(): void {
  const now = clock.now();
  Object.assign(defenseState, { domeUntil: now + domeDuration(), domeAt: now, domeHitAt: 0 });
  emitShockwave({ x: 0, y: 0.4, z: 0 }, BLUE);
  shakeCamera(0.12);
  playNoiseBurst(0.3, 0.06, 1800, "highpass");
}

/** The dome's height over a spot; below every meteor where there is none. */
function domeHeight(x: number, z: number): number {
  const left = 1 - (x * x + z * z) / DOME_R ** 2;
  return left > 0 ? DECK_Y + DOME_R * DOME_H * Math.sqrt(left) : Number.NEGATIVE_INFINITY;
}

/** Meteors that touch the dome burst on it. */
export function stepDome(): void {
  if (domeLeft() === 0 || !isPlaying()) return;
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
  const left = domeLeft();
  if (left === 0 || !run.gameRunning) return;
  const now = clock.now();
  const intro = Math.min(1, (now - defenseState.domeAt) / INTRO);
  // It blinks before it goes.
  const ending = left > ENDING || Math.sin(0.04 * now) > 0 ? 1 : 0.35;
  const hit = defenseState.domeHitAt ? Math.max(0, 1 - (now - defenseState.domeHitAt) / HIT) : 0;
  const radius = DOME_R * (0.9 + 0.1 * intro);
  const strength = 0.42 + 0.04 * Math.sin(0.004 * now) + 0.35 * hit;
  shell("dome", FOOT, radius, hit > 0 ? PALE : DEEP, strength * intro * ending, DOME_H * intro);
  lay("ring", FOOT, radius / 0.9, DEEP, 0.75 * intro * ending);
});
