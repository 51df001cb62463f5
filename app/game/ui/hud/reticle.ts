/** Draws the reticle, which replaces the mouse pointer during the fight. */

import { isManualTarget } from "../../combat/flight/controls/manual-target";
import { setHudText } from "../../core/browser/page-elements";
import { exposeToConsole } from "../../core/console-names";
import { isPlaying } from "../../core/loop/run-clock";
import { run } from "../../core/state/run";
import { cursorVisual } from "./pointer-aim";

/** In pixels. */
const HALF_SIZE = 23;

let reticle: HTMLElement | null = null;
let label: HTMLElement | null = null;

/** Adds the reticle to the page, once. */
export function installCustomCursor(): void {
  if (reticle) return;
  reticle = document.createElement("div");
  reticle.className = "viriza-custom-cursor-reticle";
  reticle.ariaHidden = "true";
  label = document.createElement("span");
  reticle.append(document.createElement("i"), label);
  document.body.append(reticle);
}

/** Moves the reticle to the pointer. Called every frame. */
export function updateCustomCursorVisual(): void {
  if (!reticle || !isPlaying()) return;
  const { targetX, targetY, down, hoverTarget } = cursorVisual;
  const locked = isManualTarget(run.lockedCombatTarget);
  reticle.style.translate = `${targetX - HALF_SIZE}px ${targetY - HALF_SIZE}px`;
  const { classList } = reticle;
  classList.toggle("down", down);
  classList.toggle("locked", locked);
  classList.toggle("hover-target", hoverTarget);
  setHudText(label, locked ? "LOCKED" : hoverTarget ? "TARGET" : "");
}

exposeToConsole({ installCustomCursor, updateCustomCursorVisual });
