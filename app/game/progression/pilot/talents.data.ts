/** The table of talents. Their effects are in pilot-talents.ts. */

interface Row {
  /**
   * Ranks are stored in `progress.talents` under this id. If an id is renamed, the old entry is no
   * longer read: the talent falls back to rank 0 and its points are free again.
   */
  id: string;
  name: string;
  /** The highest rank. */
  max: number;
  /** The bonus per rank: in percent, or in the unit that the text names. */
  each: number;
  /** The description at a rank. `total` is the bonus of all ranks together. */
  text(total: number, rank: number): string;
}

/**
 * A group of talents. `canAdd` works on the flat `TALENTS` list, so a branch sets no condition for
 * buying.
 */
interface Branch {
  id: string;
  name: string;
  color: string;
  talents: readonly Row[];
}

/** The discount on carrier defences per rank of Quartermaster, in percent. Its coin bonus is in its row. */
export const QUARTER_DISCOUNT = 5;

/**
 * `as const` keeps each id as a literal, from which `TalentId` is built, while `satisfies` still
 * checks the rows. Annotating it as `readonly Branch[]` instead would widen the ids to `string`.
 * Lowering a `max` is possible at any time: `talentRank` caps stored ranks, which frees the points
 * above it.
 */
export const BRANCHES = [
  {
    id: "attack",
    name: "Attack",
    color: "#ff7a5a",
    talents: [
      { id: "gunnery", name: "Gunnery", max: 5, each: 3, text: (total) => `+${total}% weapon damage` },
      {
        id: "trigger",
        name: "Trigger Discipline",
        max: 3,
        each: 2,
        text: (total) => `+${total}% fire rate (weapon cap still applies)`,
      },
      { id: "precision", name: "Precision", max: 3, each: 2, text: (total) => `+${total}% critical chance` },
      { id: "slayer", name: "Giant Slayer", max: 3, each: 10, text: (total) => `+${total}% damage on bosses` },
      {
        id: "salvoPlus",
        name: "Salvo Expert",
        max: 2,
        each: 1,
        // With 1 per rank, the total equals the rank: "+1 missile", then "+2 missiles".
        text: (total) => `+${total} missile${total > 1 ? "s" : ""} per salvo`,
      },
    ],
  },
  {
    id: "defense",
    name: "Defense",
    color: "#5ad1ff",
    talents: [
      { id: "hull", name: "Hull Plating", max: 5, each: 5, text: (total) => `+${total}% max hull` },
      { id: "reactive", name: "Reactive Armor", max: 3, each: 3, text: (total) => `-${total}% damage taken` },
      {
        id: "regen",
        name: "Nano Repair",
        max: 3,
        each: 0.5,
        // Half steps need a fixed decimal, so that rank 2 reads 1.0 between 0.5 and 1.5.
        text: (total) => `Regain ${total.toFixed(1)} hull per second`,
      },
      {
        id: "plating",
        name: "Second Skin",
        max: 2,
        each: 10,
        text: (total) => `+${total} armor at the start of each sector`,
      },
      {
        id: "reload",
        name: "Fast Reload",
        max: 3,
        each: 8,
        text: (total) => `Missile salvo recharges ${total}% faster`,
      },
    ],
  },
  {
    id: "carrier",
    name: "Carrier",
    color: "#ffc23a",
    talents: [
      { id: "deck", name: "Reinforced Deck", max: 5, each: 4, text: (total) => `Carrier takes ${total}% less damage` },
      { id: "crew", name: "Turret Crew", max: 3, each: 8, text: (total) => `Deck turrets fire ${total}% faster` },
      {
        id: "capacitor",
        name: "Shield Capacitor",
        max: 3,
        each: 1,
        text: (total) => `Emergency dome lasts ${total} s longer`,
      },
      {
        id: "repairs",
        name: "Field Repairs",
        max: 3,
        each: 3,
        text: (total) => `+${total}% carrier integrity after each wave`,
      },
      {
        id: "quarter",
        name: "Quartermaster",
        max: 3,
        each: 4,
        // The two bonuses grow in different steps, so the discount is worked out from the rank,
        // not from the total: rank 3 gives 12% coins and 15% off.
        text: (total, rank) => `+${total}% coins, carrier panel ${QUARTER_DISCOUNT * rank}% cheaper`,
      },
    ],
  },
] as const satisfies readonly Branch[];

export type TalentId = (typeof BRANCHES)[number]["talents"][number]["id"];
export type TalentRow = Row & { id: TalentId };

/**
 * All rows in one list, branch by branch. An id must be unique across branches: `ROWS` would keep
 * only the later row, while `spentPoints` would count its rank twice.
 */
export const TALENTS: readonly TalentRow[] = BRANCHES.flatMap((branch): readonly TalentRow[] => branch.talents);
