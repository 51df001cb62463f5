/**
 * Which menu lies over the game: the sign-in, the command deck, or none. Outside a run nobody goes further than the
 * sign-in without an account; whoever has signed in finds the deck.
 */

import { page, setShown } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { isSignedIn } from "../../core/state/signed-in";
import { closeMenu } from "../../progression/run/menu-pause";
import { welcomePilot } from "./sign-in";

const isShown = (element: HTMLElement) => !element.classList.contains("hidden");

export function isMenuShown(): boolean {
  return isShown(page.menu);
}

function follow(): void {
  const mustSignIn = !run.gameRunning && !isSignedIn();
  const wasSigningIn = isShown(page.welcomeScreen);
  setShown(page.welcomeScreen, mustSignIn);
  if (mustSignIn && isMenuShown()) closeMenu();
  if (wasSigningIn && !mustSignIn && !run.gameRunning) ops.openMenu();

  const shell = document.getElementById("dvMenu") as HTMLElement;
  const isOpen = mustSignIn || isMenuShown();
  const isNews = mustSignIn && shell.dataset.mode !== "login";
  shell.dataset.mode = mustSignIn ? "login" : "deck";
  shell.classList.toggle("dv-open", isOpen);
  document.documentElement.classList.toggle("dv-menu-open", isOpen);
  // A card that is still hidden cannot take the cursor.
  if (isNews) welcomePilot();
}

on("ready", () => {
  follow();
  window.addEventListener("viriza-account-changed", follow);
});
on("menuOpened", follow);
on("menuClosed", follow);
on("runStarted", () => {
  closeMenu();
});
