/** The Knight's ability: a dome that repairs, reduces damage, and fires golden bolts. */
import { ops } from "../../../core/operations";
import { run } from "../../../core/state/run";
import { drawSphere } from "../../../engine/effects/light-shapes";
import { repeat, startEffect } from "../../../engine/effects/timed-effects";
import { mendShip } from "../../threats/ship-repair";
import { bolt, flash, ring } from "../effects";
import { sound, tone } from "../sounds";
import { hit, nearest, playerPos, SKY_RANGE, scaled } from "../strikes";
import type { SignatureAbility } from "./ability";

/**
 * Repairs the ship and carrier once, then runs three things for the same duration: the drawing of
 * the dome, a volley at up to two threats, and a pulse that hurts whatever is close. Each volley
 * and pulse asks for the player's position again, so the dome and its attacks move with the ship.
 */
const COLOR = 0xffc94a;
const DURATION = 6500;
const RADIUS = 3.4;
/** The dome's pulse hits threats within this distance plus their own radius. */
const PULSE_RADIUS = 3.6;

/**
 * The description's -60% goes with a damageReduction of 0.4: the number is the share of damage
 * that remains, so lower protects more.
 */
export const bastionDome: SignatureAbility = {
  id: "bastionDome",
  name: "Bastion Dome",
  color: COLOR,
  icon: "shield",
  description:
    "Raises a hex shield (-60% damage, armor and carrier repair) that fires golden bolts at the meteors above.",
  cooldown: 22_000,
  duration: DURATION,
  boost: { damageReduction: 0.4 },

  activate() {
    mendShip({ armor: 30 });
    ops.repairCarrierIntegrity(50);
    run.shieldReady = true;
    startEffect(DURATION, showDome);
    ring(playerPos(), COLOR, 0.5, 4, 700);
    sound(
      "dome",
      tone("sawtooth", [90, 140], 1.2, 0.06, { cutoff: 600, attack: 0.15 }),
      tone("sine", [880, 1320], 0.6, 0.05, { delay: 0.05 }),
      tone("sine", [1320, 1760], 0.6, 0.035, { delay: 0.18 }),
    );
    repeat(650, DURATION, fireVolley);
    repeat(400, DURATION, pulse);
  },
};

function showDome(t: number): void {
  const foot = playerPos().setY(0.1);
  // Fades over the last tenth (650 ms) and flickers between 70% and 100% before that.
  const strength = Math.min(1, 10 * (1 - t)) * (0.85 + 0.15 * Math.sin(40 * t));
  // The dome reaches its full radius after a twelfth of the duration, about 540 ms, and then
  // breathes by 2%.
  drawSphere("dome", foot, RADIUS * Math.min(1, 12 * t), COLOR, strength, 1 + 0.02 * Math.sin(60 * t));
}

function fireVolley(): void {
  const targets = nearest(playerPos(), SKY_RANGE, 2);
  for (const [i, target] of targets.entries()) {
    const from = playerPos();
    from.x += i === 0 ? -1.2 : 1.2;
    from.y += 1.6;
    bolt(from, target, COLOR, scaled(7, 0.6), { size: 0.4, speed: 20, arc: 1 });
  }
  sound("golden bolt", tone("triangle", [900, 1500], 0.1, 0.025));
}

/** The dome itself damages threats that come close. */
function pulse(): void {
  const centre = playerPos();
  // No limit on the count, so that a crowded sky can't push a close threat off the list.
  for (const threat of nearest(centre, SKY_RANGE, Number.POSITIVE_INFINITY)) {
    const { position } = threat.mesh;
    // The distance includes height, so threats high above are spared. One of radius 0.5 is hit
    // when its centre is nearer than 4.1.
    if (position.distanceTo(centre) >= PULSE_RADIUS + threat.radius) continue;
    flash(position, COLOR, 1.4, 250);
    sound("dome strikes", tone("triangle", [600, 300], 0.12, 0.03));
    hit(threat, scaled(5, 0.4), COLOR);
  }
}
