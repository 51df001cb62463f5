/** Guns that fire three shots at once share them out: what falls beside the target and still needs damage gets a part. */
import { ops } from "../../core/operations";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { incomingMap, manualLock, needOf } from "./target-choice";
import { isTargetingOff } from "./target-score";

const SPLIT_GUNS = new Set(["tri", "nova"]);
/** How far from the target another meteor may be. */
const REACH = 5.5;

/** The volley that is being fired: its time, its shots so far, and the meteors beside its target. */
const volley = { now: Number.NaN, shots: 0, aside: [] as CombatTarget[] };

/** Whom the next shot of a volley is for; the first is always for the target itself. */
export function shareOut(weaponId: string, target: CombatTarget, now: number): CombatTarget {
  if (!SPLIT_GUNS.has(weaponId) || isTargetingOff()) return target;
  if (now !== volley.now) {
    volley.now = now;
    volley.shots = 0;
    volley.aside = manualLock(now) ? [] : meteorsBeside(target, now);
  }
  const shot = volley.shots++;
  const [first, second] = volley.aside;
  if (shot === 0 || !first) return target;
  if (shot === 1) return first;
  if (weaponId === "nova") return second ?? target;
  // The third of a Tri-Burst is the strongest: it stays on the target while that needs it.
  return (incomingMap().get(target) ?? 0) < needOf(target) ? target : (second ?? first);
}

/** The two most urgent meteors near a target that have not enough damage on its way. */
function meteorsBeside(target: CombatTarget, now: number): CombatTarget[] {
  const incoming = incomingMap();
  const { position } = target.mesh;
  return run.obstacles
    .filter(
      (meteor) =>
        meteor !== target &&
        meteor.mesh.position.distanceToSquared(position) < REACH * REACH &&
        (incoming.get(meteor) ?? 0) < needOf(meteor),
    )
    .map((meteor) => ({ meteor, score: ops.scoreCombatTarget(meteor, now) }))
    .filter(({ score }) => Number.isFinite(score))
    .sort((a, b) => b.score - a.score)
    .slice(0, 2)
    .map(({ meteor }) => meteor);
}
