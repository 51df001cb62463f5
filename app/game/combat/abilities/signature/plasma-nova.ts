/** The Plasma's ability: the reactor charges, explodes, and sends seeking orbs after the threats that are left. */

import { visibleShipPosition } from "../../../core/scene/space";
import { shakeCamera } from "../../../core/state/run";
import { drawBeam, drawBillboard } from "../../../engine/effects/light-shapes";
import { effectTime, schedule, startEffect } from "../../../engine/effects/timed-effects";
import { bolt, flash, ring, runInSequence, shockSphere, sparks } from "../effects";
import { boom, sound, tone } from "../sounds";
import { hitArea, nearest, playerPos, SKY_RANGE, scaled } from "../strikes";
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
    startEffect(CHARGE_MS, showCharge);
    sound("charge", tone("sawtooth", [120, 900], 0.6, 0.06, { cutoff: 3000 }));
    schedule(CHARGE_MS, burst);
    startEffect(6500, showSurge);
  },
};

/** Light streams in from all sides and builds up at the ship. */
function showCharge(t: number): void {
  const ship = visibleShipPosition().clone();
  drawBillboard("flare", ship, 0.4 + 2.2 * t, COLOR, 0.6 + 0.4 * t);
  for (let i = 0; i < 14; i++) {
    const angle = i * 2.4 + t;
    const distance = 4.5 * (1 - ((t * 1.6 + i * 0.37) % 1));
    const from = ship.clone();
    from.x += Math.cos(angle) * distance;
    from.y += Math.sin(i * 1.7) * distance * 0.5;
    from.z += Math.sin(angle) * distance;
    drawBeam("streak", from, from.clone().lerp(ship, 0.35), 0.16, COLOR, t, 1);
  }
}

/** The reactor keeps glowing while the boost lasts. */
function showSurge(t: number): void {
  const pulse = 0.8 + 0.2 * Math.sin(effectTime() * 0.018);
  drawBillboard("glow", visibleShipPosition(), 1.5 * pulse, COLOR, 0.5 * Math.min(1, 8 * (1 - t)));
}

function burst(): void {
  const centre = playerPos().setY(0.5);
  shockSphere(centre, COLOR, RADIUS, 650, 0.5);
  ring(centre, COLOR, 0.5, 6.5, 800);
  ring(centre, 0xeaffd0, 0.3, 4.5, 500);
  flash(visibleShipPosition(), 0x9dffc4, 4.2, 350);
  sparks(visibleShipPosition(), COLOR, 26, 7, 900);
  shakeCamera(0.35);
  hitArea(centre, RADIUS, scaled(30, 2), COLOR);
  // Pick the targets after the blast, so that no orb is wasted on one that it has destroyed.
  const from = visibleShipPosition().clone();
  runInSequence(nearest(centre, SKY_RANGE, 8), 60, (target, i) => {
    bolt(from, target, COLOR, scaled(16, 1.2), { size: 0.6, speed: 15, arc: 1.5 + 0.8 * (i % 4), splash: 1.4 });
  });
  sound("nova", ...boom(0.24), tone("square", [300, 80], 0.5, 0.05, { cutoff: 1500 }));
}
