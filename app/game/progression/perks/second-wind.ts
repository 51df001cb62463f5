/** The perk Second Wind: once per run, a destroyed ship or carrier comes back, and the run goes on. */

import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { triggerHitStop } from "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { run, shakeCamera } from "../../core/state/run";
import { emitShockwave } from "../../engine/effects/emitters";
import { perkLevel, perkRun } from "./perk-levels";

/** The ship or carrier comes back with this fraction of its health. */
const HEALTH_FRACTION = 0.4;
const INVULNERABLE_MS = 2000;
const GOLD = 0xffc23a;

/** Rescues the run if the pilot has this perk; false if the run is lost. */
export function trySecondWind(): boolean {
  // Only the host of a squad decides about the shared carrier.
  const isCarrierLost = run.carrierIntegrity <= 0 && !ops.isSquadClient();
  const isDying = run.gameRunning && (run.playerHealth <= 0 || isCarrierLost);
  if (!isDying || perkLevel("secondwind") === 0 || perkRun.secondWindUsed) return false;
  perkRun.secondWindUsed = true;
  delete perkRun.stacks.secondwind;
  if (run.playerHealth <= 0) run.playerHealth = Math.ceil(HEALTH_FRACTION * ops.getMaxHealth());
  if (isCarrierLost) run.carrierIntegrity = Math.ceil(HEALTH_FRACTION * run.carrierMaxIntegrity);
  // Sets both timers, because a dash overwrites the second one with its own, shorter time.
  run.playerHitGraceUntil = run.dashInvulnerableUntil = clock.now() + INVULNERABLE_MS;

  emitShockwave(visibleShipPosition(), GOLD);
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
