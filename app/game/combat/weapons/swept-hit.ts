/** Swept collision test: finds the first target that a shot touches on its path through one step. */
import type { Vector3, Vector3Like } from "three";
import { hasArrived } from "../../core/scene/space";
import type { CombatTarget, PlayerProjectileRecord } from "../../core/state/records";

type ProjectileTargetKind = "enemy" | "viriza" | "mine";

export interface ProjectileCollision {
  target: CombatTarget | null;
  kind: ProjectileTargetKind;
  /** When in the step it happens, 0 to 1; Infinity without a hit. */
  time: number;
}

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    /** Start and end of its path in the current step. */
    previousPosition: Vector3;
    segmentEndPosition: Vector3;
    collisionResult: ProjectileCollision;
  }
}

/**
 * When a sphere that moves from `start` to `end` touches a still one at `center`, 0 to 1; Infinity if it doesn't.
 * `reach` is the sum of both radii.
 */
export function touchTime(start: Vector3Like, end: Vector3Like, center: Vector3Like, reach: number): number {
  const ox = start.x - center.x;
  const oy = start.y - center.y;
  const oz = start.z - center.z;
  const c = ox * ox + oy * oy + oz * oz - reach * reach;
  if (c <= 0) return 0;
  const dx = end.x - start.x;
  const dy = end.y - start.y;
  const dz = end.z - start.z;
  const length = dx * dx + dy * dy + dz * dz;
  const b = ox * dx + oy * dy + oz * dz;
  const discriminant = b * b - length * c;
  if (length <= 0 || discriminant < 0) return Number.POSITIVE_INFINITY;
  const time = (-b - Math.sqrt(discriminant)) / length;
  return time >= 0 && time <= 1 ? time : Number.POSITIVE_INFINITY;
}

/** Writes the earliest hit among `targets` into `result`, if it is earlier than the one already there. */
export function findEarliestHit(
  result: ProjectileCollision,
  start: Vector3Like,
  end: Vector3Like,
  shot: PlayerProjectileRecord,
  targets: readonly CombatTarget[],
  kind: ProjectileTargetKind,
): void {
  const pathLength = Math.hypot(end.x - start.x, end.y - start.y, end.z - start.z) + 1e-6;
  // This runs for every pair of shot and target, and nearly all of them are too far apart. So reject those first.
  for (let i = 0; i < targets.length; i++) {
    const target = targets[i] as CombatTarget;
    const { x, y, z } = target.mesh.position;
    const radii = target.radius + shot.radius;
    const dx = x - start.x;
    const dy = y - start.y;
    const dz = z - start.z;
    const reach = radii + pathLength;
    if (dx * dx + dy * dy + dz * dz > reach * reach) continue;
    if (!(target.health > 0) || shot.hitTargets.has(target) || !hasArrived(target)) continue;
    const time = touchTime(start, end, target.mesh.position, radii);
    if (time >= result.time) continue;
    result.target = target;
    result.kind = kind;
    result.time = time;
  }
}
