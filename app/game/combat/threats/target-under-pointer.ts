/** Finds the target that the pilot points at with the mouse or a finger. */
import { type Object3D, Raycaster, Vector2, Vector3 } from "three";
import { exposeToConsole } from "../../core/console-names";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { getSelectableCombatTargets } from "./targets";

/** A pointer this far beside a target still picks it, in pixels. */
const MOUSE_REACH = 55;
const TOUCH_REACH = 70;

/** The target under the pointer, or else the nearest one within reach. */
export function findTargetFromMouseEvent(event: MouseEvent): CombatTarget | null {
  const frame = stage.canvas.getBoundingClientRect();
  const [x, y] = [event.clientX - frame.left, event.clientY - frame.top];
  const targets = getSelectableCombatTargets();
  const reach = (event as PointerEvent).pointerType === "touch" ? TOUCH_REACH : MOUSE_REACH;
  return pickByRay(targets, x / frame.width, y / frame.height) ?? pickNearest(targets, x, y, frame, reach);
}

/** The first target whose mesh is hit by a ray through this point; `x` and `y` are shares of the canvas's size. */
function pickByRay(targets: readonly CombatTarget[], x: number, y: number): CombatTarget | null {
  run.targetMouseNdc ??= new Vector2();
  if (!run.targetRaycaster) {
    run.targetRaycaster = new Raycaster();
    // Batched parts are on a layer of their own.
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

const onScreen = new Vector3();

function pickNearest(
  targets: readonly CombatTarget[],
  x: number,
  y: number,
  { width, height }: DOMRect,
  reach: number,
): CombatTarget | null {
  let nearest: CombatTarget | null = null;
  let nearestDistance = reach;
  for (const target of targets) {
    onScreen.copy(target.mesh.position).project(stage.camera);
    if (onScreen.z > 1) continue; // behind the camera
    const distance = Math.hypot(((onScreen.x + 1) / 2) * width - x, ((1 - onScreen.y) / 2) * height - y);
    if (distance >= nearestDistance) continue;
    nearest = target;
    nearestDistance = distance;
  }
  return nearest;
}

exposeToConsole({ findTargetFromMouseEvent });
