/** The kill combo: quick kills in a row raise what each of them pays, and mend armour. */

import type { Vector3Like } from "three";
import { speak } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { emitShockwave } from "../../engine/effects/emitters";

/** Milliseconds after a kill within which the next one goes on with the combo. */
const COMBO_TIME = 5200;

/** The factor on a kill's rewards, by kills in a row and the sector's bonus. */
export function comboFactor(streak: number, bonus = 0): number {
  return 1 + Math.min(1, 0.08 * Math.floor(streak / 4) + bonus);
}

/** Counts a kill into the combo; gives the factor on its rewards, 1 to 2. */
export function registerComboKill(position: Vector3Like, color: number): number {
  const now = clock.now();
  if (now > run.comboExpiresAt) run.comboStreak = 0;
  run.comboStreak++;
  run.bestCombo = Math.max(run.bestCombo, run.comboStreak);
  run.comboExpiresAt = now + COMBO_TIME;
  if (run.comboStreak % 5 === 0) celebrate(position, color);
  emit("comboRaised");
  return comboFactor(run.comboStreak, ops.getSectorModifier().scoreBonus);
}

/** Ends a combo whose time is over. */
export function expireComboIfNeeded(now: number): void {
  if (run.comboStreak > 0 && now > run.comboExpiresAt) run.comboStreak = 0;
}

/** Every fifth kill gives armour. */
function celebrate(position: Vector3Like, color: number): void {
  const streak = run.comboStreak;
  const armor = Math.max(0, Math.min(ops.getMaxArmor() - run.playerArmor, 4 + Math.floor(streak / 10)));
  run.playerArmor += armor;
  emitShockwave(position, color);
  speak(`Combo x${streak}${armor > 0 ? `: +${Math.ceil(armor)} armor.` : "!"}`, 1200);
  playLevelUpSound(Math.min(5, Math.floor(streak / 5)));
}

exposeToConsole({ expireComboIfNeeded, registerComboKill });
