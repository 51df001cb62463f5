/** The light trail behind each shot. It follows the path that the shot has flown. */
import { type Color, type Mesh, Vector3 } from "three";
import { on } from "../../core/moments";
import type { PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { createRibbonMesh, RIBBON_POINTS, uploadRibbons, writeRibbon } from "../../engine/effects/ribbons";

/** Lengths are in the units of the shot's mesh, before it is scaled. */
export interface MissileTrail {
  /** Distance from the shot's centre to the start of the trail. */
  gap: number;
  length: number;
  /** Half its width at the start. */
  width: number;
  opacity: number;
  /** One colour, or several along the trail. */
  colors: readonly Color[];
}

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    /** Its last positions as x, y and z, newest first, and their number. */
    __trailHistory: Float32Array;
    trailLength: number;
  }
}

const MAX_POSITIONS = 48;

export const newTrail = () => ({ __trailHistory: new Float32Array(MAX_POSITIONS * 3), trailLength: 0 });

/** Adds the shot's position to its trail. Call it when the shot is fired, and after each step. */
export function extendTrail(shot: PlayerProjectileRecord): void {
  shot.__trailHistory.copyWithin(3, 0, (MAX_POSITIONS - 1) * 3);
  shot.mesh.position.toArray(shot.__trailHistory);
  shot.trailLength = Math.min(MAX_POSITIONS, shot.trailLength + 1);
}

const points = Array.from({ length: RIBBON_POINTS }, () => new Vector3());
const from = new Vector3();
const to = new Vector3();

/**
 * Places the ribbon's points at equal distances along the path behind the shot. False if the shot hasn't flown far
 * enough for a trail yet.
 */
function updatePoints(shot: PlayerProjectileRecord, gap: number, length: number): boolean {
  const { mesh, __trailHistory: history, trailLength } = shot;
  const spacing = length / (RIBBON_POINTS - 1);
  let count = 0;
  /** Remaining distance to the next point. */
  let remaining = gap;
  from.copy(mesh.position);
  // Starts at index 1, since the shot is drawn between the last two positions.
  for (let i = 1; i < trailLength && count < RIBBON_POINTS; i++) {
    to.fromArray(history, i * 3);
    let distance = from.distanceTo(to);
    while (distance > 0 && remaining <= distance && count < RIBBON_POINTS) {
      from.lerp(to, remaining / distance);
      (points[count++] as Vector3).copy(from);
      distance -= remaining;
      remaining = spacing;
    }
    remaining -= distance;
    from.copy(to);
  }
  if (count < 2) return false;
  // While the trail is still growing, it ends where the shot was fired.
  const last = points[count - 1] as Vector3;
  while (count < RIBBON_POINTS) (points[count++] as Vector3).copy(last);
  return true;
}

let ribbons: Mesh;

on("ready", () => {
  ribbons = createRibbonMesh();
  stage.scene.add(ribbons);
});

// The shots are at their interpolated positions while this runs.
on("draw", () => {
  for (const shot of run.projectiles) {
    const trail = shot.mesh.userData.trail as MissileTrail | undefined;
    if (!trail) continue;
    const scale = shot.mesh.scale.x;
    if (!updatePoints(shot, trail.gap * scale, trail.length * scale)) continue;
    writeRibbon(points, trail.width * scale, trail.opacity, trail.colors);
  }
  uploadRibbons(ribbons);
});
