/** The Sentinel's ability: solar beams from orbit hit the biggest threats, one after another. */
import { Vector3 } from "three";
import { shakeCamera } from "../../../core/state/run";
import { drawBeam } from "../../../engine/effects/light-shapes";
import { schedule, startEffect } from "../../../engine/effects/timed-effects";
import { isAlive, type Threat } from "../../threats/threats";
import { beam, flash, ring, sparks } from "../effects";
import { hiss, sound, tone } from "../sounds";
import { hit, playerPos, scaled, threats } from "../strikes";
import type { SignatureAbility } from "./ability";

/**
 * Activation picks its targets once and gives each a pair of timers, first for a warning ray and
 * then for the beam. The list isn't refreshed, so warn() and strike() both check that their target
 * is still alive, and a target that dies early leaves its turn empty. Without targets, a ring
 * around the ship is the only thing to see.
 */
const COLOR = 0xffb63d;
const MAX_TARGETS = 6;
const BEAM_INTERVAL_MS = 300;
/** Time from the warning ray to the beam. */
const WARNING_MS = 200;
/** The beams start this far above their targets. */
const ORBIT_HEIGHT = 26;

export const solarLance: SignatureAbility = {
  id: "solarLance",
  name: "Solar Lance",
  color: COLOR,
  icon: "sun",
  description: "Calls orbital sun beams on the six biggest threats, one after another.",
  cooldown: 20_000,
  duration: 2600,
  boost: { damageMultiplier: 1.1 },

  activate() {
    // Bosses come first, and health decides among the rest or between bosses. threats() returns a
    // new array, so sorting it in place doesn't reorder the run's lists.
    const targets = threats()
      .sort((a, b) => Number(b.isBoss ?? false) - Number(a.isBoss ?? false) || b.health - a.health)
      .slice(0, MAX_TARGETS);
    sound("lance rises", tone("sine", [400, 1200], 0.5, 0.05, { attack: 0.2 }));
    for (const [i, target] of targets.entries()) {
      schedule(250 + BEAM_INTERVAL_MS * i, () => warn(target));
      // Target 0 is warned at 250 ms and struck at 450, target 1 at 550 and 750, so each beam
      // comes before the next warning.
      schedule(250 + BEAM_INTERVAL_MS * i + WARNING_MS, () => strike(target));
    }
    if (targets.length === 0) ring(playerPos(), COLOR, 0.4, 4, 600);
  },
};

/** A thin ray shows where the beam is about to hit. */
function warn(target: Threat): void {
  if (!isAlive(target)) return;
  const { position } = target.mesh;
  ring(position, COLOR, 1.6, 0.4, WARNING_MS + 60, Math.max(0.15, position.y));
  // The mesh's live position is read at each drawing, so the ray follows a moving target.
  startEffect(WARNING_MS, (t) =>
    drawBeam("streak", position, above(position), 0.12 + 0.1 * t, COLOR, 0.4 + 0.5 * t, 0.5),
  );
}

const above = (place: Vector3) => new Vector3(place.x, place.y + ORBIT_HEIGHT, place.z);

function strike(target: Threat): void {
  if (!isAlive(target)) return;
  const place = target.mesh.position.clone();
  // The beam ends at height 0.1, or at the target if that is lower.
  const foot = place.clone().setY(Math.min(place.y, 0.1));
  beam(above(place), foot, COLOR, 0.55, 420);
  ring(foot, COLOR, 0.4, 2.8, 420);
  flash(place, 0xffd88a, 2.8, 300);
  flash(foot, COLOR, 2.6, 360);
  sparks(place, COLOR, 12, 5, 600);
  shakeCamera(0.12);
  hit(target, scaled(26, 1.5), COLOR);
  sound("lance", tone("sawtooth", [1600, 200], 0.35, 0.06, { cutoff: 5000 }), hiss([5000, 600], 0.4, 0.08));
}
