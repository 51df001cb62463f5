/** The window's own keys and its end, where the game has a window for itself. */

import { on } from "../core/moments";
import { define, ops } from "../core/operations";

declare module "../core/operations" {
  interface Operations {
    /** Closes the game's own window, once a pilot who is flying has agreed. */
    quitGame(): Promise<void>;
  }
}

define("quitGame", async () => {
  if (await ops.mayLeaveRun("Quit game?")) globalThis.virizaShell?.quitApp();
});

/** F11 turns full screen on and off; Escape only leaves it, and does besides what it does in the game. */
async function follow({ code, repeat }: KeyboardEvent): Promise<void> {
  if (repeat) return;
  const shell = globalThis.virizaShell;
  const isFull = (await shell?.getWindowState())?.fullscreen;
  if (code === "F11" || isFull) await shell?.setFullscreen(!isFull);
}

on("ready", () => {
  if (!globalThis.virizaShell) return;
  const onKey = (event: KeyboardEvent) => {
    if (event.code === "F11") event.preventDefault();
    else if (event.code !== "Escape") return;
    follow(event).catch(() => {});
  };
  document.addEventListener("keydown", onKey, { capture: true });
});
