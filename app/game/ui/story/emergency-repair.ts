/** In the training run a failed hull is mended on the spot. */

import { keyFor } from "../../core/browser/input-device";
import { speak } from "../../core/browser/spoken";
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { isBreak, isHullLost, run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { emitParticles } from "../../engine/effects/emitters";

const TIP_MS = 5200;
const GRACE_MS = 3000;

wrap("gameOver", "emergency-repair", (next) => (message) => {
  if (!isHullLost() || !isTraining()) return next(message);
  run.playerHealth = Math.ceil(0.7 * ops.getMaxHealth());
  run.playerArmor = ops.getMaxArmor();
  run.playerHitGraceUntil = clock.now() + GRACE_MS;
  const advice = `Keep moving and use ${keyFor("dash")} to dodge.`;
  ops.showBanner({
    id: "emergencyRepair",
    about: "boss", // it gives way to what a boss does next, and to its end
    title: "Emergency repair!",
    text: advice,
    color: "var(--good)",
    ms: TIP_MS,
    isTrue: () => !isBreak(), // in a break there is nothing to dodge
  });
  speak(`Emergency repair! ${advice}`, TIP_MS);
  emitParticles(shipSeenAt(), 40, 0x62e6ae, true);
  ops.updateHud();
  return false;
});
