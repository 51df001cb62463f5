/** Quests: how far each is in this run, and its one reward. */

import { setStatus } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { payOnce } from "../../core/state/earnings";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { formatScore, QUESTS, type QuestRow } from "../../core/tables";
import { getRunSeconds } from "../run/run-time";
import { areNoticesInSight } from "./notices-in-sight";

/** The run's counter that a quest watches, by the beginning of its id. */
const COUNTERS: Readonly<Record<string, () => number>> = {
  coin: () => run.runCoins,
  score: () => run.score,
  survive: () => getRunSeconds(),
  dodge: () => run.obstaclesDodged,
  viriza: () => run.meteorsDodged,
  asteroid: () => run.meteorsDodged,
  clear: () => run.levelClears,
  enemy: () => run.enemiesDestroyed,
  boss: () => run.bossesDestroyed,
  autocast: () => run.shipAutoCasts,
  carrierrepair: () => Math.floor(run.carrierIntegrityRepaired),
  combo: () => run.bestCombo,
};

/** How far a quest is. */
export function getQuestValue(quest: QuestRow): number {
  if (progress.completedQuests.includes(quest.id)) return quest.target;
  return COUNTERS[quest.id.split("_")[0] ?? ""]?.() ?? 0;
}

/** What is paid at a run's end is read after it. */
let untold: QuestRow[] = [];
/** A first sector completes a dozen: told one by one they would run on through the next fight. */
const TOLD_ONE_BY_ONE = 2;

const tellOf = ({ name, reward }: { name: string; reward: number | string }) =>
  `${name} completed. Reward: ${reward} coins.`;

on("frame", () => {
  if (untold.length === 0 || !areNoticesInSight()) return;
  const reward = untold.reduce((sum, quest) => sum + quest.reward, 0);
  const sum = { name: `${untold.length} missions`, reward: formatScore(reward) };
  for (const told of untold.length > TOLD_ONE_BY_ONE ? [sum] : untold) ops.showMegaToast(tellOf(told), "goal");
  untold = [];
});

/** The report of a won sector has named them. */
on("sectorCleared", () => {
  if (run.rewardPause) untold = [];
});

/** Pays every quest that is newly reached, once. */
export function awardCompletedQuests(): void {
  for (const quest of QUESTS) {
    if (progress.completedQuests.includes(quest.id) || getQuestValue(quest) < quest.target) continue;
    progress.completedQuests.push(quest.id);
    payOnce(`quest:${quest.id}`, quest.reward, quest.name);
    setStatus(tellOf(quest));
    untold.push(quest);
  }
  ops.saveProgress();
}

exposeToConsole({ getQuestValue, awardCompletedQuests });
