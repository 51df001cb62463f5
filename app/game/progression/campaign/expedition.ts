/**
 * The frame round each run: its mode makes waves larger, raiders belong to factions, chosen modules stack, and the end
 * brings a medal, experience and, after a finished campaign, harder modes.
 */

import { on } from "../../core/moments";
import { after, ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { addBonuses } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { Modifiers } from "../../core/state/records";
import { carrierShare, isCampaignWon, run } from "../../core/state/run";
import { RUN_MODULES } from "../../core/tables";
import { DIFFICULTIES, type ExpeditionMode, FACTIONS } from "./expedition.data";
import { chosenEvent, medalProgress } from "./expedition-events";
import { currentMode, expedition, saveExpedition, withCampaignDone } from "./expedition-record";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Runs that came to their end. */
    expeditionRuns?: number;
    expeditionMedals?: string[];
    /** Points for medals. */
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

/** What the last run brought. */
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

/** The mode that this run is flown in; it stays to the end. */
let flown = DIFFICULTIES[0] as ExpeditionMode;
/** Ids of the modules chosen in this run, each once. */
let chosen: readonly string[] = [];

on("runStarting", () => {
  flown = currentMode();
  chosen = [];
});

// Daily and endless runs are the same for every pilot.
wrap("getWavePlan", "expedition", (next) => () => {
  const plan = next();
  if (run.mode) return plan;
  const { enemies } = run.gameRunning ? flown : currentMode();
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

/** What the fight asks for at every shot is put together once for each choice. */
const stack = { kept: null as Readonly<Modifiers> | null, chosen, bonuses: {} as Readonly<Modifiers> };

wrap("getRunModuleBonuses", "expedition", (next) => () => {
  const kept = next();
  if (chosen.length === 0) return kept;
  if (stack.kept !== kept || stack.chosen !== chosen) Object.assign(stack, { kept, chosen, bonuses: stackOn(kept) });
  return stack.bonuses;
});

function stackOn(kept: Readonly<Modifiers>): Modifiers {
  const bonuses = { ...kept };
  for (const id of chosen) {
    // The module in force is counted already: its text's number holds.
    if (id !== run.activeWaveModule) addBonuses(bonuses, RUN_MODULES.find((row) => row.id === id) ?? {});
  }
  const has = (...ids: string[]) => ids.every((id) => chosen.includes(id));
  if (has("reactorCore", "coolantLoop")) addBonuses(bonuses, { damageMultiplier: 1.12 });
  if (has("carrierPatch", "droneBay")) addBonuses(bonuses, { carrierWaveRepair: 12 });
  return bonuses;
}

wrap("claimSelectedRewardChoices", "expedition", (next) => () => {
  const id = run.selectedRewardLootId;
  next();
  if (id && !chosen.includes(id)) chosen = [...chosen, id];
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
  if (carrierShare() >= 0.75) return "carrier-guardian";
  return medalProgress() >= 500 ? "sector-breaker" : "survivor";
}

publish("virizaSectorExpeditionV45", () => ({
  version: "v45-sector-expedition-loop",
  difficulty: currentMode().id,
  unlockedDifficulties: expedition().unlockedDifficulties,
  modules: [...chosen],
  event: chosenEvent()?.id ?? "",
  permanentMedals: progress.expeditionMedals ?? [],
}));
