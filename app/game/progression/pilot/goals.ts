/** The challenges of the day and of the week: small goals for a single run, each paid once per day or week. */

import { define, ops } from "../../core/operations";
import { payOnce } from "../../core/state/earnings";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import type { ChallengeRow } from "../../core/tables";
import { dayId, getDailyChallenge, getWeeklyChallenge, getWeeklyChallengeKey } from "../../core/values/calendar";
import { playLevelCompleteSound } from "../../engine/audio/interface-sounds";
import { getRunSeconds } from "../run/run-time";

declare module "../../core/operations" {
  interface Operations {
    /** Pays the challenges of the day and of the week if this run has reached them. */
    checkDailyChallenge(): void;
  }
}

/** Progress of the current run, by challenge. */
const COUNTERS: Readonly<Record<string, () => number>> = {
  starter_heat: () => run.levelIndex + 1,
  boss_hunter: () => run.bossesDestroyed,
  salvage_day: () => run.runCoins,
  combo_line: () => run.bestCombo,
  survivor_shift: () => getRunSeconds(),
  weekly_bossline: () => run.bossesDestroyed,
  weekly_carrier: () => Math.floor(run.carrierIntegrityRepaired),
  weekly_combo: () => run.bestCombo,
  weekly_depth: () => run.levelClears,
};

interface Goal {
  goal: ChallengeRow;
  /** Stored in `paid` once it is paid. */
  key: string;
  /** The paid goals in the pilot's record. */
  paid: string[];
}

function daily(now: Date): Goal {
  const goal = getDailyChallenge(now);
  return { goal, key: `${dayId(now.getTime())}:${goal.id}`, paid: progress.completedDailyChallenges };
}

function weekly(now: Date): Goal {
  const goal = getWeeklyChallenge(now);
  return { goal, key: `${getWeeklyChallengeKey(now)}:${goal.id}`, paid: progress.completedWeeklyChallenges };
}

/** The run's progress towards a goal. */
const goalProgress = ({ id, target }: ChallengeRow) => Math.min(target, COUNTERS[id]?.() ?? 0);

/** The goals of today and of this week, for the menu. */
export function currentGoals() {
  const now = new Date();
  return [daily(now), weekly(now)].map(({ goal, key, paid }) => ({
    ...goal,
    isPaid: paid.includes(key),
    value: goalProgress(goal),
  }));
}

/** Pays a goal if it is reached and not paid yet; true if it was paid now. */
function pay({ goal, key, paid }: Goal, kind: string, ms: number): boolean {
  if (goalProgress(goal) < goal.target || paid.includes(key)) return false;
  paid.push(key);
  payOnce(key, goal.reward, goal.name);
  ops.showMegaToast(`${kind} challenge complete: ${goal.name}. Reward: ${goal.reward} coins.`, "goal", { ms });
  return true;
}

define("checkDailyChallenge", () => {
  const now = new Date();
  const isDayDone = pay(daily(now), "Daily", 2200);
  const week = weekly(now);
  const isWeekDone = pay(week, "Weekly", 2600);
  if (isWeekDone) progress.pilotXp += week.goal.reward;
  if (!isDayDone && !isWeekDone) return;
  ops.saveProgress();
  playLevelCompleteSound();
  ops.renderMenus();
});
