/** The sentinel's: beams of sunlight from orbit, on the greatest threats one after another. */
import { Vector3 } from "three";
import { shakeCamera } from "../../../core/state/run";
import { draw } from "../../../engine/effects/lights";
import { fx, schedule } from "../../../engine/effects/timed-effects";
import { isAlive, type Threat } from "../../threats/threats";
import { beam, flash, ring, sparks } from "../effects";
import { hit, playerPos, scaled, threats } from "../strikes";
import { hiss, sound, tone } from "../voice";
import type { SignatureAbility } from "./ability";

const COLOR = 0xffb63d;
const MOST_TARGETS = 6;
/** From one beam to the next, and from the warning to the strike, in ms. */
const GAP = 300;
const WARNING = 200;
/** The beams come from so far above. */
const ORBIT = 26;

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
    const targets = threats()
      .sort((a, b) => Number(b.isBoss ?? false) - Number(a.isBoss ?? false) || b.health - a.health)
      .slice(0, MOST_TARGETS);
    sound("lance rises", tone("sine", [400, 1200], 0.5, 0.05, { attack: 0.2 }));
    for (const [i, target] of targets.entries()) {
      schedule(250 + GAP * i, () => warn(target));
      schedule(250 + GAP * i + WARNING, () => strike(target));
    }
    if (targets.length === 0) ring(playerPos(), COLOR, 0.4, 4, 600);
  },
};

/** A thin ray already shows where the light will fall. */
function warn(target: Threat): void {
  if (!isAlive(target)) return;
  const { position } = target.mesh;
  ring(position, COLOR, 1.6, 0.4, WARNING + 60, Math.max(0.15, position.y));
  fx(WARNING, (t) => draw("streak", position, above(position), 0.12 + 0.1 * t, COLOR, 0.4 + 0.5 * t, 0.5));
}

const above = (place: Vector3) => new Vector3(place.x, place.y + ORBIT, place.z);

function strike(target: Threat): void {
  if (!isAlive(target)) return;
  const place = target.mesh.position.clone();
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
