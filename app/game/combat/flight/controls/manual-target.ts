/**
 * The target that the pilot has locked. The guns stay on it at any range until it is destroyed or the lock is cleared.
 */

import { speak } from "../../../core/browser/speak";
import { clock } from "../../../core/loop/clock";
import { wrap } from "../../../core/operations";
import { services } from "../../../core/services";
import type { CombatTarget } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { emitShockwave } from "../../../engine/effects/emitters";
import { scoreCombatTarget } from "../../threats/target-score";
import { findTargetFromMouseEvent } from "../../threats/target-under-pointer";
import { getSelectableCombatTargets, isCombatTargetActive } from "../../threats/targets";
import { announce, setControlsStatus } from "./announcer";
import { settings } from "./bindings";
import { describeTarget } from "./target-names";

const LOCK_COLOR = 0xffd166;
/** The guns stop firing for this long after the pilot clears the lock. */
const HOLD_FIRE_MS = 250;

let manualTarget: CombatTarget | null = null;
let holdFireUntil = 0;

/** Speaks a message about a target, if the pilot has that turned on. */
function announceTarget(message: string): void {
  if (settings.announceTargets) announce(message);
}

/** Locks a target for the pilot; false if it is no longer in play. */
export function setManualTarget(target: CombatTarget | null, withEffect = true): boolean {
  if (!target || !isCombatTargetActive(target)) return false;
  manualTarget = target;
  holdFireUntil = 0;
  holdLock(target);
  const name = describeTarget(target);
  speak(settings.announceTargets ? `${name} manually locked.` : "", 900);
  if (withEffect) emitShockwave(target.mesh.position, LOCK_COLOR);
  announceTarget(`Manual target locked: ${name}.`);
  return true;
}

function holdLock(target: CombatTarget): void {
  run.lockedCombatTarget = target;
  run.targetLockUntil = Number.POSITIVE_INFINITY;
}

/** Whether the pilot has locked this target. */
export function isManualTarget(target: CombatTarget | null): boolean {
  return target !== null && target === manualTarget && isCombatTargetActive(target);
}

/** Locks the next target around the ship, clockwise on the screen. */
export function cycleTarget(): boolean {
  const targets = targetsAroundShip();
  if (targets.length === 0) {
    setControlsStatus("No active combat targets to cycle.");
    announceTarget("No active combat targets.");
    return false;
  }
  const current = isManualTarget(manualTarget) ? manualTarget : run.lockedCombatTarget;
  const next = (targets.indexOf(current as CombatTarget) + 1) % targets.length;
  return setManualTarget(targets[next] as CombatTarget);
}

/** All targets sorted clockwise, starting left of the ship. In the same direction, the closer one comes first. */
function targetsAroundShip(): CombatTarget[] {
  const ship = stage.player?.position;
  if (!ship) return [];
  return getSelectableCombatTargets()
    .filter((target) => isCombatTargetActive(target))
    .map((target) => {
      const { position } = target.mesh;
      const bearing = Math.atan2(position.z - ship.z, position.x - ship.x);
      return { target, bearing, distance: position.distanceTo(ship) };
    })
    .sort((a, b) => a.bearing - b.bearing || a.distance - b.distance)
    .map(({ target }) => target);
}

/** Whether the guns choose a target themselves if the pilot hasn't locked one. */
const hasAutoAim = () => services.virizaTargetingV2?.prefs.aim !== "manual";

/** What the guns are aiming at, as text. */
export function aimState(): { mode: "manual" | "clear" | "automatic"; label: string } {
  if (manualTarget && isManualTarget(manualTarget)) {
    return { mode: "manual", label: `Manual: ${describeTarget(manualTarget)}` };
  }
  if (clock.now() < holdFireUntil) return { mode: "clear", label: "Aim held clear" };
  const locked = run.lockedCombatTarget;
  const label =
    locked && isCombatTargetActive(locked)
      ? `Auto: ${describeTarget(locked)}`
      : hasAutoAim()
        ? "Automatic aim"
        : "Manual aim";
  return { mode: "automatic", label };
}

wrap("lockCombatTargetWithMouse", "controls", (next) => (event) => {
  const picked = findTargetFromMouseEvent(event);
  next(event);
  // The click already shows a shockwave.
  if (picked && picked === run.lockedCombatTarget) setManualTarget(picked, false);
});

wrap("clearCombatTargetLock", "controls", (next) => () => {
  manualTarget = null;
  holdFireUntil = clock.now() + HOLD_FIRE_MS;
  next();
  if (!settings.announceTargets) speak("", 0);
  announceTarget(`Manual target cleared.${hasAutoAim() ? " Automatic aim is briefly held." : ""}`);
});

const choice = { item: null as unknown as CombatTarget, priority: 0 };

wrap("findPrimaryTarget", "controls", (next) => (now = clock.now(), excluded = null) => {
  if (manualTarget && !isCombatTargetActive(manualTarget)) {
    const gone = `${describeTarget(manualTarget)} is no longer active.`;
    announceTarget(hasAutoAim() ? `${gone} Automatic aim restored.` : gone);
    manualTarget = null;
  }
  // A shot that has already hit the locked target needs another one.
  if (manualTarget && !excluded?.has(manualTarget)) {
    holdLock(manualTarget);
    choice.item = manualTarget;
    choice.priority = scoreCombatTarget(manualTarget, now);
    return choice;
  }
  if (now < holdFireUntil) {
    run.lockedCombatTarget = null;
    run.targetLockUntil = 0;
    return null;
  }
  return next(now, excluded);
});
