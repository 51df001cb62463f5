/** Melee weapons were removed from the game. Pilots who owned some get their price back, once. */
import { uniqueTexts } from "../../core/browser/storage";
import { clampedInt, isPlainRecord } from "./plain-values";

const MELEE_PRICES: Readonly<Record<string, number>> = {
  guard_blade: 0,
  plasma_saber: 240,
  viriza_axe: 420,
  ion_halberd: 720,
  void_claw: 1100,
};
const MAX_COINS = 999_999_999;

function paidFor(price: number, level: number): number {
  let coins = price;
  for (let n = 1; n < level; n++) coins += Math.round(24 + price * 0.07 + 6.5 * n + 3.3 * n ** 1.38);
  return coins;
}

/** Returns a copy of the record without the melee fields, with the refund added if it wasn't paid before. */
export function retireMeleeProgress<T extends object>(record: T): T {
  const { melee, ownedMelee, meleeLevels, ...rest } = record as Record<string, unknown>;
  if (rest.retiredMeleeRefunded !== true) {
    const owned = new Set([...uniqueTexts(ownedMelee), melee]);
    const levels = isPlainRecord(meleeLevels) ? meleeLevels : {};
    let refund = 0;
    for (const [id, price] of Object.entries(MELEE_PRICES)) {
      if (owned.has(id)) refund += paidFor(price, clampedInt(levels[id], 1, 1, 45));
    }
    rest.coins = Math.min(MAX_COINS, clampedInt(rest.coins) + refund);
    rest.retiredMeleeRefunded = true;
  }
  return rest as T;
}
