/** The pilot points at a target: a click or a tap locks it, also when it lands a little beside. */
import { type Object3D, Raycaster, Vector2, Vector3 } from "three";
import { speak } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { isPlaying } from "../../core/loop/run-clock";
import { define, ops } from "../../core/operations";
import { services } from "../../core/services";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { emitShockwave } from "../../engine/effects/emitters";
import { getSelectableCombatTargets } from "../threats/targets";

declare module "../../core/operations" {
  interface Operations {
    /** The target under the pointer, or the nearest one close to it. */
    findTargetFromMouseEvent(event: MouseEvent): CombatTarget | null;
    /** Locks the target under the pointer. */
    lockCombatTargetWithMouse(event: MouseEvent): void;
  }
}

/** How far beside a target a pointer still picks it, in pixels. */
const MOUSE_REACH = 55;
const TOUCH_REACH = 70;
const LOCK_MS = 15_000;

const onScreen = new Vector3();

define("findTargetFromMouseEvent", (event) => {
  const frame = stage.canvas.getBoundingClientRect();
  const [x, y] = [event.clientX - frame.left, event.clientY - frame.top];
  const targets = getSelectableCombatTargets();
  const reach = (event as PointerEvent).pointerType === "touch" ? TOUCH_REACH : MOUSE_REACH;
  return pickByRay(targets, x / frame.width, y / frame.height) ?? pickNearest(targets, x, y, frame, reach);
});

/** The first target whose look lies under this share of the canvas's width and height. */
function pickByRay(targets: readonly CombatTarget[], x: number, y: number): CombatTarget | null {
  run.targetMouseNdc ??= new Vector2();
  if (!run.targetRaycaster) {
    run.targetRaycaster = new Raycaster();
    // Parts that are drawn in batches stand on a layer of their own.
    run.targetRaycaster.layers.enableAll();
  }
  run.targetRaycaster.setFromCamera(run.targetMouseNdc.set(2 * x - 1, 1 - 2 * y), stage.camera);
  const [hit] = run.targetRaycaster.intersectObjects(targets.map(({ mesh }) => mesh));
  for (let node: Object3D | null = hit?.object ?? null; node; node = node.parent) {
    const target = targets.find(({ mesh }) => mesh === node);
    if (target) return target;
  }
  return null;
}

function pickNearest(
  targets: readonly CombatTarget[],
  x: number,
  y: number,
  { width, height }: DOMRect,
  reach: number,
): CombatTarget | null {
  let best: CombatTarget | null = null;
  let bestDistance = reach;
  for (const target of targets) {
    onScreen.copy(target.mesh.position).project(stage.camera);
    if (onScreen.z > 1) continue;
    const distance = Math.hypot(((onScreen.x + 1) / 2) * width - x, ((1 - onScreen.y) / 2) * height - y);
    if (distance >= bestDistance) continue;
    best = target;
    bestDistance = distance;
  }
  return best;
}

define("lockCombatTargetWithMouse", (event) => {
  if (!isPlaying()) return;
  const target = ops.findTargetFromMouseEvent(event);
  if (target) lockTarget(target);
  else speak("No target under cursor.", 650);
});

function lockTarget(target: CombatTarget): void {
  run.lockedCombatTarget = target;
  run.targetLockUntil = clock.now() + LOCK_MS;
  const kind = target.type === undefined ? "Enemy" : target.type === "viriza" ? "Viriza" : "Hazard";
  speak(`${kind} target locked.`, 900);
  emitShockwave(target.mesh.position, 0x49f5ff);
}

/** Locks the target under a finger; true when it took one. */
export function selectCombatTargetFromTouch(event: PointerEvent): boolean {
  if (event.pointerType !== "touch" || !isPlaying()) return false;
  const target = ops.findTargetFromMouseEvent(event);
  if (!target) return false;
  const controls = services.VirizaControlsV107;
  if (controls) return controls.setManualTarget(target, "touch");
  lockTarget(target);
  return true;
}

exposeToConsole({ selectCombatTargetFromTouch });
