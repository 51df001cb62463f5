/** Stand-ins for the pilot's own targets and the Flight Controls panel, until they are built. */
import { awaited } from "../../core/operations";
import type { CombatTarget } from "../../core/records";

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

awaited("setManualTarget", () => false);
awaited("isManualTarget", () => false);
awaited("cycleTarget", () => false);
awaited("refreshControlsUi", () => {});
