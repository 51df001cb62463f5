/** Enter launches or resumes the run from the deck's first page, unless something there has the focus. */
import { after, ops } from "../core/operations";
import { isSignedIn } from "../core/signed-in";
import { currentDeckPage } from "./command-deck";
import { isDeckShown } from "./screens";

/** What Enter has just pressed there. */
let pressed: Element | null = null;

function onKeyDown(event: KeyboardEvent): void {
  if (event.key !== "Enter") pressed = null;
  if (event.key !== "Enter" || event.repeat || !isDeckShown() || currentDeckPage() !== "play") return;
  const focus = document.activeElement;
  if (focus && focus !== document.body && focus.tagName !== "CANVAS") {
    pressed = focus;
    return;
  }
  // The last coins are spent, and the button has lost the focus: who presses it once more wants no run.
  if (pressed?.matches(":disabled") && pressed.checkVisibility()) return;
  if (isSignedIn()) ops.startGameFromMenu();
}

after("init", "enter-key", () => {
  window.addEventListener("keydown", onKeyDown);
  // Whoever has clicked since then, perhaps for a run, means a new press.
  window.addEventListener("pointerdown", () => {
    pressed = null;
  });
});
