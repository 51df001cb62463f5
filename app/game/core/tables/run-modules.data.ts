/** The run modules that a checkpoint offers. Only one is active at a time. */

/** Effects of the active module. Names ending in Multiplier are factors. */
interface RunModuleEffects {
  damageMultiplier?: number;
  fireRateMultiplier?: number;
  bossDamageMultiplier?: number;
  hullMultiplier?: number;
  armorMultiplier?: number;
  coinMultiplier?: number;
  pierceBonus?: number;
  /** Added to the radius in which the ship attracts coins. */
  magnetBonus?: number;
  /** Factor on the time between auto-casts. */
  autoCooldown?: number;
  /** Factor on the damage that the ship takes. */
  damageReduction?: number;
  /** Factor on all carrier repairs. */
  carrierRepair?: number;
  /** Carrier integrity that is repaired when the module is selected, and after each wave. */
  carrierWaveRepair?: number;
  /** Factor on the damage that the carrier takes. */
  carrierDamageReduction?: number;
  /** Added once, when the module is selected. */
  armorNow?: number;
  carrierIntegrityNow?: number;
  directCredits?: number;
  /** 1 turns on a system of the carrier (combat/carrier/war-systems.ts). */
  droneLaser?: number;
  reflectorShield?: number;
  abilityExplosion?: number;
  collectorDrone?: number;
  repairSwarm?: number;
}

export interface RunModule extends RunModuleEffects {
  id: string;
  name: string;
  description: string;
  color: number;
}

export const RUN_MODULES: readonly RunModule[] = [
  {
    id: "reactorCore",
    name: "Reactor Core",
    description: "+12% weapon damage and +8% fire rate for this run.",
    color: 0xffd166,
    damageMultiplier: 1.12,
    fireRateMultiplier: 1.08,
  },
  {
    id: "shieldChip",
    name: "Shield Chip",
    description: "+18 armor now and +10% max armor this run.",
    color: 0x7df9ff,
    armorNow: 18,
    armorMultiplier: 1.1,
  },
  {
    id: "carrierPatch",
    name: "Carrier Patch AI",
    description: "Repairs carrier plating after every wave and meteor kill chain.",
    color: 0x34d399,
    carrierRepair: 1.28,
    carrierWaveRepair: 18,
  },
  {
    id: "targetingAi",
    name: "Targeting AI",
    description: "+14% boss damage and +1 pierce.",
    color: 0xff4d2e,
    bossDamageMultiplier: 1.14,
    pierceBonus: 1,
  },
  {
    id: "salvageMagnet",
    name: "Salvage Magnet",
    description: "+45% coin value and stronger magnet pull. Does not increase coin clutter.",
    color: 0xffcf4a,
    coinMultiplier: 1.45,
    magnetBonus: 1.4,
  },
  {
    id: "coolantLoop",
    name: "Coolant Loop",
    description: "+28% weapon cooling and lower overheat punishment.",
    color: 0x49f5ff,
  },
  {
    id: "droneBay",
    name: "Drone Bay",
    description: "Auto-cast abilities recharge faster and award direct salvage credits.",
    color: 0xf4ff6a,
    autoCooldown: 0.82,
    directCredits: 6,
  },
  {
    id: "ablativeHull",
    name: "Ablative Hull",
    description: "+12% max hull and reduced collision damage.",
    color: 0xcfe8ff,
    hullMultiplier: 1.12,
    damageReduction: 0.9,
  },
  {
    id: "warDroneLaser",
    name: "Fleet Laser Drone",
    description: "A companion drone fires at nearby threats during the next wave.",
    color: 0x49f5ff,
    damageMultiplier: 1.04,
    droneLaser: 1,
  },
  {
    id: "warCarrierBulkhead",
    name: "Emergency Bulkhead",
    description: "+120 carrier integrity now and -12% carrier impact damage during the next wave.",
    color: 0xffd166,
    carrierIntegrityNow: 120,
    carrierDamageReduction: 0.88,
  },
  {
    id: "warShieldReflector",
    name: "Reflector Shield",
    description: "Carrier shield pulses damage meteors that hit the deck.",
    color: 0x7df9ff,
    reflectorShield: 1,
  },
  {
    id: "warPhoenixPayload",
    name: "Phoenix Payload",
    description: "Your ability ends with a fiery explosion.",
    color: 0xff4d2e,
    abilityExplosion: 1,
  },
  {
    id: "warBossBreaker",
    name: "Boss Breaker Rounds",
    description: "+22% boss damage and boss phases spawn extra coins.",
    color: 0xff7a1a,
    bossDamageMultiplier: 1.22,
  },
  {
    id: "warCollectorDrone",
    name: "Collector Drone",
    description: "A drone slowly pulls coins and pickups toward you.",
    color: 0xffcf4a,
    magnetBonus: 1.65,
    collectorDrone: 1,
  },
  {
    id: "warRepairSwarm",
    name: "Repair Swarm",
    description: "Small repair bursts trigger after every wave and during boss phases.",
    color: 0x34d399,
    carrierRepair: 1.22,
    repairSwarm: 1,
  },
  {
    id: "warOverdriveCore",
    name: "Overdrive Core",
    description: "+16% damage, +12% fire rate, but slightly higher heat.",
    color: 0xf4ff6a,
    damageMultiplier: 1.16,
    fireRateMultiplier: 1.12,
  },
];
