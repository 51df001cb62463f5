/** Quests: how far each is in this run, and its one reward. */
import { define, ops } from "../core/operations";
import { progress } from "../core/progress";
import { run } from "../core/run";
import { QUESTS, type QuestRow } from "../core/tables";
import { tellPilot } from "./tell-pilot";

declare module "../core/operations" {
  interface Operations {
    /** How far a quest is. */
    getQuestValue(quest: QuestRow): number;
    /** Pays every quest that is newly reached, once. */
    awardCompletedQuests(): void;
  }
}

/** The run's counter that a quest watches, by the beginning of its id. */
const COUNTERS: Readonly<Record<string, () => number>> = {
  coin: () => run.runCoins,
  score: () => run.score,
  survive: () => ops.getRunSeconds(),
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

define("getQuestValue", (quest) => {
  if (progress.completedQuests.includes(quest.id)) return quest.target;
  return COUNTERS[quest.id.split("_")[0] ?? ""]?.() ?? 0;
});

define("awardCompletedQuests", () => {
  for (const quest of QUESTS) {
    if (progress.completedQuests.includes(quest.id) || ops.getQuestValue(quest) < quest.target) continue;
    progress.completedQuests.push(quest.id);
    progress.coins += quest.reward;
    tellPilot(`${quest.name} completed. Reward: ${quest.reward} coins.`);
  }
  ops.saveProgress();
});
