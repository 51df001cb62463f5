/**
 * The pilot's perks in this run. Code that a perk affects reads its level here each time it runs, so there is nothing
 * to reset or to update.
 */
import { PERKS, type PerkId, type PerkRow } from "./perks.data";

export interface PerkRunRecord {
  /** Level by perk. Perks that the pilot doesn't have are missing. */
  stacks: Partial<Record<PerkId, number>>;
  /** Second Wind works only once per run. */
  secondWindUsed: boolean;
  /** The cards on offer; null if none are. */
  offer: readonly PerkRow[] | null;
  /** The next offer contains no common perks. Not reset with the run in which the pilot earned it. */
  rareNext: boolean;
}

export const perkRun: PerkRunRecord = { stacks: {}, secondWindUsed: false, offer: null, rareNext: false };

const EACH = Object.fromEntries(PERKS.map(({ id, each }) => [id, each])) as Record<PerkId, number>;

export const perkLevel = (id: PerkId): number => perkRun.stacks[id] ?? 0;

/** The total bonus of a perk at its level, in the unit of its row; 0 if the pilot doesn't have it. */
export const perkBonus = (id: PerkId): number => perkLevel(id) * EACH[id];

/** The same for a perk in percent, as a fraction: 12 % gives 0.12. */
export const perkFraction = (id: PerkId): number => perkBonus(id) / 100;
