/** Paying coins to the pilot, and taking them. */
import { ops } from "../operations";
import { roundUp } from "../values/math";
import { progress } from "./progress";
import type { Modifiers } from "./records";
import { run } from "./run";

declare module "./run" {
  interface RunState {
    /** Rewards in this sector that `levelCoins` doesn't include, for the sector report. */
    levelRewards: { name: string; coins: number }[];
  }
}

declare module "./progress" {
  interface ProgressRecord {
    /** Coins of the latest one-time rewards, by key. */
    paidOnce?: Record<string, number>;
    /** Prices of the latest purchases, by key. */
    bought?: Record<string, number>;
  }
}

/**
 * Length of each of the two lists. It is more than a pilot can collect in two weeks, including all quests and
 * achievements.
 */
const MAX_ENTRIES = 150;

/** Pays coins that were won in a run. The pilot can spend them at once. */
export function earnCoins(amount: number): void {
  progress.coins += amount;
  run.runCoins += amount;
  run.levelCoins += amount;
  ops.requestProgressSave();
}

/** A number of coins with the bonuses of the run, the ship and the route, rounded up. */
export const withCoinBonuses = (coins: number): number =>
  roundUp(
    coins *
      (ops.getRunModuleBonuses().coinMultiplier ?? 1) *
      (ops.getShipSkillBonuses().coinMultiplier ?? 1) *
      (run.activeRoute?.coinBonus ?? 1),
  );

/** Raises the `coinMultiplier` of these bonuses by a factor, and returns them. */
export function raiseCoins(bonuses: Modifiers, factor: number): Modifiers {
  bonuses.coinMultiplier = (bonuses.coinMultiplier ?? 1) * factor;
  return bonuses;
}

type Ledger = Record<string, number>;

/** Adds an entry and drops the oldest one if there are too many. */
const withEntry = (ledger: Ledger = {}, key: string, coins: number): Ledger =>
  Object.fromEntries([...Object.entries(ledger).slice(1 - MAX_ENTRIES), [key, coins]]);

/**
 * Pays a reward that each pilot gets only once. If two devices were offline and both paid it, the merge of their
 * records finds the same key in both and takes one payment back. A reward with a name is listed in the sector report.
 */
export function payOnce(key: string, coins: number, name?: string): void {
  if (wasPaid(key)) return;
  progress.paidOnce = withEntry(progress.paidOnce, key, coins);
  progress.coins += coins;
  if (name) run.levelRewards.push({ name, coins });
}

export function wasPaid(key: string): boolean {
  return Object.hasOwn(progress.paidOnce ?? {}, key);
}

/**
 * Takes the price of something that a pilot can buy only once, such as a gun or one of its levels. If two devices both
 * bought it, the merge of their records refunds one price.
 */
export function spendOnce(key: string, coins: number): void {
  progress.bought = withEntry(progress.bought, key, coins);
  progress.coins -= coins;
}
