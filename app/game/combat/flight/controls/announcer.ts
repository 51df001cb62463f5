/** Feedback from the controls for screen readers, in a live region of its own. */
import { setHudText } from "../../../core/browser/page-elements";

let region: HTMLElement | undefined;

export function installAnnouncer(): void {
  region = document.createElement("div");
  region.id = "virizaV107Announcer";
  region.className = "sr-only";
  region.role = "status";
  region.ariaLive = "polite";
  region.ariaAtomic = "true";
  document.body.append(region);
}

export function announce(message: string): void {
  if (!region || !message) return;
  region.textContent = "";
  // A repeated message is only spoken again if the region was empty in between.
  setTimeout(() => setHudText(region, message), 20);
}

/** Writes the status line of the Flight Controls panel. */
export function setControlsStatus(message: string, isSpoken = false): void {
  setHudText(document.getElementById("virizaV107ControlsStatus"), message);
  if (isSpoken) announce(message);
}
