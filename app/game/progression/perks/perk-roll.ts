/** Draws the cards of an offer. */
import { randomByWeight } from "../../core/values/random";
import { levelOf, perkRun } from "./perk-levels";
import { PERKS, type PerkRow, RARITY } from "./perks.data";

/** So many different perks that can still grow, or fewer when there are no more. */
export function rollPerks(count = 3): PerkRow[] {
  let pool = PERKS.filter(({ id, max }) => levelOf(id) < max && !(id === "secondwind" && perkRun.secondWindUsed)).map(
    (perk) => ({ perk, weight: RARITY[perk.rarity].weight }),
  );
  if (perkRun.rareNext) {
    perkRun.rareNext = false;
    const better = pool.filter(({ perk }) => perk.rarity !== "common");
    if (better.length >= count) pool = better;
  }
  const drawn: PerkRow[] = [];
  while (drawn.length < count && pool.length > 0) {
    const pick = randomByWeight(pool);
    drawn.push(pick.perk);
    pool = pool.filter((other) => other !== pick);
  }
  return drawn;
}
