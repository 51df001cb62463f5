/** The table of perks. Their effects are in the other files of this folder. */
import type { LineIcon } from "./line-icons";

/**
 * RARITY is keyed by this type, so a new rarity needs a weight and colour there. After `rareNext`,
 * rollPerks treats everything except "common" as rarer.
 */
type Rarity = "common" | "rare" | "epic";

/** The weight of each perk of a rarity in the random pick, and its colour. */
export const RARITY: Readonly<Record<Rarity, { weight: number; color: string }>> = {
  common: { weight: 60, color: "#8fdcff" },
  rare: { weight: 30, color: "#c89bff" },
  epic: { weight: 10, color: "#ffc23a" },
};

interface Row {
  /**
   * Key of the perk's level in `perkRun.stacks`, and the name by which the effects look it up.
   */
  id: string;
  name: string;
  icon: LineIcon;
  rarity: Rarity;
  /** The highest level. */
  max: number;
  /** The bonus per level: in percent, or in the unit that the text names. */
  each: number;
  /** The description at a level. `total` is the bonus of all levels together. */
  text(level: number, total: number): string;
}

/**
 * Adds the plural s above one: 2 and "target" give "2 more targets".
 */
const more = (count: number, thing: string) => `${count} more ${thing}${count > 1 ? "s" : ""}`;

/** Twin Barrel fires its extra missile once in this many volleys. */
export const volleysPerExtraMissile = (level: number) => 6 - level;

/**
 * `as const` keeps each id as a literal, from which PerkId is derived, while `satisfies` still
 * checks every row against Row.
 */
export const PERKS = [
  {
    id: "overcharge",
    name: "Overcharge",
    icon: "bolt",
    rarity: "common",
    max: 5,
    each: 12,
    // The 12 is written out here and must change together with `each`. The total comes rounded
    // from the card: level 2 gives 24.
    text: (_, total) => `+12% weapon damage (total +${total}%).`,
  },
  {
    id: "loader",
    name: "Rapid Loader",
    icon: "rate",
    rarity: "common",
    max: 3,
    each: 6,
    text: (_, total) => `+6% fire rate (total +${total}%, the weapon cap still applies).`,
  },
  {
    id: "nanites",
    name: "Carrier Nanites",
    icon: "wrench",
    rarity: "common",
    max: 3,
    each: 5,
    text: (_, total) => `The carrier slowly repairs itself, +${total}% integrity after each wave.`,
  },
  {
    id: "plating",
    name: "Deflector Plating",
    icon: "shield",
    rarity: "common",
    max: 3,
    each: 8,
    text: (_, total) => `Your ship takes ${total}% less damage.`,
  },
  {
    id: "bounty",
    name: "Bounty Hunter",
    icon: "coin",
    rarity: "common",
    max: 3,
    each: 15,
    text: (_, total) => `+15% coins (total +${total}%).`,
  },
  {
    id: "magnet",
    name: "Tractor Field",
    icon: "magnet",
    rarity: "common",
    max: 2,
    each: 2.2,
    // The bonus is a distance, not a percentage. Two levels add 4.4, which the card's rounding
    // would turn into 4, so the text names no figure.
    text: (level) => `Pulls coins and pickups from ${level > 1 ? "much " : ""}further away.`,
  },
  {
    id: "frost",
    name: "Cryo Rounds",
    icon: "frost",
    rarity: "common",
    max: 2,
    each: 12,
    // At level 2 a hit leaves 76% of the speed. The limit of half speed is MIN_SPEED in
    // perk-shots.ts.
    text: (_, total) => `Hits slow meteors by ${total}% (stacks up to half speed).`,
  },
  {
    id: "twin",
    name: "Twin Barrel",
    icon: "twin",
    rarity: "rare",
    max: 3,
    each: 1,
    // Level 1 means every 5th volley, level 3 every 3rd. The maximum must stay below 6, where the
    // interval would reach zero and no extra missile would come.
    text: (level) => `An extra missile every ${volleysPerExtraMissile(level)} volleys.`,
  },
  {
    id: "ricochet",
    name: "Ricochet Rounds",
    icon: "bounce",
    rarity: "rare",
    max: 2,
    each: 1,
    // Each bounce halves the damage of the shot before it: 100 becomes 50, then 25 at level 2.
    text: (level) => `Missiles bounce to ${more(level, "meteor")} at half damage.`,
  },
  {
    id: "pierce",
    name: "Piercing Tips",
    icon: "pierce",
    rarity: "rare",
    max: 2,
    each: 1,
    text: (level) => `Missiles go through ${more(level, "target")}.`,
  },
  {
    id: "crit",
    name: "Critical Core",
    icon: "crit",
    rarity: "rare",
    max: 4,
    each: 6,
    text: (_, total) => `+${total}% chance to land a critical hit.`,
  },
  {
    id: "shockwave",
    name: "Chain Reaction",
    icon: "wave",
    rarity: "rare",
    max: 3,
    each: 12,
    text: (level) => `Virizas you destroy explode and hurt meteors close by (level ${level}).`,
  },
  {
    id: "wingman",
    name: "Wingman Drone",
    icon: "drone",
    rarity: "epic",
    max: 2,
    each: 1,
    text: (level) => `${level > 1 ? "Two drones fly" : "A drone flies"} with you and shoot meteors.`,
  },
  {
    id: "secondwind",
    name: "Second Wind",
    icon: "heart",
    rarity: "epic",
    max: 1,
    each: 1,
    // The 40% repeats HEALTH_FRACTION in second-wind.ts, so both must change together.
    text: () => "Once this run: if your ship or the carrier would be destroyed, it comes back at 40%.",
  },
] as const satisfies readonly Row[];

export type PerkId = (typeof PERKS)[number]["id"];
/**
 * Narrows only the id. The other fields keep their general types, so code can handle all rows
 * alike.
 */
export type PerkRow = Row & { id: PerkId };
