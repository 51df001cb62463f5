/** In the training run, losing all hull points repairs the ship instead of ending the run. */

import { keyFor } from "../../core/browser/input-device";
import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { isBetweenWaves, isHullLost, run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { emitParticles } from "../../engine/effects/emitters";

const TIP_MS = 5200;
/** How long the ship is invulnerable afterwards. */
const GRACE_MS = 3000;

wrap("gameOver", "emergency-repair", (next) => (message) => {
  if (!isHullLost() || !isTraining()) return next(message);
  run.playerHealth = Math.ceil(0.7 * ops.getMaxHealth());
  run.playerArmor = ops.getMaxArmor();
  run.playerHitGraceUntil = clock.now() + GRACE_MS;
  const tip = `Keep moving and use ${keyFor("dash")} to dodge.`;
  ops.showBanner({
    id: "emergencyRepair",
    about: "boss", // so that the boss's next attack replaces it
    title: "Emergency repair!",
    text: tip,
    color: "var(--good)",
    ms: TIP_MS,
    isTrue: () => !isBetweenWaves(), // there is nothing to dodge between waves
  });
  speak(`Emergency repair! ${tip}`, TIP_MS);
  emitParticles(visibleShipPosition(), 40, 0x62e6ae, true);
  ops.updateHud();
  return false;
});
