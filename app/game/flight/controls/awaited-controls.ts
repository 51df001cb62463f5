/** Stand-ins for the pilot's own targets and the Flight Controls panel, until they are built. */
import { clock } from "../../core/clock";
import { awaited, ops } from "../../core/operations";
import type { CombatTarget } from "../../core/records";
import { run } from "../../core/run";

declare module "../../core/operations" {
  interface Operations {
    /** Locks a target for the pilot until it is gone or cleared; false when it is out of play. */
    setManualTarget(target: CombatTarget, source?: "keyboard" | "pointer" | "touch", withEffect?: boolean): boolean;
    /** Whether the pilot has locked this target. */
    isManualTarget(target: CombatTarget | null): boolean;
    /** Locks the next target round the ship; false without one. */
    cycleTarget(): boolean;
    /** Shows keys, switches and notes of the Flight Controls panel anew. */
    refreshControlsUi(): void;
  }
}

awaited("setManualTarget", (target) => {
  if (!ops.isCombatTargetActive(target)) return false;
  run.lockedCombatTarget = target;
  run.targetLockUntil = Number.POSITIVE_INFINITY;
  return true;
});
/** The guns hold a target of their own for less than this. */
const OWN_LOCK_MS = 1500;
awaited("isManualTarget", (target) => {
  const isHeld = target === run.lockedCombatTarget && run.targetLockUntil - clock.now() > OWN_LOCK_MS;
  return isHeld && ops.isCombatTargetActive(target);
});
awaited("cycleTarget", () => {
  const targets: (CombatTarget | null)[] = ops.getSelectableCombatTargets();
  const next = targets[(targets.indexOf(run.lockedCombatTarget) + 1) % targets.length];
  return next ? ops.setManualTarget(next) : false;
});
awaited("refreshControlsUi", () => {});
