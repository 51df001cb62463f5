/** Fullscreen keys and quitting, where the game runs in its own desktop window. */

import { hasPublicService } from "../core/browser/service-address";
import { on } from "../core/moments";
import { define, ops } from "../core/operations";

declare module "../core/operations" {
  interface Operations {
    /** Closes the desktop window. During a run, the player is asked first. */
    quitGame(): Promise<void>;
  }
}

define("quitGame", async () => {
  if (await ops.mayLeaveRun("Quit game?")) globalThis.virizaShell?.quitApp();
});

/** F11 toggles fullscreen. Escape only leaves it, and still does what it does in the game. */
async function updateFullscreen({ code, repeat }: KeyboardEvent): Promise<void> {
  if (repeat) return;
  const shell = globalThis.virizaShell;
  const isFullscreen = (await shell?.getWindowState())?.fullscreen;
  if (code === "F11" || isFullscreen) await shell?.setFullscreen(!isFullscreen);
}

on("ready", () => {
  if (!globalThis.virizaShell) return;
  // The window's own service has no other players, so the style sheet hides co-op, chat and playing on other devices.
  document.documentElement.classList.toggle("dv-solo", !hasPublicService());
  const onKey = (event: KeyboardEvent) => {
    if (event.code === "F11") event.preventDefault();
    else if (event.code !== "Escape") return;
    updateFullscreen(event).catch(() => {});
  };
  // On the window, because the game's controls stop the propagation of Escape on the document.
  window.addEventListener("keydown", onKey, { capture: true });
});
