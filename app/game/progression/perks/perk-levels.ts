/** Which perks the pilot holds in this run. Whatever a perk changes reads its level here at the moment it acts. */
import { PERKS, type PerkId, type PerkRow } from "./perks.data";

export interface PerkRunRecord {
  /** Level by perk; one that is not held has no entry. */
  stacks: Partial<Record<PerkId, number>>;
  /** It has saved this run already. */
  secondWindUsed: boolean;
  /** The cards that the pilot may pick from. */
  offer: readonly PerkRow[] | null;
  /** The next offer is rare or better. It outlives the run in which it was won. */
  rareNext: boolean;
}

export const perkRun: PerkRunRecord = { stacks: {}, secondWindUsed: false, offer: null, rareNext: false };

const EACH = Object.fromEntries(PERKS.map(({ id, each }) => [id, each])) as Record<PerkId, number>;

export const levelOf = (id: PerkId): number => perkRun.stacks[id] ?? 0;

/** What all levels of a perk give together, in the unit of its row; 0 when it is not held. */
export const gainOf = (id: PerkId): number => levelOf(id) * EACH[id];

/** The same as a share: 12 % are 0.12. */
export const shareOf = (id: PerkId): number => gainOf(id) / 100;
