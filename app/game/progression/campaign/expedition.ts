/**
 * Every run is an expedition: its difficulty mode makes waves larger, raiders belong to factions, and chosen modules
 * stack. At its end the pilot earns a medal and experience, and a finished campaign unlocks harder modes.
 */

import { on } from "../../core/moments";
import { after, ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { addBonuses } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { Modifiers } from "../../core/state/records";
import { carrierIntegrityRatio, isCampaignWon, run } from "../../core/state/run";
import { RUN_MODULES } from "../../core/tables";
import { DIFFICULTIES, type ExpeditionMode, FACTIONS } from "./expedition.data";
import { checkpointEvent, medalProgress } from "./expedition-events";
import { currentMode, expedition, saveExpedition, withCampaignDone } from "./expedition-record";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Finished runs. */
    expeditionRuns?: number;
    expeditionMedals?: string[];
    /** Points earned with medals. */
    expeditionUnlocks?: number;
  }
}

declare module "../../core/services" {
  interface Services {
    virizaSectorExpeditionV45(): {
      version: string;
      difficulty: string;
      unlockedDifficulties: readonly string[];
      /** Ids of the modules chosen in this run. */
      modules: string[];
      event: string;
      permanentMedals: readonly string[];
    };
  }
}

/** The result of the last run, for the menu. */
export interface ExpeditionSummary {
  score: number;
  coins: number;
  /** Counted from 1. */
  sector: number;
  wave: number;
  carrierIntegrity: number;
  medals: readonly string[];
  isCampaignDone: boolean;
}

let summary: ExpeditionSummary | null = null;

export function lastExpedition(): ExpeditionSummary | null {
  return summary;
}

/** The mode of this run. Selecting another one only affects the next run. */
let runMode = DIFFICULTIES[0] as ExpeditionMode;
/** Ids of the modules chosen in this run, each once. */
let chosenModules: readonly string[] = [];

on("runStarting", () => {
  runMode = currentMode();
  chosenModules = [];
});

// Daily and endless runs are the same for every pilot.
wrap("getWavePlan", "expedition", (next) => () => {
  const plan = next();
  if (run.mode) return plan;
  const { enemies } = run.gameRunning ? runMode : currentMode();
  if (enemies === 1) return plan;
  const regularTarget = Math.max(1, Math.ceil(plan.regularTarget * enemies));
  const enemyTarget = Math.ceil(plan.enemyTarget * enemies);
  return { ...plan, regularTarget, enemyTarget, totalTarget: regularTarget + enemyTarget + (plan.boss ? 1 : 0) };
});

after("spawnEnemyShip", "expedition", (enemy) => {
  if (!enemy || enemy.faction) return;
  const turn = run.levelIndex + run.waveIndex + run.enemies.length;
  enemy.faction = enemy.isBoss ? "sentinels" : FACTIONS[turn % FACTIONS.length];
});

wrap("getRunModuleBonuses", "expedition", (next) => () => stackModules(next()));

/** Adds the bonuses of all modules chosen in this run, and of two pairs that work better together. */
function stackModules(bonuses: Modifiers): Modifiers {
  for (const id of chosenModules) {
    // The bonuses of the active module are already included.
    if (id !== run.activeWaveModule) addBonuses(bonuses, RUN_MODULES.find((row) => row.id === id) ?? {});
  }
  const has = (...ids: string[]) => ids.every((id) => chosenModules.includes(id));
  if (has("reactorCore", "coolantLoop")) addBonuses(bonuses, { damageMultiplier: 1.12 });
  if (has("carrierPatch", "droneBay")) addBonuses(bonuses, { carrierWaveRepair: 12 });
  return bonuses;
}

wrap("claimSelectedRewardChoices", "expedition", (next) => () => {
  const id = run.selectedRewardLootId;
  next();
  if (id && !chosenModules.includes(id)) chosenModules = [...chosenModules, id];
});

on("runEnded", (message) => {
  const isCampaignDone = !run.mode && isCampaignWon(message);
  if (isCampaignDone) saveExpedition(withCampaignDone(expedition()));
  const medal = earnedMedal();
  progress.expeditionRuns = Math.max(0, Number(progress.expeditionRuns) || 0) + 1;
  progress.expeditionMedals = [...new Set([...(progress.expeditionMedals ?? []), medal])];
  progress.expeditionUnlocks = (Number(progress.expeditionUnlocks) || 0) + (medal === "sector-breaker" ? 2 : 1);
  progress.pilotXp += Math.max(25, Math.floor(run.xpScore / 10));
  ops.saveProgress();
  summary = {
    score: run.score,
    coins: run.runCoins,
    sector: run.levelIndex + 1,
    wave: run.waveIndex,
    carrierIntegrity: Math.ceil(run.carrierIntegrity),
    medals: progress.expeditionMedals,
    isCampaignDone,
  };
  ops.renderMenus();
});

function earnedMedal(): string {
  if (carrierIntegrityRatio() >= 0.75) return "carrier-guardian";
  return medalProgress() >= 500 ? "sector-breaker" : "survivor";
}

publish("virizaSectorExpeditionV45", () => ({
  version: "v45-sector-expedition-loop",
  difficulty: currentMode().id,
  unlockedDifficulties: expedition().unlockedDifficulties,
  modules: [...chosenModules],
  event: checkpointEvent()?.id ?? "",
  permanentMedals: progress.expeditionMedals ?? [],
}));
