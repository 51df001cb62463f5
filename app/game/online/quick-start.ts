/**
 * A newcomer flies without being asked for anything: once the page can be seen, a guest pilot is made and the first run
 * begins. Escape before that, or a service that does not answer, leaves the sign-in as it is.
 */
import { isFreshDevice } from "../core/browser/fresh-device";
import { on } from "../core/moments";
import { services } from "../core/services";
import { hasNoPilot, playAsGuest } from "./account/guest-entry";
import { hasInvite } from "./coop/invite";

/** The sign-in shows again when no run goes after so many ms. */
const PATIENCE_MS = 12_000;

const CLASS = "dv-quickstart";

on("ready", () => {
  if (!isFreshDevice() || !hasNoPilot() || services.virizaY8) return;
  // Menus stay out of sight meanwhile.
  document.documentElement.classList.add(CLASS);
  window.addEventListener("keydown", giveUp, { capture: true });
});

let note: HTMLElement | undefined;

function stop(): void {
  document.documentElement.classList.remove(CLASS);
  window.removeEventListener("keydown", giveUp, { capture: true });
  note?.remove();
}

function giveUp({ key }: KeyboardEvent): void {
  if (key === "Escape") stop();
}

on("bootEnded", () => {
  if (!document.documentElement.classList.contains(CLASS)) return;
  window.removeEventListener("keydown", giveUp, { capture: true });
  note = document.createElement("p");
  note.id = "dvQuickStart";
  note.role = "status";
  const isInvited = hasInvite();
  note.textContent = isInvited ? "Joining your squad…" : "Launching your first flight…";
  document.body.append(note);
  setTimeout(stop, PATIENCE_MS);
  playAsGuest().then((isSignedIn) => (isSignedIn && !isInvited) || stop(), stop);
});

on("runStarted", () => {
  stop();
});
