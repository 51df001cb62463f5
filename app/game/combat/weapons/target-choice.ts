/** Which target the guns take: the pilot's own choice first, then the most urgent one that needs more shots. */
import { clock } from "../../core/loop/clock";
import { define, ops } from "../../core/operations";
import { services } from "../../core/services";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { COMBAT_TARGET_LOCK_MS } from "../../core/tables/constants";
import { isCombatTargetActive } from "../threats/targets";
import { isTargetingOff } from "./target-score";

/** The target that the guns take, and how urgent it is. */
export interface TargetChoice {
  item: CombatTarget;
  /** May be -Infinity for a locked target out of range. */
  priority: number;
}

declare module "../../core/operations" {
  interface Operations {
    /**
     * The target the guns take; the answer holds until the next call. Only a
     * call without exclusions touches the lock.
     */
    findPrimaryTarget(now?: number, excludedTargets?: ReadonlySet<CombatTarget> | null): TargetChoice | null;
  }
}

/** The automatic lock never has this much time left; the pilot's has. */
const MANUAL_MS = 1500;
/** Damage on its way, as a share of what a target needs, at which it counts as dealt with. */
const SATURATED = 1.1;
const MANUAL_SATURATED = 1.6;
/** Mines count as targets within this distance of the ship, and from shortly before they are armed. */
const MINE_RANGE = 5.8;
const MINE_LEAD_MS = 180;

const choice: TargetChoice = { item: null as unknown as CombatTarget, priority: 0 };
const incoming = new Map<CombatTarget, number>();
/** Targets with enough damage on its way already. */
const covered = new Set<CombatTarget>();

function choose(item: CombatTarget, priority: number): TargetChoice {
  choice.item = item;
  choice.priority = priority;
  return choice;
}

const incomingAt = (target: CombatTarget) => incoming.get(target) ?? 0;

/** Damage on its way to each target; the map is filled anew by each call. */
export function incomingMap(): Map<CombatTarget, number> {
  incoming.clear();
  for (const { target, hitTargets, virizaDamage, damage } of run.projectiles) {
    if (!target || hitTargets.has(target)) continue;
    const amount = (target.type === "viriza" && virizaDamage) || damage || 0;
    incoming.set(target, incomingAt(target) + amount);
  }
  return incoming;
}

/** Damage that a target still needs. */
export function needOf(target: CombatTarget): number {
  return services.__virizaEffectiveHealth?.(target) ?? Math.max(0, Number(target.health) || 0);
}

/** The target that the pilot has locked, if any. */
export function manualLock(now: number): CombatTarget | null {
  const target = run.lockedCombatTarget;
  return target && run.targetLockUntil - now > MANUAL_MS && isCombatTargetActive(target) ? target : null;
}

define("findPrimaryTarget", (now = clock.now(), excluded = null) => {
  covered.clear();
  if (isTargetingOff()) return mostUrgent(now, excluded);

  const manual = manualLock(now);
  for (const target of incomingMap().keys()) {
    const need = needOf(target);
    if (target !== manual && need > 0 && incomingAt(target) >= SATURATED * need) covered.add(target);
  }
  if (manual && !excluded?.has(manual) && incomingAt(manual) < MANUAL_SATURATED * needOf(manual)) {
    return choose(manual, 9999);
  }
  if (covered.size === 0) return mostUrgent(now, excluded);

  if (!manual && run.lockedCombatTarget && covered.has(run.lockedCombatTarget)) lock(null, now);
  const found = mostUrgent(now, excluded);
  if (found) {
    if (!excluded && !manual) lock(found.item, now);
    return found;
  }
  // Better a shot too many than silent guns.
  covered.clear();
  return mostUrgent(now, excluded);
});

/** Holds the guns on a target for a moment; null frees them. */
function lock(target: CombatTarget | null, now: number): void {
  run.lockedCombatTarget = target;
  run.targetLockUntil = target ? now + COMBAT_TARGET_LOCK_MS : 0;
}

let best: CombatTarget | null = null;
let bestScore = 0;

function consider(target: CombatTarget, now: number, excluded: ReadonlySet<CombatTarget> | null): void {
  if (!isOpen(target, excluded)) return;
  const score = ops.scoreCombatTarget(target, now);
  if (score <= bestScore) return;
  best = target;
  bestScore = score;
}

/** The locked target while the lock lasts, else the one with the highest score, which is then locked. */
function mostUrgent(now: number, excluded: ReadonlySet<CombatTarget> | null): TargetChoice | null {
  if (!stage.player) return null;
  const locked = run.lockedCombatTarget;
  if (locked && now < run.targetLockUntil && isOpen(locked, excluded) && isCombatTargetActive(locked)) {
    return choose(locked, ops.scoreCombatTarget(locked, now));
  }

  best = null;
  bestScore = Number.NEGATIVE_INFINITY;
  for (const enemy of run.enemies) consider(enemy, now, excluded);
  for (const meteor of run.obstacles) consider(meteor, now, excluded);
  for (const mine of run.groundHazards) {
    const isNear = mine.mesh.position.distanceTo(stage.player.position) < MINE_RANGE;
    if (isNear && now >= mine.armedAt - MINE_LEAD_MS) consider(mine, now, excluded);
  }
  if (!excluded) lock(best, now);
  return best && choose(best, bestScore);
}

function isOpen(target: CombatTarget, excluded: ReadonlySet<CombatTarget> | null): boolean {
  return !covered.has(target) && !excluded?.has(target);
}
