/** In the training run a failed hull is mended on the spot. */
import { clock } from "../core/clock";
import { keyFor } from "../core/hand-at-work";
import { ops, wrap } from "../core/operations";
import { isBreak, isHullLost, run } from "../core/run";
import { shipSeenAt } from "../core/space";
import { speak } from "../core/spoken";
import { isTraining } from "../core/training";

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
  ops.emitParticles(shipSeenAt(), 40, 0x62e6ae, true);
  ops.updateHud();
  return false;
});
