/** The Phantom's ability: the ship phases out, takes almost no damage, and returns with a burst. */

import { visibleShipPosition } from "../../../core/scene/space";
import { shakeCamera } from "../../../core/state/run";
import { random } from "../../../core/values/random";
import { drawAfterimage, leaveAfterimage } from "../../../engine/effects/afterimages";
import { drawBillboard } from "../../../engine/effects/light-shapes";
import { effectTime, repeat, schedule, startEffect } from "../../../engine/effects/timed-effects";
import { bolt, flash, ring, shockSphere } from "../effects";
import { boom, hiss, sound, tone } from "../sounds";
import { hitArea, nearest, playerPos, SKY_RANGE, scaled } from "../strikes";
import type { SignatureAbility } from "./ability";

/**
 * Wraps the ship in a flickering afterimage for the whole duration, leaves fading copies behind
 * it, and throws a blade at a random nearby threat every 380 ms. A scheduled burst closes it with
 * an area hit and up to six bolts. Protection, speed and pierce come from the boost and not from
 * these effects.
 */
const COLOR = 0x7f6bff;
const DURATION = 5000;
/** The burst comes this long before the end. */
const BURST_LEAD_MS = 200;
/**
 * Used for both the drawn sphere and the hit, so the damage matches what the player sees.
 */
const BURST_RADIUS = 3.4;

/**
 * A damageReduction of 0.08 is the share of damage that still gets through, hence the "almost no
 * damage".
 */
export const phaseShift: SignatureAbility = {
  id: "phaseShift",
  name: "Phase Shift",
  color: COLOR,
  icon: "phase",
  description:
    "Phases out of reality: almost no damage, piercing shots, phase blades slash the meteors, ends in a phase burst.",
  cooldown: 18_000,
  duration: DURATION,
  boost: { damageReduction: 0.08, speedMultiplier: 1.35, damageMultiplier: 1.3, pierceBonus: 2 },

  activate() {
    ring(playerPos(), COLOR, 3, 0.3, 350);
    flash(visibleShipPosition(), COLOR, 2.4, 250);
    sound("phase", hiss([300, 4000], 0.5, 0.09, { attack: 0.3 }), tone("triangle", [1600, 400], 0.6, 0.04));
    startEffect(DURATION, showPhantom);
    // Each copy lasts 420 ms and a new one comes every 110 ms, so about four trail behind the
    // ship.
    repeat(110, DURATION, () => leaveAfterimage(COLOR, 0.35, 420));
    repeat(380, DURATION, throwBlade);
    // Runs at 4800 ms, while the boost still has 200 ms to go, so the burst happens with the ship
    // still protected.
    schedule(DURATION - BURST_LEAD_MS, burst);
  },
};

function showPhantom(t: number): void {
  // Fades in and out over about 417 ms, with a flicker between 60% and 100%.
  const strength = Math.min(1, 12 * t, 12 * (1 - t)) * (0.8 + 0.2 * Math.sin(effectTime() * 0.03));
  drawAfterimage(COLOR, 1.6 * strength);
  drawBillboard("glow", visibleShipPosition(), 1.7, COLOR, 0.45 * strength);
}

function throwBlade(): void {
  const targets = nearest(playerPos(), SKY_RANGE, 4);
  // Each target found is equally likely. With none, the index is 0 and the lookup gives undefined,
  // which the next line catches.
  const target = targets[Math.floor(random() * targets.length)];
  if (!target) return;
  bolt(visibleShipPosition(), target, COLOR, scaled(7, 0.6), { size: 0.42, speed: 30, arc: 0.4 });
  sound("blade", tone("triangle", [2200, 900], 0.08, 0.025));
}

function burst(): void {
  // One point, taken when the burst starts, serves the sphere, the ring, the hit and the choice of
  // targets.
  const centre = playerPos().setY(0.6);
  shockSphere(centre, COLOR, BURST_RADIUS, 400, 0.5);
  ring(centre, COLOR, 0.4, 4.5, 500);
  hitArea(centre, BURST_RADIUS, scaled(14, 1), COLOR);
  // Pick the targets after the burst, so that no bolt is wasted on one that it has destroyed.
  for (const [i, target] of nearest(centre, SKY_RANGE, 6).entries()) {
    // The arcs rise from 1 to 3 over six bolts, so they fan out even when their targets are close
    // together.
    bolt(visibleShipPosition(), target, COLOR, scaled(12, 1), { size: 0.5, speed: 24, arc: 1 + 0.4 * i });
  }
  shakeCamera(0.2);
  sound("phase burst", ...boom(0.14), tone("triangle", [300, 1600], 0.3, 0.05));
}
