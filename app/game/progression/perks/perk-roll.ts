/** Picks random perks for an offer. */
import { randomByWeight } from "../../core/values/random";
import { perkLevel, perkRun } from "./perk-levels";
import { PERKS, type PerkRow, RARITY } from "./perks.data";

/** Picks this many different perks that are below their maximum level, or fewer if there aren't enough. */
export function rollPerks(count = 3): PerkRow[] {
  const isAvailable = ({ id, max }: PerkRow) => perkLevel(id) < max && !(id === "secondwind" && perkRun.secondWindUsed);
  let pool = PERKS.filter(isAvailable).map((perk) => ({ perk, weight: RARITY[perk.rarity].weight }));
  if (perkRun.rareNext) {
    perkRun.rareNext = false;
    const rarer = pool.filter(({ perk }) => perk.rarity !== "common");
    if (rarer.length >= count) pool = rarer;
  }
  const picked: PerkRow[] = [];
  while (picked.length < count && pool.length > 0) {
    const pick = randomByWeight(pool);
    picked.push(pick.perk);
    pool = pool.filter((other) => other !== pick);
  }
  return picked;
}
