/** The kill combo: quick kills in a row raise the reward for each kill and restore armour. */

import type { Vector3Like } from "three";
import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { getSectorModifier } from "../../core/state/sector-conditions";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { emitShockwave } from "../../engine/effects/emitters";

/** The next kill has to follow within this time to continue the combo. */
const COMBO_MS = 5200;

/** The multiplier for a kill's rewards, 1 to 2. `bonus` is the sector's. */
export function comboFactor(streak: number, bonus = 0): number {
  return 1 + Math.min(1, 0.08 * Math.floor(streak / 4) + bonus);
}

/** Adds a kill to the combo and returns the multiplier for its rewards. */
export function registerComboKill(position: Vector3Like, color: number): number {
  const now = clock.now();
  if (now > run.comboExpiresAt) run.comboStreak = 0;
  run.comboStreak++;
  run.bestCombo = Math.max(run.bestCombo, run.comboStreak);
  run.comboExpiresAt = now + COMBO_MS;
  if (run.comboStreak % 5 === 0) celebrate(position, color);
  emit("comboRaised");
  return comboFactor(run.comboStreak, getSectorModifier().scoreBonus);
}

export function expireComboIfNeeded(now: number): void {
  if (run.comboStreak > 0 && now > run.comboExpiresAt) run.comboStreak = 0;
}

/** Every fifth kill in a row restores some armour. */
function celebrate(position: Vector3Like, color: number): void {
  const streak = run.comboStreak;
  const armor = Math.max(0, Math.min(ops.getMaxArmor() - run.playerArmor, 4 + Math.floor(streak / 10)));
  run.playerArmor += armor;
  emitShockwave(position, color);
  speak(`Combo x${streak}${armor > 0 ? `: +${Math.ceil(armor)} armor.` : "!"}`, 1200);
  playLevelUpSound(Math.min(5, Math.floor(streak / 5)));
}

exposeToConsole({ expireComboIfNeeded, registerComboKill });
