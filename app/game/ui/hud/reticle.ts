/** The reticle in place of the pointer while flying, and the aim that follows from where the pointer is. */

import { isManualTarget } from "../../combat/flight/controls/manual-target";
import { setHudText } from "../../core/browser/page-elements";
import { isPlaying } from "../../core/loop/run-clock";
import { define } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { clamp } from "../../core/values/rounding";
import { cursorVisual } from "./pointer-aim";

declare module "../../core/operations" {
  interface Operations {
    /** Adds the reticle once. */
    installCustomCursor(): void;
    /** Draws the reticle where the pointer is; every frame. */
    updateCustomCursorVisual(now: number): void;
    /** Takes the pointer's place on the page as the aim: -1 to 1 across the scene, x to the right and z to the top. */
    updateAimFromClientPoint(x: number, y: number): void;
  }
}

/** Half the reticle's width in pixels. */
const HALF = 23;

let reticle: HTMLElement | null = null;
let label: HTMLElement | null = null;

define("installCustomCursor", () => {
  if (reticle) return;
  reticle = document.createElement("div");
  reticle.className = "viriza-custom-cursor-reticle";
  reticle.ariaHidden = "true";
  label = document.createElement("span");
  reticle.append(document.createElement("i"), label);
  document.body.append(reticle);
});

define("updateCustomCursorVisual", (now) => {
  if (!reticle || !isPlaying()) return;
  const { targetX, targetY, down, visible } = cursorVisual;
  const locked = isManualTarget(run.lockedCombatTarget);
  const over = cursorVisual.hoverTarget;
  const scale = (down ? 0.88 : 1) * (1 + 0.035 * Math.sin(0.006 * now));
  reticle.style.transform = `translate(${targetX - HALF}px, ${targetY - HALF}px) scale(${scale.toFixed(3)})`;
  const { classList } = reticle;
  classList.toggle("visible", visible);
  classList.toggle("down", down);
  classList.toggle("locked", locked);
  classList.toggle("hover-target", over);
  setHudText(label, locked ? "LOCKED" : over ? "TARGET" : "");
});

define("updateAimFromClientPoint", (x, y) => {
  cursorVisual.targetX = x;
  cursorVisual.targetY = y;
  cursorVisual.visible = true;
  if (!stage.canvas || !run.aimTarget) return;
  const { left, top, width, height } = stage.canvas.getBoundingClientRect();
  run.aimTarget.set(clamp((2 * (x - left)) / width - 1, -1, 1), 0, clamp(1 - (2 * (y - top)) / height, -1, 1));
});
