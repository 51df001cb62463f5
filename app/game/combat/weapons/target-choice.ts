/**
 * Chooses the guns' target: the one that the pilot has locked, or else the most urgent one that doesn't have enough
 * shots on their way yet.
 */
import { clock } from "../../core/loop/clock";
import { define } from "../../core/operations";
import { services } from "../../core/services";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { COMBAT_TARGET_LOCK_MS } from "../../core/tables/constants";
import { isTargetingOff, scoreCombatTarget } from "../threats/target-score";
import { isCombatTargetActive } from "../threats/targets";

export interface TargetChoice {
  item: CombatTarget;
  /** How urgent the target is; -Infinity for a locked target out of range. */
  priority: number;
}

declare module "../../core/operations" {
  interface Operations {
    /**
     * The target for the guns. The returned object is reused by the next call. Calls with excluded targets leave the
     * lock alone.
     */
    findPrimaryTarget(now?: number, excludedTargets?: ReadonlySet<CombatTarget> | null): TargetChoice | null;
  }
}

/** A lock with more time left than this was set by the pilot: automatic locks are shorter. */
const MANUAL_LOCK_MS = 1500;
/** A target gets no more shots once this many times the damage that it needs is on its way. */
const ENOUGH_DAMAGE = 1.1;
const ENOUGH_DAMAGE_MANUAL = 1.6;
/** Mines are targets within this distance of the ship, and from shortly before they are armed. */
const MINE_RANGE = 5.8;
const MINE_LEAD_MS = 180;

const TARGET_LISTS = ["enemies", "obstacles", "groundHazards"] as const;

type TargetSet = ReadonlySet<CombatTarget>;
const NONE: TargetSet = new Set();

define("findPrimaryTarget", (now = clock.now(), excluded = null) => {
  if (isTargetingOff()) return findMostUrgent(now, excluded, NONE);

  const incoming = incomingMap();
  const manual = manualLock(now);
  if (manual && !excluded?.has(manual)) {
    const damage = incoming.get(manual) ?? 0;
    if (damage < ENOUGH_DAMAGE_MANUAL * damageNeeded(manual)) return choose(manual, 9999);
  }

  const covered = findCovered(incoming, manual);
  if (covered.size === 0) return findMostUrgent(now, excluded, NONE);
  if (!manual && run.lockedCombatTarget && covered.has(run.lockedCombatTarget)) setLock(null, now);
  const choice = findMostUrgent(now, excluded, covered);
  // If every target is covered, keep firing anyway: better a wasted shot than silent guns.
  if (!choice) return findMostUrgent(now, excluded, NONE);
  if (!excluded && !manual) setLock(choice.item, now);
  return choice;
});

/** The target that the pilot has locked, if any. */
export function manualLock(now: number): CombatTarget | null {
  const target = run.lockedCombatTarget;
  return target && run.targetLockUntil - now > MANUAL_LOCK_MS && isCombatTargetActive(target) ? target : null;
}

/** Locks the guns onto a target for a moment; null unlocks them. */
function setLock(target: CombatTarget | null, now: number): void {
  run.lockedCombatTarget = target;
  run.targetLockUntil = target ? now + COMBAT_TARGET_LOCK_MS : 0;
}

// The guns look for a target in every step, so the functions below reuse their results instead of allocating new ones.

const incomingDamage = new Map<CombatTarget, number>();

/** Damage on its way to each target, by the shots in the air. The next call reuses the map. */
export function incomingMap(): Map<CombatTarget, number> {
  incomingDamage.clear();
  for (const { target, hitTargets, virizaDamage, damage } of run.projectiles) {
    if (!target || hitTargets.has(target)) continue;
    const amount = (target.type === "viriza" && virizaDamage) || damage || 0;
    incomingDamage.set(target, (incomingDamage.get(target) ?? 0) + amount);
  }
  return incomingDamage;
}

/** Damage that it takes to destroy a target, its shield included. */
export function damageNeeded(target: CombatTarget): number {
  return services.__virizaEffectiveHealth?.(target) ?? Math.max(0, Number(target.health) || 0);
}

const coveredTargets = new Set<CombatTarget>();

/** Targets that the shots in the air will destroy. The pilot's own target is never one of them. */
function findCovered(incoming: ReadonlyMap<CombatTarget, number>, manual: CombatTarget | null): TargetSet {
  coveredTargets.clear();
  for (const [target, damage] of incoming) {
    const needed = damageNeeded(target);
    if (target !== manual && needed > 0 && damage >= ENOUGH_DAMAGE * needed) coveredTargets.add(target);
  }
  return coveredTargets;
}

/** The locked target while the lock lasts, or else the one with the highest score, which is then locked. */
function findMostUrgent(now: number, excluded: TargetSet | null, covered: TargetSet): TargetChoice | null {
  if (!stage.player) return null;
  const locked = run.lockedCombatTarget;
  if (locked && now < run.targetLockUntil && !covered.has(locked) && !excluded?.has(locked)) {
    if (isCombatTargetActive(locked)) return choose(locked, scoreCombatTarget(locked, now));
  }

  let best: CombatTarget | null = null;
  let bestScore = Number.NEGATIVE_INFINITY;
  for (const list of TARGET_LISTS) {
    for (const target of run[list]) {
      if (covered.has(target) || excluded?.has(target) || isDistantMine(target, now)) continue;
      const score = scoreCombatTarget(target, now);
      if (score <= bestScore) continue;
      best = target;
      bestScore = score;
    }
  }
  if (!excluded) setLock(best, now);
  return best && choose(best, bestScore);
}

/** Whether a target is a mine that is too far away, or that won't be armed soon. */
function isDistantMine(target: CombatTarget, now: number): boolean {
  if (target.type === undefined || target.type === "viriza") return false;
  const isClose = target.mesh.position.distanceTo(stage.player.position) < MINE_RANGE;
  return !isClose || now < target.armedAt - MINE_LEAD_MS;
}

const reusedChoice = {} as TargetChoice;

function choose(item: CombatTarget, priority: number): TargetChoice {
  reusedChoice.item = item;
  reusedChoice.priority = priority;
  return reusedChoice;
}
