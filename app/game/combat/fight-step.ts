/** The guns' part of a simulation step, and the end of a combo. */
import { define, ops } from "../core/operations";
import { run } from "../core/run";

declare module "../core/operations" {
  interface Operations {
    /** The guns' step: heat, pressure, firing, shots. */
    updateCombat(now: number): void;
    /** Ends a combo whose time is over. */
    expireComboIfNeeded(now: number): void;
  }
}

define("updateCombat", (now) => {
  ops.updateWeaponHeat(now);
  run.combatPressure = ops.computeCombatPressure(now);
  ops.fireWeaponIfReady(now);
  ops.updateProjectiles();
});

define("expireComboIfNeeded", (now) => {
  if (run.comboStreak > 0 && now > run.comboExpiresAt) run.comboStreak = 0;
});
