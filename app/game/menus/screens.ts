/**
 * Which menu lies over the game: the sign-in, the command deck, or none. It follows from whether a pilot is signed in,
 * whether a run is going and whether the deck is open; nobody shows the sign-in by hand.
 */
import { after, ops } from "../core/operations";
import { page, setShown } from "../core/page-elements";
import { run } from "../core/run";
import { services } from "../core/services";
import { focusSignIn } from "./sign-in";

/** Without the online room there is nobody to sign in with, and the game plays all the same. */
export function isSignedIn(): boolean {
  return services.virizaOnlineProfile?.authenticated() ?? true;
}

const isShown = (element: HTMLElement) => !element.classList.contains("hidden");

export function isDeckShown(): boolean {
  return isShown(page.menu);
}

function follow(): void {
  const deck = isDeckShown();
  const wasSigningIn = isShown(page.welcomeScreen);
  const mustSignIn = !isSignedIn() && (deck || !run.gameRunning);
  setShown(page.welcomeScreen, mustSignIn);
  if (mustSignIn && deck) ops.closeMenu();
  if (wasSigningIn && !mustSignIn && !run.gameRunning) ops.openMenu();

  const open = mustSignIn || isDeckShown();
  const shell = document.getElementById("dvMenu") as HTMLElement;
  const mode = mustSignIn ? "login" : "deck";
  if (open && mustSignIn && !shell.classList.contains("dv-open")) focusSignIn();
  shell.dataset.mode = mode;
  shell.classList.toggle("dv-open", open);
  document.documentElement.classList.toggle("dv-menu-open", open);
}

after("init", "menu-shell", () => {
  follow();
  // Others open and close the menus by these two alone, in the middle of what they do.
  const watcher = new MutationObserver(follow);
  for (const screen of [page.welcomeScreen, page.menu]) watcher.observe(screen, { attributeFilter: ["class"] });
  window.addEventListener("viriza-account-changed", follow);
});

after("startGame", "menu-shell", (started) => {
  if (started === true && run.menuOpen) ops.closeMenu();
  follow();
});
