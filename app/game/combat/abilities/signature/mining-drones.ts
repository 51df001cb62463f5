/** The Miner's ability: three drones that orbit the ship and fire lasers at the meteors. */
import { Vector3 } from "three";
import { visibleShipPosition } from "../../../core/scene/space";
import { drawBillboard } from "../../../engine/effects/light-shapes";
import { effectTime, repeat, startEffect } from "../../../engine/effects/timed-effects";
import { showDrone } from "../drones";
import { beam, flash } from "../effects";
import { sound, tone } from "../sounds";
import { hit, nearest, SKY_RANGE, scaled } from "../strikes";
import type { SignatureAbility } from "./ability";

/**
 * Keeps three drones circling the ship and lets each fire a laser every 600 ms. Their positions
 * sit in DRONES, which placeDrones rewrites, showDrones draws, and cut uses as the starting points
 * of its beams. They depend on the effect clock alone, so they hold their spacing without any
 * stored angles.
 */
const COLOR = 0xffd36a;
const DURATION = 9000;
/**
 * Created once and changed in place, so drawing and firing share the same three vectors.
 */
const DRONES = [0, 1, 2].map(() => new Vector3());

export const miningDrones: SignatureAbility = {
  id: "miningDrones",
  name: "Mining Drones",
  color: COLOR,
  icon: "drones",
  description: "Launches three drones that orbit the ship and laser the meteors in the sky.",
  cooldown: 21_000,
  duration: DURATION,
  boost: { coinBonus: 1 },

  activate() {
    sound(
      "drones",
      tone("triangle", [300, 900], 0.35, 0.05),
      tone("triangle", [400, 1100], 0.35, 0.04, { delay: 0.12 }),
      tone("triangle", [500, 1300], 0.35, 0.03, { delay: 0.24 }),
    );
    // Must come before the timed effects, so that no beam can start from where the drones were in
    // an earlier use, or from the origin in the first.
    placeDrones();
    startEffect(DURATION, showDrones);
    repeat(600, DURATION, cut);
  },
};

function placeDrones(): void {
  const ship = visibleShipPosition();
  for (const [i, drone] of DRONES.entries()) {
    // The drones are a third of a turn apart and take about 3.1 seconds per orbit.
    const angle = effectTime() * 0.002 + (i * 2 * Math.PI) / 3;
    drone.copy(ship);
    drone.x += 2.8 * Math.cos(angle);
    // Bobs between 0.7 and 1.1 above the ship.
    drone.y += 0.9 + 0.2 * Math.sin(2 * angle);
    drone.z += 2.8 * Math.sin(angle);
  }
}

function showDrones(t: number): void {
  placeDrones();
  // The drones grow over the first 5% (450 ms) and shrink over the last.
  const size = Math.min(1, 20 * t, 20 * (1 - t));
  for (const drone of DRONES) {
    showDrone(drone, size, effectTime() * 0.006);
    drawBillboard("glow", drone, 1.1 * size, COLOR, 0.8);
  }
}

/** Each drone picks a threat of its own, if there are enough of them. */
function cut(): void {
  for (const [i, drone] of DRONES.entries()) {
    const targets = nearest(drone, SKY_RANGE, 3);
    // Drone 0 takes the first entry of its list, drone 1 the second, drone 2 the third. When only
    // two threats are in range, drone 2 falls back to the first. The list is fetched again for
    // each drone, after the previous drone's hit.
    const target = targets[i] ?? targets[0];
    if (!target) return;
    const { position } = target.mesh;
    beam(drone, position, COLOR, 0.06, 180);
    flash(position, COLOR, 1.1, 200);
    sound("laser", tone("square", [1200, 700], 0.08, 0.025, { cutoff: 4000 }));
    hit(target, scaled(7, 0.5), COLOR);
  }
}
