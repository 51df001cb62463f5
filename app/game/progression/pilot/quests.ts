/** Quests, which the menu calls missions: progress in the current run, and a reward that is paid once. */

import { setStatus } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { payOnce } from "../../core/state/earnings";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { formatScore, QUESTS, type QuestRow } from "../../core/tables";
import { getRunSeconds } from "../run/run-time";
import { canShowNotices } from "./can-show-notices";

/** The run's counter for each quest, by the first part of the quest's id. */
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

/** Progress of a quest in this run; its target if it was completed before. */
export function getQuestValue(quest: QuestRow): number {
  if (progress.completedQuests.includes(quest.id)) return quest.target;
  return COUNTERS[quest.id.split("_")[0] ?? ""]?.() ?? 0;
}

/** Completed quests whose notice is still to be shown. */
let unannounced: QuestRow[] = [];
/**
 * More than this share one notice. A pilot's first sector completes a dozen, whose notices would last into the next
 * fight.
 */
const MAX_NOTICES = 2;

const noticeText = ({ name, reward }: { name: string; reward: number | string }) =>
  `${name} completed. Reward: ${reward} coins.`;

on("frame", () => {
  if (unannounced.length === 0 || !canShowNotices()) return;
  const reward = unannounced.reduce((sum, quest) => sum + quest.reward, 0);
  const summary = { name: `${unannounced.length} missions`, reward: formatScore(reward) };
  const notices = unannounced.length > MAX_NOTICES ? [summary] : unannounced;
  for (const notice of notices) ops.showMegaToast(noticeText(notice), "goal");
  unannounced = [];
});

// The checkpoint's sector report lists them instead.
on("sectorCleared", () => {
  if (run.rewardPause) unannounced = [];
});

/** Pays all quests that are newly completed. */
export function awardCompletedQuests(): void {
  for (const quest of QUESTS) {
    if (progress.completedQuests.includes(quest.id) || getQuestValue(quest) < quest.target) continue;
    progress.completedQuests.push(quest.id);
    payOnce(`quest:${quest.id}`, quest.reward, quest.name);
    setStatus(noticeText(quest));
    unannounced.push(quest);
  }
  ops.saveProgress();
}

exposeToConsole({ getQuestValue, awardCompletedQuests });
