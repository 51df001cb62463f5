/**
 * The checkpoint: the run waits while the pilot repairs, shops and picks a bonus for the boss wave or the route of the
 * next sector. A break that never ends by itself holds the run for as long as it is open.
 */

import { page } from "../../core/browser/page-elements";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { isLastFightOver } from "../../core/loop/run-clock";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { FULL_REPAIR_COST } from "../../core/tables/constants";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { offer } from "./checkpoint-offers";
import { canRepair, closeCheckpoint, openCheckpoint, sayOnCheckpoint } from "./checkpoint-view";

declare module "../../core/operations" {
  interface Operations {
    /** Makes the offers and opens the checkpoint. */
    showRewardPause(type: "wave" | "level", message: string): void;
  }
}

define("showRewardPause", (type, message) => {
  if (type === "level") offer([], isLastFightOver() ? [] : ops.pickCampaignRoutes());
  else offer(ops.pickRunModuleChoices(), []);
  run.rewardPause = { type, createdAt: clock.now() };
  sayOnCheckpoint(
    () =>
      `${message} Coins this level: ${run.levelCoins}. Hull ${Math.ceil(run.playerHealth)}/${ops.getMaxHealth()}, ` +
      `armor ${Math.ceil(run.playerArmor)}/${ops.getMaxArmor()}.`,
  );
  openCheckpoint();
  emit("checkpointOpened");
});

/** Leaves the checkpoint, whatever comes next. */
export function leaveCheckpoint(): void {
  if (run.rewardPause) run.runStartTime += clock.now() - run.rewardPause.createdAt; // nobody survives by waiting here
  run.rewardPause = null;
  offer([], []);
  closeCheckpoint();
}

/** The repair button: hull and armour for coins. */
export function repairFromRewardPause(): void {
  if (!run.rewardPause || !canRepair()) return;
  progress.coins -= FULL_REPAIR_COST;
  run.playerHealth = ops.getMaxHealth();
  run.playerArmor = ops.getMaxArmor();
  ops.saveProgress();
  sayOnCheckpoint(() => `Repair complete. Hull and armor are both restored to 100%. Coins left: ${progress.coins}.`);
  // The button is off now; the keys go on from the sheet.
  page.rewardOverlay.focus();
  playLevelUpSound(2);
  ops.renderMenus();
  ops.updateHud();
}

/** The shop button of the checkpoint. */
export function openRewardShop(): void {
  if (!run.rewardPause) return;
  closeCheckpoint();
  ops.openMenu();
  ops.openMenuPage("shop");
}

exposeToConsole({ repairFromRewardPause, openRewardShop });
