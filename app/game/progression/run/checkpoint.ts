/**
 * The checkpoint: the run waits while the pilot repairs, shops and picks a bonus for the boss wave or a route to the
 * next sector. While it is open, the break's end is set to Infinity.
 */

import { page } from "../../core/browser/page-elements";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { isLastSectorCleared } from "../../core/loop/run-clock";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { FULL_REPAIR_COST } from "../../core/tables/constants";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { setOffers } from "./checkpoint-offers";
import { canRepair, closeCheckpoint, openCheckpoint, setCheckpointSummary } from "./checkpoint-view";

declare module "../../core/operations" {
  interface Operations {
    /** Picks the offers and opens the checkpoint. */
    showRewardPause(type: "wave" | "level", message: string): void;
  }
}

define("showRewardPause", (type, message) => {
  if (type === "level") setOffers([], isLastSectorCleared() ? [] : ops.pickCampaignRoutes());
  else setOffers(ops.pickRunModuleChoices(), []);
  run.rewardPause = { type, createdAt: clock.now() };
  setCheckpointSummary(
    () =>
      `${message} Coins this level: ${run.levelCoins}. Hull ${Math.ceil(run.playerHealth)}/${ops.getMaxHealth()}, ` +
      `armor ${Math.ceil(run.playerArmor)}/${ops.getMaxArmor()}.`,
  );
  openCheckpoint();
  emit("checkpointOpened");
});

/** Closes the checkpoint and drops its offers. Does nothing if none is open. */
export function leaveCheckpoint(): void {
  // Time at a checkpoint doesn't count as survival time.
  if (run.rewardPause) run.runStartTime += clock.now() - run.rewardPause.createdAt;
  run.rewardPause = null;
  setOffers([], []);
  closeCheckpoint();
}

/** The repair button: restores hull and armour for coins. */
export function repairFromRewardPause(): void {
  if (!run.rewardPause || !canRepair()) return;
  progress.coins -= FULL_REPAIR_COST;
  run.playerHealth = ops.getMaxHealth();
  run.playerArmor = ops.getMaxArmor();
  ops.saveProgress();
  setCheckpointSummary(
    () => `Repair complete. Hull and armor are both restored to 100%. Coins left: ${progress.coins}.`,
  );
  // The button is disabled now and loses the focus. The arrow keys need it somewhere in the overlay.
  page.rewardOverlay.focus();
  playLevelUpSound(2);
  ops.renderMenus();
  ops.updateHud();
}

/** The checkpoint's shop button. */
export function openRewardShop(): void {
  if (!run.rewardPause) return;
  closeCheckpoint();
  ops.openMenu();
  ops.openMenuPage("shop");
}

exposeToConsole({ repairFromRewardPause, openRewardShop });
