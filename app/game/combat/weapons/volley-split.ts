/** Guns that fire three shots at once spread them over the target and the meteors close to it. */
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import type { WeaponStats } from "../../core/tables";
import { isTargetingOff, scoreCombatTarget } from "../threats/target-score";
import { damageNeeded, incomingMap, manualLock } from "./target-choice";
import { bonusOf } from "./weapon-identity";

/** The largest distance between the target and the other meteors. */
const MAX_DISTANCE = 5.5;

/** The current volley: when it was fired, how many shots it has so far, and the meteors close to its target. */
const volley = { now: Number.NaN, shots: 0, neighbours: [] as CombatTarget[] };

/** Where the next shot of a volley goes. The first one always goes to the target itself. */
export function targetForShot(weapon: WeaponStats, target: CombatTarget, now: number): CombatTarget {
  if (weapon.shots === 1 || isTargetingOff()) return target;
  if (now !== volley.now) {
    volley.now = now;
    volley.shots = 0;
    volley.neighbours = manualLock(now) ? [] : findNeighbours(target, now);
  }
  const shot = volley.shots++;
  const [first, second] = volley.neighbours;
  if (shot === 0 || !first) return target;
  if (shot === 1) return first;
  if (!bonusOf(weapon.id, weapon.level).thirdShot) return second ?? target;
  // The third shot is the strongest: it stays on the target as long as the target needs it.
  return (incomingMap().get(target) ?? 0) < damageNeeded(target) ? target : (second ?? first);
}

/** The two most urgent meteors close to a target that don't have enough shots on their way yet. */
function findNeighbours(target: CombatTarget, now: number): CombatTarget[] {
  const incoming = incomingMap();
  const { position } = target.mesh;
  return run.obstacles
    .filter(
      (meteor) =>
        meteor !== target &&
        meteor.mesh.position.distanceToSquared(position) < MAX_DISTANCE * MAX_DISTANCE &&
        (incoming.get(meteor) ?? 0) < damageNeeded(meteor),
    )
    .map((meteor) => ({ meteor, score: scoreCombatTarget(meteor, now) }))
    .filter(({ score }) => Number.isFinite(score))
    .sort((a, b) => b.score - a.score)
    .slice(0, 2)
    .map(({ meteor }) => meteor);
}
