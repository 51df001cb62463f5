/** The Void's ability: a black hole that pulls meteors in, damages them and implodes. */
import { Vector3 } from "three";
import { shakeCamera } from "../../../core/state/run";
import { drawBeam, drawBillboard } from "../../../engine/effects/light-shapes";
import { effectTime, repeat, schedule, startEffect } from "../../../engine/effects/timed-effects";
import { flash, ring, shockSphere } from "../effects";
import { boom, hiss, sound, tone } from "../sounds";
import { hitArea, nearest, playerPos, SKY_RANGE, scaled, threats } from "../strikes";
import type { SignatureAbility } from "./ability";

/**
 * Activation fixes one centre and passes that same vector to the drawing, the pull, the repeated
 * damage and the implosion. Timers set in activate() run them all, and only a scratch vector for
 * drawing outlives a use. The pull moves the threats' own meshes, which brings them within reach
 * of the damage, and the implosion comes just before the picture ends.
 */
const COLOR = 0xb26bff;
const DURATION = 6000;
/** The hole implodes this long before its end. */
const IMPLOSION_LEAD_MS = 250;
/** It pulls in threats within this distance. */
const PULL_RADIUS = 9;

export const singularity: SignatureAbility = {
  id: "singularity",
  name: "Singularity",
  color: COLOR,
  icon: "vortex",
  description: "Opens a black hole in the sky among the meteors that drags them in, crushes them, then implodes.",
  cooldown: 22_000,
  duration: DURATION,
  boost: { slowMultiplier: 0.6 },

  activate() {
    const centre = chooseCentre();
    startEffect(DURATION, (t) => showHole(centre, t));
    sound(
      "singularity",
      tone("sine", [70, 40], 2.5, 0.12, { attack: 0.3 }),
      hiss([800, 100], 2, 0.05, { type: "lowpass", attack: 0.5 }),
    );
    repeat(0, DURATION, () => dragIn(centre));
    repeat(500, DURATION, () => hitArea(centre, 3.2, scaled(4, 0.4), COLOR));
    // This fires at 5750 ms, where t is about 0.96 and showHole() has already shrunk the hole to
    // about 0.58 of its size.
    schedule(DURATION - IMPLOSION_LEAD_MS, () => implode(centre));
  },
};

/** The centre of the closest threats, or a point ahead of the ship if there are none. */
function chooseCentre(): Vector3 {
  const ship = playerPos();
  const near = nearest(ship, SKY_RANGE, 5);
  const centre = new Vector3();
  // The weights add up to 1, so the sum is the average position. An empty list leaves the origin,
  // which the next line replaces.
  for (const { mesh } of near) centre.addScaledVector(mesh.position, 1 / near.length);
  if (near.length === 0) centre.copy(ship).z -= 4;
  // Kept between 3 and 8: an average height of 2 gives 1 and is raised to 3, one of 12 gives 11
  // and is lowered to 8.
  centre.y = Math.min(8, Math.max(3, centre.y - 1));
  return centre;
}

const end = new Vector3();

function showHole(centre: Vector3, t: number): void {
  // 14 * (1 - 0.93) is 0.98, so the shrinking starts almost without a jump and ends at 0.
  const size = t < 0.1 ? 10 * t : t > 0.93 ? 14 * (1 - t) : 1;
  drawBillboard("hole", centre, 6.8 * size, COLOR, 1, 0.32);
  // Streaks of light run from each nearby threat into the hole.
  for (const { mesh } of threats()) {
    const distance = mesh.position.distanceTo(centre);
    if (distance > PULL_RADIUS || distance < 1) continue;
    for (let i = 0; i < 3; i++) {
      const progress = (effectTime() * 0.0011 + i / 3) % 1;
      const from = mesh.position.clone().lerp(centre, progress);
      drawBeam("streak", from, end.copy(from).lerp(centre, 0.22), 0.16, COLOR, progress * size, 1);
    }
  }
}

function dragIn(centre: Vector3): void {
  for (const { mesh } of threats()) {
    const { position } = mesh;
    const distance = position.distanceTo(centre);
    if (distance >= PULL_RADIUS) continue;
    // A share of the way that is left, so no threat overshoots: 0.0275 at distance 4.5, and close
    // to 0.01 at the edge.
    const pull = 0.035 * (1 - distance / PULL_RADIUS) + 0.01;
    position.x += (centre.x - position.x) * pull;
    position.z += (centre.z - position.z) * pull;
    // Threats below the centre keep their height; the hole never lifts them.
    if (position.y > centre.y) position.y += (centre.y - position.y) * pull * 0.5;
  }
}

function implode(centre: Vector3): void {
  shockSphere(centre, COLOR, 4, 450, 0.55);
  ring(centre, COLOR, 5, 0.2, 400, centre.y);
  flash(centre, 0xd9b8ff, 3.6, 250);
  shakeCamera(0.3);
  hitArea(centre, 5.5, scaled(24, 1.5), COLOR);
  sound("implosion", ...boom(0.22));
}
