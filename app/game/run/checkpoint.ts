/**
 * The checkpoint: the run waits while the pilot repairs, shops and picks a bonus for the boss wave or the route of the
 * next sector. A break that never ends by itself holds the run for as long as it is open.
 */
import { clock } from "../core/clock";
import { FULL_REPAIR_COST } from "../core/constants";
import { showNotice } from "../core/notice";
import { define, ops } from "../core/operations";
import { page, setHudText, setShown } from "../core/page-elements";
import { progress } from "../core/progress";
import { run } from "../core/run";
import { CAMPAIGN_ROUTES, type CampaignRoute, LEVELS, RUN_MODULES, type RunModule } from "../core/tables";

declare module "../core/operations" {
  interface Operations {
    /** Draws the offers and opens the checkpoint. */
    showRewardPause(type: "wave" | "level", message: string): void;
    /** Makes the chosen module and route active. */
    claimSelectedRewardChoices(): void;
    /** What a module gives at once. */
    applyRunModuleImmediateEffect(moduleId: string): void;
    /** The repair button: hull and armour for coins. */
    repairFromRewardPause(): void;
    /** The shop button of the checkpoint. */
    openRewardShop(): void;
    /** The modules on offer, three by default. */
    pickRunModuleChoices(count?: number): RunModule[];
    /** The routes on offer, three by default. */
    pickCampaignRoutes(count?: number): CampaignRoute[];
  }
}

/** So many neighbours in a table, from a place on and round its end. */
function neighbours<Row>(table: readonly Row[], start: number, count: number): Row[] {
  return Array.from({ length: Math.min(count, table.length) }, (_, i) => table[(start + i) % table.length] as Row);
}

define("pickRunModuleChoices", (count = 3) =>
  neighbours(RUN_MODULES, 2 * run.levelIndex + run.waveIndex + run.bestCombo, count),
);

define("pickCampaignRoutes", (count = 3) =>
  neighbours(CAMPAIGN_ROUTES, run.levelIndex + run.waveIndex + Math.floor(run.runCoins / 17), count),
);

define("showRewardPause", (type, message) => {
  const isSectorDone = type === "level";
  run.rewardLootChoices = isSectorDone ? [] : ops.pickRunModuleChoices();
  run.nextRouteChoices = isSectorDone ? ops.pickCampaignRoutes() : [];
  run.selectedRewardLootId = run.rewardLootChoices[0]?.id ?? "";
  run.selectedRouteId = run.nextRouteChoices[0]?.id ?? "";
  run.rewardPause = { type, createdAt: clock.now() };
  setHudText(
    page.rewardTitle,
    isSectorDone ? `${LEVELS[run.levelIndex]?.name} Complete` : `Wave ${run.waveIndex} Complete - Boss Bonus`,
  );
  const hull = `Hull ${Math.ceil(run.playerHealth)}/${ops.getMaxHealth()}`;
  const armor = `armor ${Math.ceil(run.playerArmor)}/${ops.getMaxArmor()}`;
  setHudText(page.rewardSummary, `${message} Coins this level: ${run.levelCoins}. ${hull}, ${armor}.`);
  refreshRepairButton();
  ops.renderRewardChoices();
  setShown(page.rewardOverlay, true);
});

/** Closes the checkpoint, whatever comes next. */
export function leaveCheckpoint(): void {
  run.rewardPause = null;
  run.rewardLootChoices = [];
  run.nextRouteChoices = [];
  run.selectedRewardLootId = "";
  run.selectedRouteId = "";
  setShown(page.rewardOverlay, false);
}

define("claimSelectedRewardChoices", () => {
  const moduleId = run.selectedRewardLootId;
  if (moduleId && moduleId !== run.activeWaveModule) {
    run.activeWaveModule = moduleId;
    ops.applyRunModuleImmediateEffect(moduleId);
  }
  run.activeRoute = CAMPAIGN_ROUTES.find((row) => row.id === run.selectedRouteId) ?? run.activeRoute;
  run.rewardLootChoices = [];
  run.nextRouteChoices = [];
  run.selectedRewardLootId = "";
  run.selectedRouteId = "";
});

define("applyRunModuleImmediateEffect", (moduleId) => {
  const module = RUN_MODULES.find((row) => row.id === moduleId);
  if (!module) return;
  if (module.armorNow) run.playerArmor = Math.min(ops.getMaxArmor(), run.playerArmor + module.armorNow);
  if (module.carrierWaveRepair) ops.repairCarrierIntegrity(module.carrierWaveRepair, false);
  showNotice(`${module.name} active for the next wave. Previous wave bonus replaced.`, 1_600);
  ops.playUiSound("module");
  ops.playLevelUpSound(1);
});

const isWhole = () => run.playerHealth >= ops.getMaxHealth() && run.playerArmor >= ops.getMaxArmor();

function refreshRepairButton(): void {
  setHudText(page.rewardRepairButton, `Repair Hull + Armor (${FULL_REPAIR_COST} coins)`);
  page.rewardRepairButton?.toggleAttribute("disabled", progress.coins < FULL_REPAIR_COST || isWhole());
}

define("repairFromRewardPause", () => {
  if (!run.rewardPause || progress.coins < FULL_REPAIR_COST || isWhole()) return;
  progress.coins -= FULL_REPAIR_COST;
  run.playerHealth = ops.getMaxHealth();
  run.playerArmor = ops.getMaxArmor();
  ops.saveProgress();
  refreshRepairButton();
  setHudText(
    page.rewardSummary,
    `Repair complete. Hull and armor are both restored to 100%. Coins left: ${progress.coins}.`,
  );
  ops.playLevelUpSound(2);
  ops.renderMenus();
  ops.updateHud();
});

define("openRewardShop", () => {
  if (!run.rewardPause) return;
  setShown(page.rewardOverlay, false);
  ops.openMenu();
  for (const panel of [page.characterPanel, page.questPanel, page.scoreboardPanel]) setShown(panel, false);
  setShown(page.shopPanel, true);
  ops.renderMenus();
});
