/**
 * Draws everything that moves where it is between the last two steps, so that
 * motion is smooth at any display rate. What is drawn so is put back before
 * anything reads it: the rules only ever see the steps' own places.
 */
import { type Object3D, Vector3 } from "three";
import { safeStorageGet } from "../../core/browser/storage";
import { stepFraction } from "../../core/loop/frame-loop";
import { wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { clamp01, shortTurn } from "../../core/values/rounding";
import { slowedFraction } from "./slow-motion";

/** A longer way in one step is a jump, not a flight. */
const LONGEST_WAY = 2.5;

/** Where an object was before the last step, and where that step left it. */
class Places {
  step = 0;
  readonly before = new Vector3();
  headingBefore = 0;
  readonly now = new Vector3();
  headingNow = 0;
  /** One and two steps further back; only enemies have them. */
  older: [Vector3, Vector3] | null = null;
}

/** A player may switch it off on a device; that holds from the next start on. */
export const smooth = safeStorageGet("virizaSmoothRender") !== "0";

/** The places hang on the object itself: they are looked up for everything in play, twice a step. */
type Tracked = Object3D & { places?: Places };

const followers = new Set<Object3D>();
/** What stands displaced during the present draw. */
const moved: Tracked[] = [];
const movedFollowers: Object3D[] = [];
/** From the ship's own place to where it is drawn. */
const shift = new Vector3();
const way = new Vector3();
/** How much of a step has passed since the last one. */
let alpha = 0;
let stepId = 0;
const diagnostics = { alpha: 0, count: 0, playerShift: 0, frames: 0 };

/** Draws an object gliding with the pilot's ship, although it is no child of it. */
export function addFollower(object: Object3D): void {
  followers.add(object);
}

export function removeFollower(object: Object3D): void {
  followers.delete(object);
}

/** What the last draw did. */
export function drawingDiagnostics() {
  return { ...diagnostics, stepId };
}

function forEachTracked(visit: (object: Object3D) => void, visitEnemy: (object: Object3D) => void): void {
  if (stage.player) visit(stage.player);
  for (const { mesh } of run.obstacles) visit(mesh);
  for (const { mesh } of run.projectiles) visit(mesh);
  for (const { mesh } of run.enemies) visitEnemy(mesh);
  for (const { mesh } of run.enemyProjectiles) visit(mesh);
  for (const { mesh } of run.coins) visit(mesh);
  for (const { mesh } of run.pickups) visit(mesh);
}

/** Notes all places; before each step that runs. */
export function notePlaces(): void {
  if (!smooth) return;
  stepId++;
  forEachTracked(notePlace, noteEnemyPlace);
}

function notePlace(object: Tracked): Places {
  object.places ??= new Places();
  const { places } = object;
  places.step = stepId;
  places.before.copy(object.position);
  places.headingBefore = object.rotation.y;
  return places;
}

function noteEnemyPlace(object: Tracked): void {
  const known = object.places;
  if (known?.older && known.step === stepId - 1 && isFlight(known.before, object.position)) {
    const [second, third] = known.older;
    third.copy(second);
    second.copy(known.before);
    notePlace(object);
  } else {
    notePlace(object).older = [object.position.clone(), object.position.clone()];
  }
}

function isFlight(from: Vector3, to: Vector3): boolean {
  return from.distanceToSquared(to) <= LONGEST_WAY ** 2;
}

wrap("drawScene", "draw-between-steps", (next) => (now) => {
  if (!smooth || !run.gameRunning) return next(now);
  try {
    displaceAll(now);
    next(now);
  } finally {
    restoreAll();
  }
});

function displaceAll(now: number): void {
  alpha = clamp01(slowedFraction(stepFraction(), now));
  shift.set(0, 0, 0);
  forEachTracked(displace, displaceEnemy);
  if (shift.x || shift.z) {
    for (const follower of followers) {
      if (!follower.parent) continue;
      follower.position.x += shift.x;
      follower.position.z += shift.z;
      movedFollowers.push(follower);
    }
  }
  diagnostics.alpha = alpha;
  diagnostics.count = moved.length;
  diagnostics.playerShift = Math.hypot(shift.x, shift.z);
  diagnostics.frames++;
}

/** The places of an object that the last step has moved; none for a new one and for one that jumped. */
function startMoving(object: Tracked): Places | null {
  const { places } = object;
  if (places?.step !== stepId || !isFlight(places.before, object.position)) return null;
  places.now.copy(object.position);
  places.headingNow = object.rotation.y;
  moved.push(object);
  return places;
}

function displace(object: Object3D): void {
  const places = startMoving(object);
  if (!places) return;
  way.subVectors(places.now, places.before).multiplyScalar(alpha - 1);
  object.position.add(way);
  if (object !== stage.player) return;
  shift.copy(way);
  const turn = places.headingNow - places.headingBefore;
  // The short way round.
  object.rotation.y += shortTurn(turn) * (alpha - 1);
}

/**
 * Far raiders and bosses move only on every third step. They are drawn at their
 * mean place over the last three, which glides evenly however often they move.
 */
function displaceEnemy(object: Object3D): void {
  const places = startMoving(object);
  if (!places?.older) return;
  const [second, third] = places.older;
  object.position
    .multiplyScalar(alpha)
    .add(places.before)
    .add(second)
    .addScaledVector(third, 1 - alpha)
    .divideScalar(3);
}

function restoreAll(): void {
  for (const object of moved) {
    const places = object.places as Places;
    object.position.copy(places.now);
    if (object === stage.player) object.rotation.y = places.headingNow;
  }
  for (const follower of movedFollowers) {
    follower.position.x -= shift.x;
    follower.position.z -= shift.z;
  }
  moved.length = movedFollowers.length = 0;
}
