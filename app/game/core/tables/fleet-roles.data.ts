/** The squad roles. The numbers are factors, and apply in every run, also without a squad. */
export interface FleetRole {
  name: string;
  description: string;
  /** Description in the online lobby. */
  duty: string;
  damageMultiplier: number;
  fireRateMultiplier?: number;
  armorMultiplier?: number;
  hullMultiplier?: number;
  /** Factor on the damage that the ship takes. */
  damageReduction?: number;
  carrierRepair?: number;
}

export const ROLE_STATS = {
  vanguard: {
    name: "Vanguard",
    description: "Fast frontline damage.",
    duty: "damage and mobility",
    damageMultiplier: 1.06,
    fireRateMultiplier: 1.04,
  },
  guardian: {
    name: "Guardian",
    description: "Protects the carrier and absorbs pressure.",
    duty: "shields and carrier protection",
    damageMultiplier: 0.92,
    armorMultiplier: 1.24,
    damageReduction: 0.84,
    carrierRepair: 1.18,
  },
  engineer: {
    name: "Engineer",
    description: "Repairs the fleet and carrier.",
    duty: "repairs and slower movement",
    damageMultiplier: 0.94,
    fireRateMultiplier: 0.98,
    carrierRepair: 1.38,
    hullMultiplier: 1.1,
  },
  artillery: {
    name: "Artillery",
    description: "Heavy boss damage.",
    duty: "heavy damage and slower movement",
    damageMultiplier: 1.2,
    fireRateMultiplier: 0.82,
  },
} as const satisfies Record<string, FleetRole>;

export type FleetRoleId = keyof typeof ROLE_STATS;
