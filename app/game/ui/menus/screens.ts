/**
 * Shows the sign-in screen, the menu, or neither. Outside a run, pilots who aren't signed in only see the sign-in screen.
 * After signing in they get to the menu.
 */

import { page, setShown } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { isSignedIn } from "../../core/state/signed-in";
import { closeMenu } from "../../progression/run/menu-pause";
import { prepareSignIn } from "./sign-in";

const isShown = (element: HTMLElement) => !element.classList.contains("hidden");

export function isMenuShown(): boolean {
  return isShown(page.menu);
}

function updateScreens(): void {
  const mustSignIn = !run.gameRunning && !isSignedIn();
  const wasSigningIn = isShown(page.welcomeScreen);
  setShown(page.welcomeScreen, mustSignIn);
  if (mustSignIn && isMenuShown()) closeMenu();
  if (wasSigningIn && !mustSignIn && !run.gameRunning) ops.openMenu();

  const shell = document.getElementById("dvMenu") as HTMLElement;
  const isOpen = mustSignIn || isMenuShown();
  const hasSignInAppeared = mustSignIn && shell.dataset.mode !== "login";
  shell.dataset.mode = mustSignIn ? "login" : "deck";
  shell.classList.toggle("dv-open", isOpen);
  document.documentElement.classList.toggle("dv-menu-open", isOpen);
  // Last, because a hidden form can't get the focus.
  if (hasSignInAppeared) prepareSignIn();
}

on("ready", () => {
  updateScreens();
  window.addEventListener("viriza-account-changed", updateScreens);
});
// First, because the menu is only drawn while it is visible.
on("menuOpened", updateScreens, { order: "first" });
on("menuClosed", updateScreens);
on("runStarted", () => {
  closeMenu();
});
