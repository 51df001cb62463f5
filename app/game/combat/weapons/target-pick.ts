/** The pilot locks a target by clicking or tapping it. */
import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { isPlaying } from "../../core/loop/run-clock";
import { define } from "../../core/operations";
import { services } from "../../core/services";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { emitShockwave } from "../../engine/effects/emitters";
import { findTargetFromMouseEvent } from "../threats/target-under-pointer";

declare module "../../core/operations" {
  interface Operations {
    /** Locks the target under the pointer. */
    lockCombatTargetWithMouse(event: MouseEvent): void;
  }
}

/**
 * The length also marks the lock as the pilot's own: `manualLock` accepts a lock only while more
 * than 1500 ms are left, so this one counts as manual for its first 13.5 seconds. A value of 1500
 * or less would make it pass for an automatic lock.
 */
const LOCK_MS = 15_000;

define("lockCombatTargetWithMouse", (event) => {
  if (!isPlaying()) return;
  const target = findTargetFromMouseEvent(event);
  if (target) lockTarget(target);
  else speak("No target under cursor.", 650);
});

function lockTarget(target: CombatTarget): void {
  run.lockedCombatTarget = target;
  run.targetLockUntil = clock.now() + LOCK_MS;
  // Enemies carry no type at all, so undefined has to be tested first; whatever is neither that
  // nor "viriza" is announced as a hazard.
  const kind = target.type === undefined ? "Enemy" : target.type === "viriza" ? "Viriza" : "Hazard";
  speak(`${kind} target locked.`, 900);
  emitShockwave(target.mesh.position, 0x49f5ff);
}

/** Locks the target under a finger; false if there is none. */
export function selectCombatTargetFromTouch(event: PointerEvent): boolean {
  if (event.pointerType !== "touch" || !isPlaying()) return false;
  const target = findTargetFromMouseEvent(event);
  if (!target) return false;
  const controls = services.VirizaControlsV107;
  // When this service is there, its own answer is returned and `lockTarget` is skipped, so the
  // lock, message and shockwave from here don't happen as well.
  if (controls) return controls.setManualTarget(target, "touch");
  lockTarget(target);
  return true;
}

exposeToConsole({ selectCombatTargetFromTouch });
