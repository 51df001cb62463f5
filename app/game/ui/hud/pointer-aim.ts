/** Mouse and touch input on the scene: moves the aim point and the reticle, and picks targets. */

import { findTargetFromMouseEvent } from "../../combat/threats/target-under-pointer";
import { selectCombatTargetFromTouch } from "../../combat/weapons/target-pick";
import { exposeToConsole } from "../../core/console-names";
import { isPlaying } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { clamp } from "../../core/values/math";

/** State of the reticle. The position is in window pixels. */
export const cursorVisual = {
  targetX: 0,
  targetY: 0,
  down: false,
  hoverTarget: false,
};

function updateCustomCursorTarget({ clientX, clientY }: PointerEvent): void {
  cursorVisual.targetX = clientX;
  cursorVisual.targetY = clientY;
}

function setCustomCursorDown(down: boolean): void {
  cursorVisual.down = down;
}

/** Sets the aim from a position on the page. The aim is -1 to 1 across the scene, x to the right and z upwards. */
function updateAimFromClientPoint(x: number, y: number): void {
  cursorVisual.targetX = x;
  cursorVisual.targetY = y;
  if (!stage.canvas || !run.aimTarget) return;
  const { left, top, width, height } = stage.canvas.getBoundingClientRect();
  run.aimTarget.set(clamp((2 * (x - left)) / width - 1, -1, 1), 0, clamp(1 - (2 * (y - top)) / height, -1, 1));
}

/** For a mouse or a pen. */
function onPointerAim(event: PointerEvent): void {
  updateAimFromClientPoint(event.clientX, event.clientY);
  cursorVisual.hoverTarget = isPlaying() && findTargetFromMouseEvent(event) !== null;
}

function onTouchAim(event: TouchEvent): void {
  if (event.cancelable) event.preventDefault();
  const touch = event.touches[0] ?? event.changedTouches[0];
  if (touch) updateAimFromClientPoint(touch.clientX, touch.clientY);
}

/** Aims. During a run the left button also locks a target, and the right button releases it. */
function onCanvasPress(event: PointerEvent): void {
  if (event.pointerType === "touch") {
    updateAimFromClientPoint(event.clientX, event.clientY);
    if (isPlaying()) selectCombatTargetFromTouch(event);
    return;
  }
  onPointerAim(event);
  if (!isPlaying()) return;
  if (event.button === 0) ops.lockCombatTargetWithMouse(event);
  if (event.button === 2) ops.clearCombatTargetLock();
}

export function bindPointer(canvas: HTMLCanvasElement): void {
  cursorVisual.targetX = window.innerWidth / 2;
  cursorVisual.targetY = window.innerHeight / 2;

  canvas.addEventListener(
    "pointermove",
    (event) => {
      if (event.pointerType === "touch") updateAimFromClientPoint(event.clientX, event.clientY);
      else onPointerAim(event);
    },
    { passive: true },
  );
  canvas.addEventListener("pointerdown", onCanvasPress);
  canvas.addEventListener("touchstart", onTouchAim, { passive: false });
  canvas.addEventListener("touchmove", onTouchAim, { passive: false });
  canvas.addEventListener("contextmenu", (event) => event.preventDefault());

  document.addEventListener("pointermove", updateCustomCursorTarget, { passive: true });
  document.addEventListener("pointerdown", () => setCustomCursorDown(true), { passive: true });
  document.addEventListener("pointerup", () => setCustomCursorDown(false), { passive: true });
  document.addEventListener("pointercancel", () => setCustomCursorDown(false), { passive: true });
}

exposeToConsole({ updateAimFromClientPoint });
