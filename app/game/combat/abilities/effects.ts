/** What abilities are staged with besides light: shots that home, and launches one after another. Times are in ms. */
import { Vector3 } from "three";
import { ease } from "../../core/values/rounding";
import { flash } from "../../engine/effects/flashes";
import { draw, face } from "../../engine/effects/lights";
import { fx, schedule } from "../../engine/effects/timed-effects";
import { isAlive, type Threat } from "../threats/threats";
import { hit, hitArea } from "./strikes";

export { beam, flash, lightning, ring, shockSphere, sparks } from "../../engine/effects/flashes";

interface BoltOptions {
  size?: number;
  /** Units per second. */
  speed?: number;
  /** How high its way curves. */
  arc?: number;
  /** Radius within which it hurts everything when it arrives. */
  splash?: number;
  onHit?: (at: Vector3) => void;
}

/** Milliseconds that the trail is long, and in how many pieces it is drawn. */
const TRAIL_MS = 260;
const PIECES = 12;

const head = new Vector3();
const tail = new Vector3();

/** A glowing shot that follows one threat, and strikes when it arrives. */
export function bolt(
  from: Vector3,
  target: Threat,
  color: number,
  damage: number,
  { size = 0.5, speed = 18, arc = 1.5, splash, onHit }: BoltOptions = {},
): void {
  const start = from.clone();
  const goal = target.mesh.position.clone();
  const duration = Math.max(180, (start.distanceTo(goal) / speed) * 1000);
  const at = (t: number, place: Vector3) => {
    const way = ease(t);
    place.lerpVectors(start, goal, way).y += Math.sin(Math.PI * t) * arc;
    return place;
  };

  const show = (t: number) => {
    if (isAlive(target)) goal.copy(target.mesh.position);
    at(t, head);
    face("flare", head, 2.3 * size, color);
    for (let i = 1; i <= PIECES; i++) {
      const then = t - (i * TRAIL_MS) / PIECES / duration;
      if (then < 0) break;
      const left = 1 - i / PIECES;
      draw(
        "streak",
        head,
        at(then, tail),
        0.7 * size * (left + 0.1),
        color,
        left + 1 / PIECES,
        left / (left + 1 / PIECES),
      );
      head.copy(tail);
    }
  };

  const strike = () => {
    if (isAlive(target)) goal.copy(target.mesh.position);
    flash(goal, color, 4 * size, 220);
    if (splash) hitArea(goal, splash, damage, color);
    else hit(target, damage, color);
    onHit?.(goal);
  };
  fx(duration, show, strike);
}

/** Launches one shot after another. */
export function inTurn<T>(items: readonly T[], gap: number, act: (item: T, index: number) => void): void {
  for (const [index, item] of items.entries()) schedule(gap * index, () => act(item, index));
}
