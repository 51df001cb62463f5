/** The trail of light behind each shot. It lies on the way that the shot has flown, so it bends where the shot has turned. */
import { type Color, type Mesh, Vector3 } from "three";
import { on } from "../../core/moments";
import type { PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { makeRibbons, RIBBON_POINTS, showRibbons, writeRibbon } from "../../engine/effects/ribbons";

/** The trail of a shot's look, in the look's own units. */
export interface MissileTrail {
  /** From the look's middle to the trail's head, and on to its tail. */
  gap: number;
  length: number;
  /** Half its breadth at the head. */
  width: number;
  opacity: number;
  /** One colour, or several that follow one another. */
  colors: readonly Color[];
}

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    /** Its last places, the newest first, three numbers each; and how many there are. */
    __trailHistory: Float32Array;
    trailPlaces: number;
  }
}

const PLACES = 48;

export const newTrail = () => ({ __trailHistory: new Float32Array(PLACES * 3), trailPlaces: 0 });

/** Notes where a shot is; once when it is fired and once in each step. */
export function notePlace(shot: PlayerProjectileRecord): void {
  shot.__trailHistory.copyWithin(3, 0, (PLACES - 1) * 3);
  shot.mesh.position.toArray(shot.__trailHistory);
  shot.trailPlaces = Math.min(PLACES, shot.trailPlaces + 1);
}

const places = Array.from({ length: RIBBON_POINTS }, () => new Vector3());
const from = new Vector3();
const to = new Vector3();

/** Lays the ribbon's places along the way back from where the shot is drawn; false while the way is too short. */
function layPlaces(shot: PlayerProjectileRecord, gap: number, length: number): boolean {
  const { mesh, __trailHistory: history, trailPlaces } = shot;
  const spacing = length / (RIBBON_POINTS - 1);
  let laid = 0;
  /** Way to go to the next place. */
  let left = gap;
  from.copy(mesh.position);
  // Between two steps a shot is drawn on its way to the newest place.
  for (let i = 1; i < trailPlaces && laid < RIBBON_POINTS; i++) {
    to.fromArray(history, i * 3);
    let way = from.distanceTo(to);
    while (way > 0 && left <= way && laid < RIBBON_POINTS) {
      from.lerp(to, left / way);
      (places[laid++] as Vector3).copy(from);
      way -= left;
      left = spacing;
    }
    left -= way;
    from.copy(to);
  }
  if (laid < 2) return false;
  // A trail that is still growing ends where the shot began.
  const last = places[laid - 1] as Vector3;
  while (laid < RIBBON_POINTS) (places[laid++] as Vector3).copy(last);
  return true;
}

let ribbons: Mesh;

on("ready", () => {
  ribbons = makeRibbons();
  stage.scene.add(ribbons);
});

// Inside the layer that moves shots to where they are drawn.
on("draw", () => {
  for (const shot of run.projectiles) {
    const trail = shot.mesh.userData.trail as MissileTrail | undefined;
    if (!trail) continue;
    const scale = shot.mesh.scale.x;
    if (!layPlaces(shot, trail.gap * scale, trail.length * scale)) continue;
    writeRibbon(places, trail.width * scale, trail.opacity, trail.colors);
  }
  showRibbons(ribbons);
});
