/** The Scout's ability: locks on to up to ten threats and sends a homing missile after each. */

import { visibleShipPosition } from "../../../core/scene/space";
import { drawBillboard } from "../../../engine/effects/light-shapes";
import { schedule, startEffect } from "../../../engine/effects/timed-effects";
import { isAlive, type Threat } from "../../threats/threats";
import { bolt, flash, ring } from "../effects";
import { hiss, sound, tone } from "../sounds";
import { nearest, playerPos, SKY_RANGE, scaled } from "../strikes";
import type { SignatureAbility } from "./ability";

/**
 * Chooses the targets once, at the cast, and gives each a marker and a delayed missile. Since a
 * target may be destroyed during the wait, both mark and launch check that it is alive before they
 * use it, and launch doesn't look for a replacement.
 */
const MAX_TARGETS = 10;
const COLOR = 0x3fd8ff;

export const arcBarrage: SignatureAbility = {
  id: "arcBarrage",
  name: "Arc Barrage",
  color: COLOR,
  icon: "missiles",
  description: "Locks on to up to 10 meteors or ships anywhere in the sky and fires a homing missile salvo.",
  cooldown: 14_000,
  duration: 3000,
  boost: { fireRateMultiplier: 1.22 },

  activate() {
    const targets = nearest(playerPos(), SKY_RANGE, MAX_TARGETS);
    sound("lock", tone("square", [1400], 0.06, 0.04));
    for (const [i, target] of targets.entries()) {
      // Both delays grow by 90 ms per target, so each marker outlasts its launch by 780 ms. The
      // tenth missile leaves at 930 ms and its marker ends at 1710 ms.
      mark(target, 900 + 90 * i);
      schedule(120 + 90 * i, () => launch(target, i));
    }
    if (targets.length === 0) ring(playerPos(), COLOR, 0.4, 4, 600);
  },
};

/** A marker closes in on the target and stays on it until the missile arrives. */
function mark(target: Threat, duration: number): void {
  const size = 0.75 + target.radius;
  startEffect(duration, (t) => {
    if (!isAlive(target)) return;
    const opacity = t < 0.8 ? 1 : 5 * (1 - t);
    // Starts at double size and reaches its normal size a quarter of the way through.
    drawBillboard("lock", target.mesh.position, size * Math.max(1, 2 - 4 * t), COLOR, opacity, Math.PI / 4);
  });
}

function launch(target: Threat, i: number): void {
  if (!isAlive(target)) return;
  sound("missile", tone("square", [1800], 0.04, 0.03), hiss([3000, 800], 0.35, 0.06));
  const from = visibleShipPosition().clone();
  // Even shots leave from one side and odd ones from the other, and the arcs cycle through 2.2,
  // 2.8 and 3.4, which keeps the salvo's paths apart.
  from.x += i % 2 === 0 ? -0.4 : 0.4;
  from.y += 0.5;
  flash(from, COLOR, 1.2, 200);
  bolt(from, target, COLOR, scaled(12, 0.9), { size: 0.32, speed: 22, arc: 2.2 + 0.6 * (i % 3) });
}
