/** How each hull flies, by its id. */

export interface HullNumbers {
  cls: "Balanced" | "Agile" | "Heavy";
  /** Share of the way to the wanted velocity that a step takes. */
  accel: number;
  /** What a step leaves of the velocity. */
  drag: number;
  /** How far a dash carries over the deck. */
  dashDist: number;
  /** Milliseconds out of reach after a dash. */
  iframes: number;
  /** Milliseconds of flight that bring back a dash charge. */
  recharge: number;
}

export const HANDLING_ROWS = {
  scout: { cls: "Balanced", accel: 0.13, drag: 0.982, dashDist: 5.6, iframes: 360, recharge: 2600 },
  lunar: { cls: "Balanced", accel: 0.13, drag: 0.982, dashDist: 5.7, iframes: 360, recharge: 2600 },
  void: { cls: "Balanced", accel: 0.12, drag: 0.984, dashDist: 5.9, iframes: 380, recharge: 2600 },
  plasma: { cls: "Agile", accel: 0.17, drag: 0.976, dashDist: 4.8, iframes: 340, recharge: 2400 },
  spark: { cls: "Agile", accel: 0.21, drag: 0.972, dashDist: 4.2, iframes: 320, recharge: 2200 },
  phantom: { cls: "Agile", accel: 0.22, drag: 0.971, dashDist: 4.3, iframes: 330, recharge: 2200 },
  knight: { cls: "Heavy", accel: 0.075, drag: 0.988, dashDist: 7.2, iframes: 440, recharge: 3000 },
  sentinel: { cls: "Heavy", accel: 0.08, drag: 0.987, dashDist: 7.0, iframes: 420, recharge: 2900 },
  miner: { cls: "Heavy", accel: 0.085, drag: 0.987, dashDist: 7.0, iframes: 420, recharge: 2900 },
} as const satisfies Record<string, HullNumbers>;
