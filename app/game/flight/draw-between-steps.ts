/**
 * Draws everything that moves where it is between the last two steps, so that
 * motion is smooth at any display rate. What is drawn so is put back before
 * anything reads it: the rules only ever see the steps' own places.
 */
import type { Object3D } from "three";
import { clock } from "../core/clock";
import { stepFraction } from "../core/frame-loop";
import { wrap } from "../core/operations";
import { run } from "../core/run";
import { stage } from "../core/stage";
import { safeStorageGet } from "../core/storage";
import { slowedFraction } from "./slow-motion";

/** A longer way in one step is a jump, not a flight. */
const LONGEST_WAY = 2.5;

/** Where an object was before the last step, and where that step left it. */
interface Snapshot {
  step: number;
  px: number;
  py: number;
  pz: number;
  /** The heading; only the pilot's ship is turned between steps. */
  pr: number;
  cx: number;
  cy: number;
  cz: number;
  cr: number;
}

/** A player may switch it off on a device; that holds from the next start on. */
export const smooth = safeStorageGet("virizaSmoothRender") !== "0";

const snapshots = new WeakMap<Object3D, Snapshot>();
const followers = new Set<Object3D>();
/** What stands displaced during the present draw. */
const moved: Object3D[] = [];
const movedFollowers: Object3D[] = [];
const shift = { x: 0, z: 0 };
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

function forEachTracked(visit: (object: Object3D) => void): void {
  if (stage.player) visit(stage.player);
  for (const { mesh } of run.obstacles) visit(mesh);
  for (const { mesh } of run.projectiles) visit(mesh);
  for (const { mesh } of run.enemies) visit(mesh);
  for (const { mesh } of run.enemyProjectiles) visit(mesh);
  for (const { mesh } of run.coins) visit(mesh);
  for (const { mesh } of run.pickups) visit(mesh);
}

/** Notes all places; before each step that runs. */
export function snapshotPlaces(): void {
  if (!smooth) return;
  stepId++;
  forEachTracked(snapshot);
}

function snapshot(object: Object3D): void {
  let places = snapshots.get(object);
  if (!places) {
    places = { step: 0, px: 0, py: 0, pz: 0, pr: 0, cx: 0, cy: 0, cz: 0, cr: 0 };
    snapshots.set(object, places);
  }
  const { x, y, z } = object.position;
  places.step = stepId;
  places.px = x;
  places.py = y;
  places.pz = z;
  places.pr = object.rotation.y;
}

wrap("drawScene", "flight", (next) => (now) => {
  if (!smooth || !run.gameRunning) return next(now);
  try {
    displace(slowedFraction(stepFraction(), clock.now()));
    next(now);
  } finally {
    restore();
  }
});

/** −1 draws the step before, 0 the present one. */
let back = 0;

function displace(alpha: number): void {
  back = Math.min(1, Math.max(0, alpha)) - 1;
  shift.x = shift.z = 0;
  forEachTracked(displaceOne);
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

function displaceOne(object: Object3D): void {
  const places = snapshots.get(object);
  if (places?.step !== stepId) return;
  const { position, rotation } = object;
  const dx = position.x - places.px;
  const dy = position.y - places.py;
  const dz = position.z - places.pz;
  if (dx * dx + dy * dy + dz * dz > LONGEST_WAY ** 2) return;
  places.cx = position.x;
  places.cy = position.y;
  places.cz = position.z;
  position.set(position.x + dx * back, position.y + dy * back, position.z + dz * back);
  if (object === stage.player) {
    const turn = rotation.y - places.pr;
    places.cr = rotation.y;
    // The short way round.
    rotation.y += Math.atan2(Math.sin(turn), Math.cos(turn)) * back;
    shift.x = dx * back;
    shift.z = dz * back;
  }
  moved.push(object);
}

function restore(): void {
  for (const object of moved) {
    const places = snapshots.get(object) as Snapshot;
    object.position.set(places.cx, places.cy, places.cz);
    if (object === stage.player) object.rotation.y = places.cr;
  }
  for (const follower of movedFollowers) {
    follower.position.x -= shift.x;
    follower.position.z -= shift.z;
  }
  moved.length = movedFollowers.length = 0;
}
