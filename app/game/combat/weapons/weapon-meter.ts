/** What a gun builds up on its target: the rail's charge, the laser's focus. */
import { progress } from "../../core/state/progress";
import type { CombatTarget } from "../../core/state/records";
import { arsenal } from "./arsenal";
import { lastShot } from "./last-shot";
import { hasStrongBonus } from "./weapon-identity";

/** Ms for which a gun still counts as firing after a shot. */
export const FIRING_MS = 900;
const WHITE = 0xffffff;

/** The reading of `readMeter`; it holds until the next one. */
export const meter = {
  /** 0 to 1. */
  share: 0,
  /** "CHARGE", or what stands before the number: the charge in percent, or the focus's factor in tenths. */
  word: "" as "CHARGED" | "CHARGE" | "FOCUS",
  number: 0,
  color: WHITE,
};

/** Reads what the equipped gun has built up on a target; false when there is nothing to show. */
export function readMeter(target: CombatTarget, now: number): boolean {
  const { weapon } = progress;
  if (weapon === "rail" && lastShot.press && lastShot.charge > 0) {
    const isFull = lastShot.charge >= 1;
    meter.share = lastShot.charge;
    meter.word = isFull ? "CHARGED" : "CHARGE";
    meter.number = Math.round(100 * lastShot.charge);
    meter.color = isFull ? WHITE : 0x9fc4ff;
    return true;
  }
  const { focus, focusTarget } = arsenal;
  if (weapon !== "laser" || focusTarget !== target || focus <= 0.02 || now - lastShot.lastAt >= FIRING_MS) return false;
  meter.share = focus;
  meter.word = "FOCUS";
  meter.number = Math.round(10 * (1 + focus * (hasStrongBonus(weapon) ? 0.9 : 0.6)));
  meter.color = focus >= 1 ? WHITE : 0xff6a5a;
  return true;
}

/** The reading in words. */
export function meterText(): string {
  if (meter.word === "CHARGED") return meter.word;
  return meter.word === "CHARGE" ? `CHARGE ${meter.number}%` : `FOCUS x${(meter.number / 10).toFixed(1)}`;
}
