/** Enter starts or resumes a run from the Play page, unless a control has the focus. */

import { disabledAfterPress, forgetPressed, rememberPressed } from "../../combat/flight/controls/menu-focus";
import { on } from "../../core/moments";
import { services } from "../../core/services";
import { isSignedIn } from "../../core/state/signed-in";
import { startGameFromMenu } from "../../progression/run/start-run";
import { currentMenuPage } from "./menu";
import { isMenuShown } from "./screens";

function onKeyDown(event: KeyboardEvent): void {
  if (event.key !== "Enter") forgetPressed();
  if (services.virizaBootScreen?.visible()) return;
  if (event.key !== "Enter" || event.repeat || !isMenuShown() || currentMenuPage() !== "play") return;
  const focus = document.activeElement as HTMLElement | null;
  if (focus && focus !== document.body && focus.tagName !== "CANVAS") {
    rememberPressed(focus);
    return;
  }
  // If the last press has disabled its button, for example because the coins are spent, Enter was meant for it.
  if (isSignedIn() && !disabledAfterPress()) startGameFromMenu();
}

on("ready", () => {
  window.addEventListener("keydown", onKeyDown);
  window.addEventListener("pointerdown", forgetPressed);
});
