/** The carrier's permanent upgrades, in the order of the shop. */

export type CarrierUpgradeId = "hull" | "shield" | "turret" | "repair" | "missile" | "drone" | "salvage" | "radar";

export interface CarrierUpgrade {
  /**
   * Also the key under which progress.carrierBaseUpgrades stores the level, so a renamed id reads
   * as level 0 in existing saves.
   */
  id: CarrierUpgradeId;
  name: string;
  /** Maximum level. */
  max: number;
  /** Price of the first level, in coins. */
  baseCost: number;
  /**
   * Plain text that isn't computed: the hull's "+180" has to be kept equal to INTEGRITY_PER_LEVEL
   * in upgrades.ts by hand.
   */
  description: string;
  color: number;
}

/**
 * The level cap of each id is read from these rows. The type doesn't demand a row for each id, and
 * an id without one would get NaN as its level. The total level adds up the same rows, so it can
 * reach 35, the sum of all max values. A baseCost grows by 1.68 per level and is rounded up: 420
 * becomes 705.6, hence 706.
 */
export const WAR_CARRIER_UPGRADES: readonly CarrierUpgrade[] = [
  {
    id: "hull",
    name: "Carrier Hull Plating",
    max: 5,
    baseCost: 180,
    description: "+180 max carrier integrity per level.",
    color: 0xffd166,
  },
  {
    id: "shield",
    name: "Carrier Shield Grid",
    max: 4,
    baseCost: 240,
    description: "Reduces carrier impact damage by 11% per level.",
    color: 0x7df9ff,
  },
  {
    id: "turret",
    name: "Point Defense Turrets",
    max: 5,
    baseCost: 260,
    description: "Carrier auto-shoots meteors and raiders.",
    color: 0x49f5ff,
  },
  {
    id: "repair",
    name: "Repair Drone Bay",
    max: 4,
    baseCost: 300,
    description: "Repairs the carrier during sectors.",
    color: 0x34d399,
  },
  {
    id: "missile",
    name: "Missile Battery",
    max: 4,
    baseCost: 360,
    description: "Launches heavy support strikes at threats.",
    color: 0xff7a1a,
  },
  {
    id: "drone",
    name: "Fleet Drone Hangar",
    max: 5,
    baseCost: 420,
    description: "Adds visible companion drones around your ship.",
    color: 0xbd7dff,
  },
  {
    id: "salvage",
    name: "Salvage Refinery",
    max: 5,
    baseCost: 220,
    description: "Boosts coin rewards after sector clears.",
    color: 0xffcf4a,
  },
  {
    id: "radar",
    name: "Command Radar",
    max: 3,
    baseCost: 260,
    description: "Warns you when a boss arrives and marks it with a radar ring (longer at higher levels).",
    color: 0xeaf8ff,
  },
];
