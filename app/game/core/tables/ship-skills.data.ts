/** The skills that can be bought for each ship. */

export interface ShipSkillNode {
  id: string;
  name: string;
  /**
   * Written by hand next to the numbers: "+8% damage" belongs to a `damageMultiplier` of 1.08, so
   * a change to one needs the other.
   */
  description: string;
  /** Coins. */
  cost: number;
  damageMultiplier?: number;
  hullMultiplier?: number;
  armorMultiplier?: number;
  coinMultiplier?: number;
  /** Factor on the time between auto-casts. */
  autoCooldown?: number;
  /** Factor on all carrier repairs. */
  carrierRepair?: number;
  /**
   * A count to add, unlike the factors above, so its neutral value is 0 and not 1.
   */
  pierceBonus?: number;
}

/**
 * No row names a ship, so the same list serves them all. Costs rise from 840 to 2280. An
 * `autoCooldown` of 0.88 turns a wait of 10 seconds into 8.8.
 */
export const SHIP_SKILL_NODES: readonly ShipSkillNode[] = [
  {
    id: "reactor",
    name: "Reactor Tuning",
    description: "+8% damage with this ship.",
    cost: 840,
    damageMultiplier: 1.08,
  },
  {
    id: "autocast",
    name: "Faster Auto-Cast",
    description: "Auto-cast abilities recharge 12% faster.",
    cost: 1080,
    autoCooldown: 0.88,
  },
  {
    id: "survival",
    name: "Survival Frame",
    description: "+10% hull and armor on this ship.",
    cost: 1380,
    hullMultiplier: 1.1,
    armorMultiplier: 1.1,
  },
  {
    id: "carrier",
    name: "Carrier Link",
    description: "Carrier repairs are 18% stronger.",
    cost: 1680,
    carrierRepair: 1.18,
  },
  {
    id: "mastery",
    name: "Mastery Core",
    description: "+16% coins and +1 pierce.",
    cost: 2280,
    coinMultiplier: 1.16,
    pierceBonus: 1,
  },
];
