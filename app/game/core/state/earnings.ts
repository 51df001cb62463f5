/** Coins that the pilot wins, and what they are spent on. */
import { ops } from "../operations";
import { roundUp } from "../values/rounding";
import { progress } from "./progress";
import type { Modifiers } from "./records";
import { run } from "./run";

declare module "./run" {
  interface RunState {
    /** What missions have paid in this sector, on top of `levelCoins`. */
    levelRewards: { name: string; coins: number }[];
  }
}

declare module "./progress" {
  interface ProgressRecord {
    /** The newest rewards that are due once only: their coins by key. */
    paidOnce?: Record<string, number>;
    /** The newest purchases: what each has cost, by key. */
    bought?: Record<string, number>;
  }
}

/**
 * Rewards, and purchases, that the record remembers: more than a pilot can take in two weeks, all quests and achievements
 * among them.
 */
const REMEMBERED = 150;

/** Coins won in a run belong to the pilot at once, and count for the run and the sector. */
export function earnCoins(amount: number): void {
  progress.coins += amount;
  run.runCoins += amount;
  run.levelCoins += amount;
  ops.requestProgressSave();
}

/** The whole coins that a sum becomes with the bonuses of run, ship and route. */
export const withCoinBonuses = (coins: number): number =>
  roundUp(
    coins *
      (ops.getRunModuleBonuses().coinMultiplier ?? 1) *
      (ops.getShipSkillBonuses().coinMultiplier ?? 1) *
      (run.activeRoute?.coinBonus ?? 1),
  );

/**
 * Multiplies the coins that a run's bonuses bring. The fight asks for them at every kill: a new record is made only when
 * the bonuses or the factor have changed.
 */
export function coinRaiser(): (bonuses: Readonly<Modifiers>, factor: number) => Readonly<Modifiers> {
  let last: { bonuses?: Readonly<Modifiers>; factor: number; raised: Readonly<Modifiers> } = { factor: 1, raised: {} };
  return (bonuses, factor) => {
    if (factor === 1) return bonuses;
    if (last.bonuses !== bonuses || last.factor !== factor) {
      const coinMultiplier = (bonuses.coinMultiplier ?? 1) * factor;
      last = { bonuses, factor, raised: { ...bonuses, coinMultiplier } };
    }
    return last.raised;
  };
}

type Ledger = Record<string, number>;

const noted = (ledger: Ledger = {}, key: string, coins: number): Ledger =>
  Object.fromEntries([...Object.entries(ledger).slice(1 - REMEMBERED), [key, coins]]);

/**
 * Pays a reward that is due once, on all of the pilot's devices together. Two that were apart may both have paid it:
 * where their records are joined, they know it by its key, and one payment goes back. With its name it stands in the
 * report of the sector in which it was won.
 */
export function payOnce(key: string, coins: number, name?: string): void {
  if (wasPaid(key)) return;
  progress.paidOnce = noted(progress.paidOnce, key, coins);
  progress.coins += coins;
  if (name) run.levelRewards.push({ name, coins });
}

export function wasPaid(key: string): boolean {
  return Object.hasOwn(progress.paidOnce ?? {}, key);
}

/**
 * Takes the price of what a pilot can own once; a level is such a thing too. Where two devices have both bought it, one
 * price comes back when their records are joined.
 */
export function spendOnce(key: string, coins: number): void {
  progress.bought = noted(progress.bought, key, coins);
  progress.coins -= coins;
}
