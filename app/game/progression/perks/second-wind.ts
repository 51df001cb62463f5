/** Second Wind: once in a run, what was destroyed comes back, and nobody hears of the end that was called off. */

import { speak } from "../../core/browser/spoken";
import { clock } from "../../core/loop/clock";
import { triggerHitStop } from "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { run, shakeCamera } from "../../core/state/run";
import { emitShockwave } from "../../engine/effects/emitters";
import { levelOf, perkRun } from "./perk-levels";

const SHARE = 0.4;
const SAFE_MS = 2000;
const GOLD = 0xffc23a;

/** Saves the run from its end if it can; false when the run is lost. */
export function comeBack(): boolean {
  // Another pilot's carrier is not this one's to save.
  const isCarrierLost = run.carrierIntegrity <= 0 && !ops.isSquadClient();
  const isDying = run.gameRunning && (run.playerHealth <= 0 || isCarrierLost);
  if (!isDying || levelOf("secondwind") === 0 || perkRun.secondWindUsed) return false;
  perkRun.secondWindUsed = true;
  delete perkRun.stacks.secondwind;
  if (run.playerHealth <= 0) run.playerHealth = Math.ceil(SHARE * ops.getMaxHealth());
  if (isCarrierLost) run.carrierIntegrity = Math.ceil(SHARE * run.carrierMaxIntegrity);
  // The grace after a hit holds too: a dash sets its own time of protection anew.
  run.playerHitGraceUntil = run.dashInvulnerableUntil = clock.now() + SAFE_MS;

  emitShockwave(shipSeenAt(), GOLD);
  shakeCamera(0.3);
  triggerHitStop(160, true);
  speak("Second Wind! Back at 40%.", 2200);
  ops.showBanner({
    id: "secondWind",
    about: "danger",
    title: "Second Wind!",
    text: "Back at 40%.",
    color: "var(--gold)",
    ms: 2200,
  });
  ops.updateHud();
  return true;
}
