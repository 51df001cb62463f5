/** The engine looks in the shop. */

export interface CosmeticRow {
  id: string;
  name: string;
  description: string;
  /**
   * Both colours are numbers in the form 0xRRGGBB.
   */
  color: number;
  accent: number;
  trail: "single" | "twin" | "ring" | "crown";
  /** Coins. */
  cost: number;
}

/**
 * The first row costs 0, the only free one. The prices put "gold" at 80 exactly on the threshold
 * for "rare", while the three cheaper looks are "standard".
 */
export const COSMETICS: readonly CosmeticRow[] = [
  {
    id: "default",
    name: "Classic Glow",
    description: "Clean blue engine light and a simple halo.",
    color: 0x49f5ff,
    accent: 0x9be7ff,
    trail: "single",
    cost: 0,
  },
  {
    id: "ruby",
    name: "Ruby Trail",
    description: "Warm red engines with twin side flares.",
    color: 0xff4f6d,
    accent: 0xffb347,
    trail: "twin",
    cost: 25,
  },
  {
    id: "aqua",
    name: "Aqua Pulse",
    description: "Bright aqua shield ring with pulsing cockpit light.",
    color: 0x39d5ff,
    accent: 0xcffafe,
    trail: "ring",
    cost: 45,
  },
  {
    id: "gold",
    name: "Gold Crown",
    description: "Gold armor plates and a crown-like booster array.",
    color: 0xffd34f,
    accent: 0xffffff,
    trail: "crown",
    cost: 80,
  },
];

type ItemRarity = "standard" | "rare" | "epic" | "legendary";

/** The rarity of a shop item depends on its price. */
export function getItemRarity(cost: number): ItemRarity {
  // The thresholds are inclusive and tested from the highest down, so the first match wins. If the
  // order were reversed, a price of 500 would already stop at a lower rarity.
  if (cost >= 500) return "legendary";
  if (cost >= 250) return "epic";
  // Covers what is left below 250: 249 and 80 are "rare", 79 and 0 are "standard".
  return cost >= 80 ? "rare" : "standard";
}
