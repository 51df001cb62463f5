/** The mission directive: a side objective of each sector, set when the sector starts and paid when it is cleared. */

import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import { earnCoins } from "../../core/state/earnings";
import type { MissionObjective } from "../../core/state/records";
import { carrierIntegrityRatio, run } from "../../core/state/run";
import { type DirectiveRow, MISSION_OBJECTIVE_TYPES } from "../../core/tables";

declare module "../../core/operations" {
  interface Operations {
    /** Creates the directive of a sector, by default the current one; null if it has none. */
    createMissionObjective(index?: number): MissionObjective | null;
  }
}

/** How a directive's target and progress are calculated. */
interface Measure {
  /** By sector, counted from 0. */
  target(index: number): number;
  value(objective: MissionObjective): number;
  unit: string;
}

const since = (now: number, then: number) => Math.max(0, now - then);

const MEASURES: Readonly<Record<string, Measure>> = {
  protectCarrier: {
    target: (index) => Math.max(58, 72 - 2 * Math.floor(index / 5)),
    value: () => Math.round(100 * carrierIntegrityRatio()),
    unit: "% integrity",
  },
  breakRaiders: {
    target: (index) => 3 + Math.floor(index / 3),
    value: (objective) => since(run.enemiesDestroyed, objective.startEnemies),
    unit: " raiders",
  },
  salvageRun: {
    target: (index) => Math.max(8, Math.ceil((35 + 4 * index) * 0.42)),
    value: (objective) => since(run.runCoins, objective.startCoins),
    unit: " coins",
  },
  virizaScreen: {
    target: (index) => 18 + 3 * index,
    value: (objective) => since(run.meteorsDodged, objective.startVirizas),
    unit: " meteors",
  },
  comboSignal: {
    target: (index) => 8 + Math.floor(index / 2),
    value: () => run.bestCombo,
    unit: " combo",
  },
};

define("createMissionObjective", (index = run.levelIndex) => {
  const template = MISSION_OBJECTIVE_TYPES[index % MISSION_OBJECTIVE_TYPES.length] as DirectiveRow;
  const target = MEASURES[template.id]?.target(index) ?? 1;
  return {
    ...template,
    // The template says 70%, whatever the sector's own target is.
    description: template.description.replace("70%", `${target}%`),
    target,
    startCoins: run.runCoins,
    startEnemies: run.enemiesDestroyed,
    startVirizas: run.meteorsDodged,
    completed: false,
  };
});

function getMissionObjectiveValue(objective: MissionObjective | null = run.missionObjective): number {
  return objective ? (MEASURES[objective.id]?.value(objective) ?? 0) : 0;
}

/** Progress as a short text, such as "2/3 raiders". */
export function getMissionObjectiveProgressText(objective: MissionObjective | null = run.missionObjective): string {
  if (!objective) return "No active directive";
  const value = Math.min(objective.target, getMissionObjectiveValue(objective));
  const percent = objective.id === "protectCarrier" ? "%" : "";
  return `${value}${percent}/${objective.target}${MEASURES[objective.id]?.unit ?? ""}`;
}

/** Whether the target is reached right now. A later loss, such as damage to the carrier, can undo it. */
function isMissionObjectiveComplete(objective: MissionObjective | null = run.missionObjective): boolean {
  return Boolean(objective && getMissionObjectiveValue(objective) >= objective.target);
}

/** Pays the current directive once if it is complete; true if it was paid now. */
export function awardMissionObjectiveIfComplete(): boolean {
  const objective = run.missionObjective;
  if (!objective || run.missionObjectiveRewarded || !isMissionObjectiveComplete(objective)) return false;
  const reward = objective.reward + 8 * run.levelIndex;
  earnCoins(reward);
  objective.completed = true;
  run.missionObjectiveRewarded = true;
  ops.saveProgress();
  const text = `Directive complete: ${objective.name}. Bonus: ${reward} coins.`;
  speak(text, 2_600);
  ops.showMegaToast(text, "goal");
  return true;
}

exposeToConsole({
  getMissionObjectiveValue,
  getMissionObjectiveProgressText,
  isMissionObjectiveComplete,
  awardMissionObjectiveIfComplete,
});
