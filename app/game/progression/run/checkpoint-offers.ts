/** The modules and routes that a checkpoint offers, and what the chosen ones do. */

import { repairByModule } from "../../combat/carrier/war-modules";
import { awardDirectCredits } from "../../combat/threats/coins";
import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { CAMPAIGN_ROUTES, type CampaignRoute, RUN_MODULES, type RunModule } from "../../core/tables";
import { playLevelUpSound, playUiSound } from "../../engine/audio/interface-sounds";

declare module "../../core/operations" {
  interface Operations {
    /** Picks the modules on offer, three by default. */
    pickRunModuleChoices(count?: number): RunModule[];
    /** Picks the routes on offer, three by default. */
    pickCampaignRoutes(count?: number): CampaignRoute[];
    /** Activates the chosen module and route. Does nothing if none is chosen. */
    claimSelectedRewardChoices(): void;
  }
}

/** Takes this many consecutive rows of a table, wrapping round at its end. */
function takeRows<Row>(table: readonly Row[], start: number, count: number): Row[] {
  return Array.from({ length: Math.min(count, table.length) }, (_, i) => table[(start + i) % table.length] as Row);
}

/** Without the coolant loop: weapons never heat up, so it would do nothing. */
const OFFERED = RUN_MODULES.filter(({ id }) => id !== "coolantLoop");

define("pickRunModuleChoices", (count = 3) =>
  takeRows(OFFERED, 2 * run.levelIndex + run.waveIndex + run.bestCombo, count),
);

define("pickCampaignRoutes", (count = 3) =>
  takeRows(CAMPAIGN_ROUTES, run.levelIndex + run.waveIndex + Math.floor(run.runCoins / 17), count),
);

/** Sets what is on offer. The first module and the first route are preselected. */
export function setOffers(modules: RunModule[], routes: CampaignRoute[]): void {
  run.rewardLootChoices = modules;
  run.nextRouteChoices = routes;
  run.selectedRewardLootId = modules[0]?.id ?? "";
  run.selectedRouteId = routes[0]?.id ?? "";
}

define("claimSelectedRewardChoices", () => {
  const { selectedRewardLootId: moduleId, selectedRouteId: routeId } = run;
  setOffers([], []);
  run.activeRoute = CAMPAIGN_ROUTES.find((row) => row.id === routeId) ?? run.activeRoute;
  if (!moduleId || moduleId === run.activeWaveModule) return;
  run.activeWaveModule = moduleId;
  applyRunModuleImmediateEffect(moduleId);
});

/** Applies the one-off effects of a module: armour, coins and carrier repair. */
function applyRunModuleImmediateEffect(moduleId: string): void {
  const module = RUN_MODULES.find((row) => row.id === moduleId);
  if (!module) return;
  if (module.armorNow) run.playerArmor = Math.min(ops.getMaxArmor(), run.playerArmor + module.armorNow);
  if (module.directCredits) awardDirectCredits(module.directCredits);
  if (module.carrierWaveRepair) ops.repairCarrierIntegrity(module.carrierWaveRepair, false);
  speak(`${module.name} active for the next wave. Previous wave bonus replaced.`, 1_600);
  playUiSound("module");
  playLevelUpSound(1);
  repairByModule(moduleId);
}

exposeToConsole({ applyRunModuleImmediateEffect });
