/** Performs one-shot actions. All input devices go through here. */
import { Vector3 } from "three";
import { dismissTopDialog, isPageCovered, topDialog } from "../../../core/browser/dialogs";
import { page } from "../../../core/browser/page-elements";
import { clock } from "../../../core/loop/clock";
import { isPlaying } from "../../../core/loop/run-clock";
import { ops } from "../../../core/operations";
import { run } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { keyAxis } from "../ship-motion";
import { stickMovement } from "../stick-movement";
import type { ControlAction } from "./actions.data";
import { announce } from "./announcer";
import { clearMovement } from "./held-keys";
import { cancelBindingCapture } from "./key-capture";
import { cycleTarget } from "./manual-target";

/** Whether input controls the ship: a run is in progress, and no menu or dialog covers it. */
export function canControlGameplay(): boolean {
  return isPlaying() && !topDialog();
}

/** Whether the choices of a checkpoint are on the screen. */
export function isAtCheckpoint(): boolean {
  return run.rewardPause !== null && !run.menuOpen;
}

const actions: Partial<Record<ControlAction, () => boolean>> = {
  dash: triggerDash,
  ability: () => canControlGameplay() && ops.activateVirizaShipAbility(),
  cycleTarget: () => canControlGameplay() && cycleTarget(),
  clearTarget() {
    if (!canControlGameplay()) return false;
    ops.clearCombatTargetLock();
    return true;
  },
  pause: handleEscape,
};

/** Performs an action; false if it isn't possible now. Movement isn't triggered, but held (held-keys.ts). */
export function trigger(action: ControlAction): boolean {
  return actions[action]?.() ?? false;
}

const direction = new Vector3();

/** Dashes in the direction of the input, or else of the ship's movement, or else forward. */
function triggerDash(): boolean {
  if (!canControlGameplay() || !stage.player) return false;
  direction.set(keyAxis("a", "d"), 0, keyAxis("w", "s"));
  if (stickMovement.active) direction.set(stickMovement.x, 0, stickMovement.y);
  if (direction.lengthSq() < 0.01) direction.copy(run.playerVelocity).setY(0);
  if (direction.lengthSq() < 0.01) direction.set(0, 0, -1);
  const dashed = ops.tryDash(clock.now(), direction);
  if (dashed) ops.updateHud();
  return dashed;
}

/** Goes one step back: cancels a key binding, closes a dialog, the chat or the map, or opens or closes the menu during a run. */
export function handleEscape(): boolean {
  clearMovement();
  if (isPageCovered()) return true;
  if (cancelBindingCapture() || dismissTopDialog() || ops.closeChat()) return true;
  if (isAtCheckpoint()) {
    page.rewardOverlay.querySelector<HTMLElement>("button:enabled")?.focus({ preventScroll: true });
    announce("Checkpoint choices must be completed before resuming.");
    return true;
  }
  if (run.gameRunning) {
    ops.toggleMenu();
    return true;
  }
  const mapButton = document.getElementById("campaignMapCloseButton");
  if (!mapButton?.checkVisibility()) return false;
  mapButton.click();
  return true;
}
