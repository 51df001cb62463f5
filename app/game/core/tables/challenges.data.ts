/** The daily and weekly challenges. */

export interface ChallengeRow {
  /**
   * Must be unique in its list. Nothing else in the row says what is counted towards `target`, so
   * the row can't be interpreted without its id.
   */
  id: string;
  name: string;
  /**
   * Plain text that repeats the target, so both must be changed together: "Collect 80 coins" goes
   * with a target of 80.
   */
  description: string;
  /** To be reached within one run. */
  target: number;
  /** Coins. A weekly challenge also pays this much experience. */
  reward: number;
}

/**
 * In the first row the target 2 is the sector to reach. The heat limit of 80 appears only in its
 * description, not as a value.
 */
export const DAILY_CHALLENGES: readonly ChallengeRow[] = [
  {
    id: "starter_heat",
    name: "Cool Trigger",
    description: "Keep weapon heat under 80 and reach sector 2.",
    target: 2,
    reward: 120,
  },
  { id: "boss_hunter", name: "Boss Hunter", description: "Destroy 2 boss ships in one run.", target: 2, reward: 180 },
  { id: "salvage_day", name: "Salvage Day", description: "Collect 80 coins in one run.", target: 80, reward: 150 },
  { id: "combo_line", name: "Combo Line", description: "Reach a 15 kill combo.", target: 15, reward: 170 },
  { id: "survivor_shift", name: "Survivor Shift", description: "Survive 180 seconds.", target: 180, reward: 200 },
];

/**
 * With the double payment, a reward of 900 means 900 coins and 900 experience.
 */
export const WEEKLY_CHALLENGES: readonly ChallengeRow[] = [
  {
    id: "weekly_bossline",
    name: "Weekly Bossline",
    description: "Defeat 8 bosses in one run.",
    target: 8,
    reward: 900,
  },
  {
    id: "weekly_carrier",
    name: "Carrier Guardian Week",
    description: "Repair 500 carrier integrity in one run.",
    target: 500,
    reward: 850,
  },
  { id: "weekly_combo", name: "Combo Navigation", description: "Reach a 45 combo.", target: 45, reward: 920 },
  { id: "weekly_depth", name: "Deep Route", description: "Clear 15 sectors in one run.", target: 15, reward: 1000 },
];
