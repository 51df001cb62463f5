/** When the window loses focus, the ship stops and the run pauses, unless the pilot has turned that off. */
import { ops } from "../../../core/operations";
import { announce } from "./announcer";
import { settings } from "./bindings";
import { clearMovement } from "./held-keys";
import { canControlGameplay } from "./trigger";

let windowFocused = true;

export function watchFocus(): void {
  windowFocused = document.hasFocus();
  const onFocus = () => {
    windowFocused = true;
  };
  window.addEventListener("focus", onFocus);
  document.addEventListener("pointerdown", onFocus, { capture: true });
  window.addEventListener("blur", pauseForFocusLoss);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) pauseForFocusLoss();
    else if (document.hasFocus()) onFocus(); // some browsers send no focus event here
  });
}

function pauseForFocusLoss(): void {
  clearMovement();
  // Hiding the window triggers both events.
  if (!settings.pauseOnBlur || !windowFocused) return;
  windowFocused = false;
  if (!canControlGameplay()) return;
  ops.toggleMenu();
  announce("Run paused because the game lost focus.");
}
