/**
 * Draws moving objects between their last two simulated positions, so that motion is smooth at any frame rate. The
 * positions are restored right after drawing: game rules never see an interpolated one.
 */
import { type Object3D, Vector3 } from "three";
import { safeStorageGet } from "../../core/browser/storage";
import { stepFraction } from "../../core/loop/frame-loop";
import { wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { clamp01, wrapAngle } from "../../core/values/math";
import { slowedFraction } from "./slow-motion";

/** An object that moves farther than this in one step has jumped, and isn't interpolated. */
const MAX_STEP_DISTANCE = 2.5;

/** An object's positions before and after the last step. */
class StepPositions {
  step = 0;
  readonly before = new Vector3();
  headingBefore = 0;
  readonly now = new Vector3();
  headingNow = 0;
  /** Positions one and two steps earlier than `before`; only for enemies. */
  older: [Vector3, Vector3] | null = null;
}

/** Players can turn it off on a device; that takes effect when the page is loaded again. */
export const smooth = safeStorageGet("virizaSmoothRender") !== "0";

/** The positions are stored on the object itself: every object in play is looked up twice per step. */
type Tracked = Object3D & { stepPositions?: StepPositions };

const followers = new Set<Object3D>();
/** Objects that are displaced while the frame is drawn. */
const displaced: Tracked[] = [];
const displacedFollowers: Object3D[] = [];
/** Offset of the ship's drawn position from its real one. */
const shipOffset = new Vector3();
const offset = new Vector3();
/** How much of a step has passed since the last one, 0 to 1. */
let alpha = 0;
let stepId = 0;
const diagnostics = { alpha: 0, count: 0, playerShift: 0, frames: 0 };

/** Draws an object with the ship's offset, although it isn't a child of the ship. */
export function addFollower(object: Object3D): void {
  followers.add(object);
}

export function removeFollower(object: Object3D): void {
  followers.delete(object);
}

/** Figures about the last frame. */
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

/** Stores all positions. Call it before each simulation step. */
export function storePositions(): void {
  if (!smooth) return;
  stepId++;
  forEachTracked(storePosition, storeEnemyPosition);
}

function storePosition(object: Tracked): StepPositions {
  object.stepPositions ??= new StepPositions();
  const { stepPositions } = object;
  stepPositions.step = stepId;
  stepPositions.before.copy(object.position);
  stepPositions.headingBefore = object.rotation.y;
  return stepPositions;
}

function storeEnemyPosition(object: Tracked): void {
  const known = object.stepPositions;
  if (known?.older && known.step === stepId - 1 && !isJump(known.before, object.position)) {
    const [second, third] = known.older;
    third.copy(second);
    second.copy(known.before);
    storePosition(object);
  } else {
    storePosition(object).older = [object.position.clone(), object.position.clone()];
  }
}

function isJump(from: Vector3, to: Vector3): boolean {
  return from.distanceToSquared(to) > MAX_STEP_DISTANCE ** 2;
}

wrap("drawScene", "render-interpolation", (next) => (now) => {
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
  shipOffset.set(0, 0, 0);
  forEachTracked(displace, displaceEnemy);
  if (shipOffset.x || shipOffset.z) {
    for (const follower of followers) {
      if (!follower.parent) continue;
      follower.position.x += shipOffset.x;
      follower.position.z += shipOffset.z;
      displacedFollowers.push(follower);
    }
  }
  diagnostics.alpha = alpha;
  diagnostics.count = displaced.length;
  diagnostics.playerShift = Math.hypot(shipOffset.x, shipOffset.z);
  diagnostics.frames++;
}

/**
 * Stores an object's real position before it is displaced. Returns null for new objects and for those that have jumped.
 */
function startDisplacing(object: Tracked): StepPositions | null {
  const { stepPositions } = object;
  if (stepPositions?.step !== stepId || isJump(stepPositions.before, object.position)) return null;
  stepPositions.now.copy(object.position);
  stepPositions.headingNow = object.rotation.y;
  displaced.push(object);
  return stepPositions;
}

function displace(object: Object3D): void {
  const positions = startDisplacing(object);
  if (!positions) return;
  offset.subVectors(positions.now, positions.before).multiplyScalar(alpha - 1);
  object.position.add(offset);
  if (object !== stage.player) return;
  shipOffset.copy(offset);
  object.rotation.y += wrapAngle(positions.headingNow - positions.headingBefore) * (alpha - 1);
}

/**
 * Distant raiders and bosses only move on every third step. Enemies are therefore drawn at their average position over
 * the last three steps, which moves evenly in any case.
 */
function displaceEnemy(object: Object3D): void {
  const positions = startDisplacing(object);
  if (!positions?.older) return;
  const [second, third] = positions.older;
  object.position
    .multiplyScalar(alpha)
    .add(positions.before)
    .add(second)
    .addScaledVector(third, 1 - alpha)
    .divideScalar(3);
}

function restoreAll(): void {
  for (const object of displaced) {
    const positions = object.stepPositions as StepPositions;
    object.position.copy(positions.now);
    if (object === stage.player) object.rotation.y = positions.headingNow;
  }
  for (const follower of displacedFollowers) {
    follower.position.x -= shipOffset.x;
    follower.position.z -= shipOffset.z;
  }
  displaced.length = displacedFollowers.length = 0;
}
