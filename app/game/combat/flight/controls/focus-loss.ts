/** Whoever looks away loses nothing: the ship stops, and the run pauses unless the pilot wants otherwise. */
import { ops } from "../../../core/operations";
import { announce } from "./announcer";
import { settings } from "./bindings";
import { clearMovement } from "./held-keys";
import { canControlGameplay } from "./trigger";

let windowFocused = true;

export function watchFocus(): void {
  windowFocused = document.hasFocus();
  const regain = () => {
    windowFocused = true;
  };
  window.addEventListener("focus", regain);
  document.addEventListener("pointerdown", regain, { capture: true });
  window.addEventListener("blur", pauseForFocusLoss);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) pauseForFocusLoss();
    else if (document.hasFocus()) regain(); // some windows come back without another word
  });
}

function pauseForFocusLoss(): void {
  clearMovement();
  // A hidden window tells of it twice.
  if (!settings.pauseOnBlur || !windowFocused) return;
  windowFocused = false;
  if (!canControlGameplay()) return;
  ops.toggleMenu();
  announce("Run paused because the game lost focus.");
}
