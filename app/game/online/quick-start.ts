/**
 * Newcomers start playing without any questions: once the page is visible, they are signed in as guests and the first
 * run starts. If they press Escape before that, or the service doesn't respond, the sign-in card shows as usual.
 */
import { isFreshDevice } from "../core/browser/fresh-device";
import { on } from "../core/moments";
import { services } from "../core/services";
import { hasNoPilot, playAsGuest } from "./account/guest-sign-in";
import { hasInvite } from "./coop/invite";

/** If no run has started after this long, the sign-in card shows again. */
const TIMEOUT_MS = 12_000;

const CLASS = "dv-quickstart";

on("ready", () => {
  if (!isFreshDevice() || !hasNoPilot() || services.virizaY8) return;
  // Hides the menus until the first run has started.
  document.documentElement.classList.add(CLASS);
  window.addEventListener("keydown", cancelOnEscape, { capture: true });
});

let message: HTMLElement | undefined;

function stop(): void {
  document.documentElement.classList.remove(CLASS);
  window.removeEventListener("keydown", cancelOnEscape, { capture: true });
  message?.remove();
}

function cancelOnEscape({ key }: KeyboardEvent): void {
  if (key === "Escape") stop();
}

on("bootEnded", () => {
  if (!document.documentElement.classList.contains(CLASS)) return;
  window.removeEventListener("keydown", cancelOnEscape, { capture: true });
  message = document.createElement("p");
  message.id = "dvQuickStart";
  message.role = "status";
  const isInvited = hasInvite();
  message.textContent = isInvited ? "Joining your squad…" : "Launching your first flight…";
  document.body.append(message);
  setTimeout(stop, TIMEOUT_MS);
  playAsGuest().then((isSignedIn) => (isSignedIn && !isInvited) || stop(), stop);
});

on("runStarted", () => {
  stop();
});
