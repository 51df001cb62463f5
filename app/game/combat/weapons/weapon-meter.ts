/** The meter in the lock marker: how far the rail's shot is charged, or how far the laser is focused. */
import { progress } from "../../core/state/progress";
import type { CombatTarget } from "../../core/state/records";
import { toWeaponId } from "../../core/tables";
import { arsenal } from "./arsenal";
import { gunState } from "./gun-state";
import { bonusOf } from "./weapon-identity";
import { WEAPON_STYLES } from "./weapon-styles.data";

/** A gun counts as firing for this long after a shot. */
export const FIRING_MS = 900;
const WHITE = 0xffffff;

/** Written by `readMeter`. */
export const meter = {
  /** 0 to 1. */
  share: 0,
  word: "" as "CHARGED" | "CHARGE" | "FOCUS",
  /** The charge in percent, or the damage factor of the focus in tenths. */
  number: 0,
  color: WHITE,
};

/** Updates `meter` for the equipped gun and this target. False if there is nothing to show. */
export function readMeter(target: CombatTarget, now: number): boolean {
  const weapon = toWeaponId(progress.weapon);
  if (WEAPON_STYLES[weapon].canCharge && gunState.press && gunState.charge > 0) {
    const isFull = gunState.charge >= 1;
    meter.share = gunState.charge;
    meter.word = isFull ? "CHARGED" : "CHARGE";
    meter.number = Math.round(100 * gunState.charge);
    meter.color = isFull ? WHITE : 0x9fc4ff;
    return true;
  }
  const { focus, focusTarget } = arsenal;
  const damageAtFullFocus = bonusOf(weapon).focus;
  if (!damageAtFullFocus || focusTarget !== target || focus <= 0.02 || now - gunState.lastAt >= FIRING_MS) return false;
  meter.share = focus;
  meter.word = "FOCUS";
  meter.number = Math.round(10 * (1 + focus * damageAtFullFocus));
  meter.color = focus >= 1 ? WHITE : 0xff6a5a;
  return true;
}

export function meterText(): string {
  if (meter.word === "CHARGED") return meter.word;
  return meter.word === "CHARGE" ? `CHARGE ${meter.number}%` : `FOCUS x${(meter.number / 10).toFixed(1)}`;
}
