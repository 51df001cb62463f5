/** What a checkpoint offers, and what the pilot takes along from it. */

import { repairByModule } from "../../combat/carrier/war-modules";
import { awardDirectCredits } from "../../combat/threats/coins";
import { speak } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { CAMPAIGN_ROUTES, type CampaignRoute, RUN_MODULES, type RunModule } from "../../core/tables";
import { playLevelUpSound, playUiSound } from "../../engine/audio/interface-sounds";

declare module "../../core/operations" {
  interface Operations {
    /** The modules on offer, three by default. */
    pickRunModuleChoices(count?: number): RunModule[];
    /** The routes on offer, three by default. */
    pickCampaignRoutes(count?: number): CampaignRoute[];
    /** Makes the chosen module and route active. Without a choice it changes nothing. */
    claimSelectedRewardChoices(): void;
  }
}

/** So many neighbours in a table, from a place on and round its end. */
function neighbours<Row>(table: readonly Row[], start: number, count: number): Row[] {
  return Array.from({ length: Math.min(count, table.length) }, (_, i) => table[(start + i) % table.length] as Row);
}

/** Weapons never heat up, so there is nothing for a coolant loop to do. */
const OFFERED = RUN_MODULES.filter(({ id }) => id !== "coolantLoop");

define("pickRunModuleChoices", (count = 3) =>
  neighbours(OFFERED, 2 * run.levelIndex + run.waveIndex + run.bestCombo, count),
);

define("pickCampaignRoutes", (count = 3) =>
  neighbours(CAMPAIGN_ROUTES, run.levelIndex + run.waveIndex + Math.floor(run.runCoins / 17), count),
);

/** Makes an offer with its first row picked. */
export function offer(modules: RunModule[], routes: CampaignRoute[]): void {
  run.rewardLootChoices = modules;
  run.nextRouteChoices = routes;
  run.selectedRewardLootId = modules[0]?.id ?? "";
  run.selectedRouteId = routes[0]?.id ?? "";
}

define("claimSelectedRewardChoices", () => {
  const { selectedRewardLootId: moduleId, selectedRouteId: routeId } = run;
  offer([], []);
  run.activeRoute = CAMPAIGN_ROUTES.find((row) => row.id === routeId) ?? run.activeRoute;
  if (!moduleId || moduleId === run.activeWaveModule) return;
  run.activeWaveModule = moduleId;
  applyRunModuleImmediateEffect(moduleId);
});

/** What a module gives at once. */
export function applyRunModuleImmediateEffect(moduleId: string): void {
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
