/** Enter launches or resumes the run from the deck's first page, unless something there has the focus. */
import { after, ops } from "../core/operations";
import { isSignedIn } from "../core/signed-in";
import { currentDeckPage } from "./command-deck";
import { isDeckShown } from "./screens";

function onKeyDown(event: KeyboardEvent): void {
  if (event.key !== "Enter" || event.repeat || !isDeckShown() || currentDeckPage() !== "play") return;
  const focus = document.activeElement;
  if (focus && focus !== document.body && focus.tagName !== "CANVAS") return;
  if (isSignedIn()) ops.startGameFromMenu();
}

after("init", "enter-key", () => window.addEventListener("keydown", onKeyDown));
