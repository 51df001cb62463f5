/** The sector anomalies. Code that they affect checks `run.currentDangerEvent`. */

export interface DangerEventRow {
  /**
   * Identifies the anomaly. The row holds only texts, a colour and a duration, so a new row has no
   * effect on play by itself.
   */
  id: string;
  name: string;
  description: string;
  color: number;
  /** Milliseconds. */
  duration: number;
}

/**
 * Durations run from 12 seconds for "raiderSignal" to 18 seconds for "salvageWindow". The
 * descriptions name effects without amounts, so no strength can be tuned here.
 */
export const DANGER_EVENT_TYPES: readonly DangerEventRow[] = [
  {
    id: "solarFlare",
    name: "Solar Flare",
    description: "Weapons hit harder, but heat climbs faster.",
    color: 0xffa21a,
    duration: 15000,
  },
  {
    id: "gravityShear",
    name: "Gravity Shear",
    description: "Virizas drift harder across the carrier deck.",
    color: 0x9be7ff,
    duration: 17000,
  },
  {
    id: "raiderSignal",
    name: "Raider Signal",
    description: "An extra raider wing is jumping in.",
    color: 0xff4d2e,
    duration: 12000,
  },
  {
    id: "salvageWindow",
    name: "Salvage Window",
    description: "Coin and pickup returns are boosted.",
    color: 0xffd166,
    duration: 18000,
  },
  {
    id: "shieldCurrent",
    name: "Shield Current",
    description: "Carrier plating regenerates while you keep fighting.",
    color: 0x57ff7a,
    duration: 16000,
  },
];
