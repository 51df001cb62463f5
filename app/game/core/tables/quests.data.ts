/** The quests. Each pays once per pilot. The first part of an id determines which counter of the run it checks. */
import { formatScore } from "./format";

/**
 * Each row mixes data with a function, so JSON.stringify on a row would drop `progressText`; the
 * id is the part that survives as plain text.
 */
export interface QuestRow {
  /**
   * The number after the underscore is a label and need not equal `target`: "score_25" asks for
   * 500 and "score_1200" for 25,000. Changing a target therefore doesn't call for a new id.
   */
  id: string;
  name: string;
  description: string;
  /** Value of the counter that completes the quest. */
  target: number;
  /** Coins. */
  reward: number;
  /** Text for the current value of the counter. */
  progressText(value: number): string;
}

/**
 * Builds one row, so that the progress text is made from the same `target` that the row stores and
 * the two can't drift apart. `unit` lives on only inside that function; it isn't a field of the
 * row.
 */
function quest(id: string, name: string, description: string, target: number, reward: number, unit: string): QuestRow {
  // Chosen once per quest, from the id. The underscore is part of the test, so a prefix such as
  // "scores_" would not match. Other quests show the plain number, which means that a fraction
  // stays visible: String(12.5) gives "12.5".
  const show = id.startsWith("score_") ? formatScore : String;
  return {
    id,
    name,
    description,
    target,
    reward,
    // The value isn't capped at the target, so a counter of 60 against a target of 50 still shows
    // 60. Only score quests format the value, but the target always goes through `formatScore`.
    // `unit` doesn't adapt to the number, which is why "clear_1" passes "level" and "clear_3"
    // passes "levels".
    progressText: (value) => `${show(value)}/${formatScore(target)} ${unit}`,
  };
}

/**
 * Quests of one kind aren't all adjacent: "score_300" comes after "clear_31". Within a kind,
 * though, the targets rise from top to bottom. The descriptions repeat the targets by hand, so
 * both have to be edited together.
 */
export const QUESTS: readonly QuestRow[] = [
  quest("coin_10", "Coin Trail", "Collect 10 coins.", 10, 15, "coins"),
  quest("coin_25", "Treasure Sweep", "Collect 25 coins in one run.", 25, 35, "coins"),
  quest("coin_50", "Golden Route", "Collect 50 coins in one run.", 50, 70, "coins"),
  quest("score_25", "Sector Runner", "Reach 500 score in a run.", 500, 25, "score"),
  quest("score_75", "Storm Dancer", "Reach 1,500 score in a run.", 1500, 55, "score"),
  quest("score_150", "Sector Champion", "Reach 3,000 score in a run.", 3000, 110, "score"),
  quest("survive_45", "Lasting Light", "Survive for 45 seconds.", 45, 35, "seconds"),
  quest("survive_90", "Iron Focus", "Survive for 90 seconds.", 90, 80, "seconds"),
  quest("dodge_50", "Clean Footwork", "Dodge 50 obstacles in one run.", 50, 45, "dodges"),
  quest("dodge_125", "Untouchable", "Dodge 125 obstacles in one run.", 125, 120, "dodges"),
  quest("viriza_30", "Viriza Reader", "Survive 30 meteors.", 30, 50, "meteors"),
  quest("asteroid_20", "Asteroid Slip", "Slip past 20 falling asteroids.", 20, 50, "asteroids"),
  quest("clear_1", "Gate Stabilized", "Complete 1 level.", 1, 30, "level"),
  quest("clear_3", "Three Sectors Cleared", "Complete 3 levels in one run.", 3, 90, "levels"),
  quest("clear_6", "Eclipse Breaker", "Complete all 6 levels in one run.", 6, 200, "levels"),
  quest("clear_10", "Deep Sector Pilot", "Complete 10 sectors in one run.", 10, 320, "sectors"),
  quest("clear_20", "Long Haul Defender", "Complete 20 sectors in one run.", 20, 760, "sectors"),
  quest("clear_31", "Galaxy Route Complete", "Complete every sector in one run.", 31, 1600, "sectors"),
  quest("score_300", "Nova Scoreline", "Reach 6,000 score in a run.", 6000, 180, "score"),
  quest("score_600", "Ace of the Deck", "Reach 12,000 score in a run.", 12000, 420, "score"),
  quest("score_1200", "Sector Legend", "Reach 25,000 score in a run.", 25000, 950, "score"),
  quest("coin_100", "Credit Sweep", "Collect 100 coins in one run.", 100, 150, "coins"),
  quest("coin_250", "Vault Runner", "Collect 250 coins in one run.", 250, 420, "coins"),
  quest("survive_180", "Three Minute Burn", "Survive for 180 seconds.", 180, 220, "seconds"),
  quest("survive_300", "Engine Patience", "Survive for 300 seconds.", 300, 520, "seconds"),
  quest("dodge_300", "Viriza Ballet", "Dodge or destroy 300 meteors in one run.", 300, 520, "dodges"),
  quest("viriza_150", "Asteroid Breaker", "Survive 150 meteors.", 150, 360, "meteors"),
  quest("enemy_5", "First Raiders Down", "Destroy 5 enemy ships.", 5, 95, "enemy ships"),
  quest("enemy_25", "Raider Hunter", "Destroy 25 enemy ships.", 25, 360, "enemy ships"),
  quest("enemy_75", "Fleet Breaker", "Destroy 75 enemy ships.", 75, 850, "enemy ships"),
  quest("boss_3", "Boss Interceptor", "Destroy 3 sector bosses.", 3, 240, "bosses"),
  quest("boss_10", "Command Ship Crusher", "Destroy 10 sector bosses.", 10, 900, "bosses"),
  quest("autocast_5", "Systems Awake", "Trigger 5 ship auto-cast abilities in one run.", 5, 190, "auto-casts"),
  quest("autocast_18", "Living Starship", "Trigger 18 ship auto-cast abilities in one run.", 18, 620, "auto-casts"),
  quest(
    "carrierrepair_120",
    "Patch the Carrier",
    "Restore 120 carrier integrity in one run.",
    120,
    260,
    "carrier repairs",
  ),
  quest(
    "carrierrepair_360",
    "Route Engineer",
    "Restore 360 carrier integrity in one run.",
    360,
    780,
    "carrier repairs",
  ),
  quest("combo_20", "Passive Chain", "Reach a 20 kill combo to push ship passives harder.", 20, 340, "combo"),
  quest("combo_40", "Overdrive Rhythm", "Reach a 40 kill combo in one run.", 40, 900, "combo"),
];
