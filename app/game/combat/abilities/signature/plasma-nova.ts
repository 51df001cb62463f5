/** The plasma's: the reactor charges, bursts, and sends orbs after what is left. */

import { shipSeenAt } from "../../../core/scene/space";
import { run, shakeCamera } from "../../../core/state/run";
import { draw, face } from "../../../engine/effects/lights";
import { effectTime, fx, schedule } from "../../../engine/effects/timed-effects";
import { bolt, flash, inTurn, ring, shockSphere, sparks } from "../effects";
import { hitArea, nearest, playerPos, SKY_RANGE, scaled } from "../strikes";
import { boom, sound, tone } from "../voice";
import type { SignatureAbility } from "./ability";

const COLOR = 0x3dff8c;
const CHARGE_MS = 600;
const RADIUS = 5.5;

export const plasmaNova: SignatureAbility = {
  id: "plasmaNova",
  name: "Plasma Nova",
  color: COLOR,
  icon: "nova",
  description:
    "Charges the reactor, releases a plasma blast and 8 seeking plasma orbs at the meteors, then surges damage.",
  cooldown: 20_000,
  duration: 6500,
  boost: { damageMultiplier: 1.35, bossDamageMultiplier: 1.2 },

  activate() {
    run.weaponHeat = Math.max(0, run.weaponHeat - 40);
    fx(CHARGE_MS, showCharge);
    sound("charge", tone("sawtooth", [120, 900], 0.6, 0.06, { cutoff: 3000 }));
    schedule(CHARGE_MS, burst);
    fx(6500, showSurge);
  },
};

/** Light runs in from all sides and swells at the ship. */
function showCharge(t: number): void {
  const ship = shipSeenAt().clone();
  face("flare", ship, 0.4 + 2.2 * t, COLOR, 0.6 + 0.4 * t);
  for (let i = 0; i < 14; i++) {
    const angle = i * 2.4 + t;
    const far = 4.5 * (1 - ((t * 1.6 + i * 0.37) % 1));
    const from = ship.clone();
    from.x += Math.cos(angle) * far;
    from.y += Math.sin(i * 1.7) * far * 0.5;
    from.z += Math.sin(angle) * far;
    draw("streak", from, from.clone().lerp(ship, 0.35), 0.16, COLOR, t, 1);
  }
}

/** Afterwards the reactor glows on for as long as it gives more. */
function showSurge(t: number): void {
  const pulse = 0.8 + 0.2 * Math.sin(effectTime() * 0.018);
  face("glow", shipSeenAt(), 1.5 * pulse, COLOR, 0.5 * Math.min(1, 8 * (1 - t)));
}

function burst(): void {
  const centre = playerPos().setY(0.5);
  shockSphere(centre, COLOR, RADIUS, 650, 0.5);
  ring(centre, COLOR, 0.5, 6.5, 800);
  ring(centre, 0xeaffd0, 0.3, 4.5, 500);
  flash(shipSeenAt(), 0x9dffc4, 4.2, 350);
  sparks(shipSeenAt(), COLOR, 26, 7, 900);
  shakeCamera(0.35);
  hitArea(centre, RADIUS, scaled(30, 2), COLOR);
  // Chosen after the blast, so that none goes to waste.
  const from = shipSeenAt().clone();
  inTurn(nearest(centre, SKY_RANGE, 8), 60, (target, i) => {
    bolt(from, target, COLOR, scaled(16, 1.2), { size: 0.6, speed: 15, arc: 1.5 + 0.8 * (i % 4), splash: 1.4 });
  });
  sound("nova", ...boom(0.24), tone("square", [300, 80], 0.5, 0.05, { cutoff: 1500 }));
}
