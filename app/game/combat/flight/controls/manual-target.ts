/** The pilot's own target: the guns keep to it, however far it is, until it is gone or the pilot lets go of it. */

import { speak } from "../../../core/browser/spoken";
import { clock } from "../../../core/loop/clock";
import { ops, wrap } from "../../../core/operations";
import { services } from "../../../core/services";
import type { CombatTarget } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { emitShockwave } from "../../../engine/effects/emitters";
import { getSelectableCombatTargets, isCombatTargetActive } from "../../threats/targets";
import { announce, setControlsStatus } from "./announcer";
import { settings } from "./bindings";
import { describeTarget } from "./target-names";

const LOCK_LIGHT = 0xffd166;
/** So long do the guns hold their fire when the pilot has let go, in ms. */
const HOLD_FIRE_MS = 250;

let manualTarget: CombatTarget | null = null;
let holdFireUntil = 0;

/** Speaks of a target, unless the pilot would rather not hear of them. */
function announceTarget(message: string): void {
  if (settings.announceTargets) announce(message);
}

/** Locks a target for the pilot; false when it is out of play. */
export function setManualTarget(target: CombatTarget | null, withEffect = true): boolean {
  if (!target || !isCombatTargetActive(target)) return false;
  manualTarget = target;
  holdFireUntil = 0;
  holdLock(target);
  const name = describeTarget(target);
  speak(settings.announceTargets ? `${name} manually locked.` : "", 900);
  if (withEffect) emitShockwave(target.mesh.position, LOCK_LIGHT);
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

/** Locks the next target round the ship, clockwise on the screen. */
export function cycleTarget(): boolean {
  const targets = targetsRoundShip();
  if (targets.length === 0) {
    setControlsStatus("No active combat targets to cycle.");
    announceTarget("No active combat targets.");
    return false;
  }
  const current = isManualTarget(manualTarget) ? manualTarget : run.lockedCombatTarget;
  const next = (targets.indexOf(current as CombatTarget) + 1) % targets.length;
  return setManualTarget(targets[next] as CombatTarget);
}

/** From just past straight left of the ship, clockwise; of two in one direction the nearer one comes first. */
function targetsRoundShip(): CombatTarget[] {
  const ship = stage.player?.position;
  if (!ship) return [];
  return getSelectableCombatTargets()
    .filter((target) => isCombatTargetActive(target))
    .map((target) => {
      const { position } = target.mesh;
      return { target, bearing: Math.atan2(position.z - ship.z, position.x - ship.x), away: position.distanceTo(ship) };
    })
    .sort((a, b) => a.bearing - b.bearing || a.away - b.away)
    .map(({ target }) => target);
}

/** Whether the guns go on by themselves when the pilot names no target. */
const aimsItself = () => services.virizaTargetingV2?.prefs.aim !== "manual";

/** What the guns follow at present, in words. */
export function aimState(): { mode: "manual" | "clear" | "automatic"; label: string } {
  if (manualTarget && isManualTarget(manualTarget)) {
    return { mode: "manual", label: `Manual: ${describeTarget(manualTarget)}` };
  }
  if (clock.now() < holdFireUntil) return { mode: "clear", label: "Aim held clear" };
  const locked = run.lockedCombatTarget;
  const label =
    locked && isCombatTargetActive(locked)
      ? `Auto: ${describeTarget(locked)}`
      : aimsItself()
        ? "Automatic aim"
        : "Manual aim";
  return { mode: "automatic", label };
}

wrap("lockCombatTargetWithMouse", "controls", (next) => (event) => {
  const picked = ops.findTargetFromMouseEvent(event);
  next(event);
  // The click has its own light already.
  if (picked && picked === run.lockedCombatTarget) setManualTarget(picked, false);
});

wrap("clearCombatTargetLock", "controls", (next) => () => {
  manualTarget = null;
  holdFireUntil = clock.now() + HOLD_FIRE_MS;
  next();
  if (!settings.announceTargets) speak("", 0);
  announceTarget(`Manual target cleared.${aimsItself() ? " Automatic aim is briefly held." : ""}`);
});

const choice = { item: null as unknown as CombatTarget, priority: 0 };

wrap("findPrimaryTarget", "controls", (next) => (now = clock.now(), excluded = null) => {
  if (manualTarget && !isCombatTargetActive(manualTarget)) {
    const gone = `${describeTarget(manualTarget)} is no longer active.`;
    announceTarget(aimsItself() ? `${gone} Automatic aim restored.` : gone);
    manualTarget = null;
  }
  // A shot that has struck it looks for another one.
  if (manualTarget && !excluded?.has(manualTarget)) {
    holdLock(manualTarget);
    choice.item = manualTarget;
    choice.priority = ops.scoreCombatTarget(manualTarget, now);
    return choice;
  }
  if (now < holdFireUntil) {
    run.lockedCombatTarget = null;
    run.targetLockUntil = 0;
    return null;
  }
  return next(now, excluded);
});
