/** How each ship's hull flies. */
import type { HeroId } from "../../core/tables";

export interface HullNumbers {
  cls: "Balanced" | "Agile" | "Heavy";
  /** Share of the way to the desired velocity that the ship covers per step. */
  accel: number;
  /** Factor on the velocity per step. */
  drag: number;
  /** Distance that a dash covers. */
  dashDist: number;
  /** Invulnerability after a dash, in ms. */
  iframes: number;
  /** Time in flight that restores one dash charge, in ms. */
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
} as const satisfies Record<HeroId, HullNumbers>;
