/**
 * Rewards for pilots who come back: the login calendar, and the pool of weekly missions. Each week has three of them.
 */
import { formatScore } from "../../core/tables";

/** Coins for each day of the login calendar. */
export const LOGIN_REWARDS = [100, 150, 200, 250, 300, 400, 800] as const;

/** Extra coins for completing all three missions of a week. */
export const WEEK_BONUS = 500;

export interface WeeklyMissionRow {
  id: string;
  /** The lifetime counter that it is based on. */
  stat: string;
  /** By how much the counter must rise within the week. */
  target: number;
  text: string;
  coins: number;
}

const mission = (id: string, stat: string, target: number, text: string, coins: number): WeeklyMissionRow => ({
  id,
  stat,
  target,
  text: text.replace("#", formatScore(target)),
  coins,
});

export const WEEKLY_MISSIONS: readonly WeeklyMissionRow[] = [
  mission("meteors", "meteors", 600, "Destroy # meteors", 300),
  mission("raiders", "raiders", 60, "Shoot down # enemy ships", 300),
  mission("bosses", "bosses", 6, "Defeat # bosses", 450),
  mission("waves", "waves", 25, "Clear # waves", 350),
  mission("sectors", "sectors", 6, "Clear # sectors", 450),
  mission("salvos", "salvos", 30, "Launch # missile salvos", 300),
  mission("perks", "perks", 25, "Pick # perks", 300),
  mission("daily", "dailyPlayed", 3, "Play # daily challenges", 400),
  mission("runs", "runs", 8, "Launch # runs", 250),
  mission("dashes", "dashes", 120, "Dash # times", 250),
];
