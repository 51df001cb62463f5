/** The side goal of each sector: made at its start, measured live, paid once when the sector is done. */

import { speak } from "../../core/browser/spoken";
import { define, ops } from "../../core/operations";
import { earnCoins } from "../../core/state/earnings";
import type { MissionObjective } from "../../core/state/records";
import { carrierShare, run } from "../../core/state/run";
import { type DirectiveRow, MISSION_OBJECTIVE_TYPES } from "../../core/tables";

declare module "../../core/operations" {
  interface Operations {
    /** The directive of a sector, by default the present one; null when it has none. */
    createMissionObjective(index?: number): MissionObjective | null;
    /** How much of a directive is done. */
    getMissionObjectiveValue(objective?: MissionObjective | null): number;
    /** The same as a short text. */
    getMissionObjectiveProgressText(objective?: MissionObjective | null): string;
    /** Whether its goal is met right now. */
    isMissionObjectiveComplete(objective?: MissionObjective | null): boolean;
    /** Pays the present directive once; true when it paid now. */
    awardMissionObjectiveIfComplete(): boolean;
  }
}

/** How each directive is set, measured and written. */
interface Measure {
  target(index: number): number;
  value(objective: MissionObjective): number;
  unit: string;
}

const since = (now: number, then: number) => Math.max(0, now - then);

const MEASURES: Readonly<Record<string, Measure>> = {
  protectCarrier: {
    target: (index) => Math.max(58, 72 - 2 * Math.floor(index / 5)),
    value: () => Math.round(100 * carrierShare()),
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
    // The words name what this sector asks for.
    description: template.description.replace("70%", `${target}%`),
    target,
    startCoins: run.runCoins,
    startEnemies: run.enemiesDestroyed,
    startVirizas: run.meteorsDodged,
    completed: false,
  };
});

define("getMissionObjectiveValue", (objective = run.missionObjective) =>
  objective ? (MEASURES[objective.id]?.value(objective) ?? 0) : 0,
);

define("getMissionObjectiveProgressText", (objective = run.missionObjective) => {
  if (!objective) return "No active directive";
  const value = Math.min(objective.target, ops.getMissionObjectiveValue(objective));
  const percent = objective.id === "protectCarrier" ? "%" : "";
  return `${value}${percent}/${objective.target}${MEASURES[objective.id]?.unit ?? ""}`;
});

define("isMissionObjectiveComplete", (objective = run.missionObjective) =>
  Boolean(objective && ops.getMissionObjectiveValue(objective) >= objective.target),
);

define("awardMissionObjectiveIfComplete", () => {
  const objective = run.missionObjective;
  if (!objective || run.missionObjectiveRewarded || !ops.isMissionObjectiveComplete(objective)) return false;
  const reward = objective.reward + 8 * run.levelIndex;
  earnCoins(reward);
  objective.completed = true;
  run.missionObjectiveRewarded = true;
  ops.saveProgress();
  const news = `Directive complete: ${objective.name}. Bonus: ${reward} coins.`;
  speak(news, 2_600);
  ops.showMegaToast(news, "goal");
  return true;
});
