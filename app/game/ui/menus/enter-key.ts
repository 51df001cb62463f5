/** Enter launches or resumes the run from the deck's first page, unless something there has the focus. */

import { notePressed, pressedOut } from "../../combat/flight/controls/menu-focus";
import { on } from "../../core/moments";
import { isSignedIn } from "../../core/state/signed-in";
import { startGameFromMenu } from "../../progression/run/start-run";
import { currentMenuPage } from "./menu";
import { isMenuShown } from "./screens";

function onKeyDown(event: KeyboardEvent): void {
  if (event.key !== "Enter") notePressed();
  if (event.key !== "Enter" || event.repeat || !isMenuShown() || currentMenuPage() !== "play") return;
  const focus = document.activeElement as HTMLElement | null;
  if (focus && focus !== document.body && focus.tagName !== "CANVAS") {
    notePressed(focus);
    return;
  }
  // The last coins are spent, and the button has lost the focus: who presses it once more wants no run.
  if (isSignedIn() && !pressedOut()) startGameFromMenu();
}

on("ready", () => {
  window.addEventListener("keydown", onKeyDown);
  // Whoever has clicked since then, perhaps for a run, means a new press.
  window.addEventListener("pointerdown", () => notePressed());
});
