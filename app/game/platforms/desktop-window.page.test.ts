/** The game with a shell that only remembers whether the window is in fullscreen. */
import { beforeAll, expect, test } from "vitest";
import { startRun } from "../../../test/fight";
import { openGame } from "../../../test/open-game";
import type { DesktopShell } from "../core/browser/desktop-shell";
import { run } from "../core/state/run";
import { stage } from "../core/state/stage";

const state = { fullscreen: false, resizable: true };

beforeAll(async () => {
  // Must be set before the game opens, because the fullscreen keys get their listener at "ready"
  // only if a shell exists by then.
  globalThis.virizaShell = {
    getWindowState: async () => ({ ...state }),
    setFullscreen: async (wanted) => (state.fullscreen = Boolean(wanted)),
    onWindowStateChanged: () => () => {},
    onUpdateReady: () => () => {},
  } as Partial<DesktopShell> as DesktopShell;
  await openGame();
});

test("F11 opens fullscreen, and Escape leaves it and pauses the run", async () => {
  startRun(1);
  const press = (code: string) =>
    stage.canvas.dispatchEvent(new KeyboardEvent("keydown", { code, key: code, bubbles: true, cancelable: true }));
  press("F11");
  // Polled, because the key handler first awaits the window's state and only then switches it,
  // here from false to true.
  await expect.poll(() => state.fullscreen).toBeTruthy();
  expect(run.menuOpen).toBe(false);
  // Fullscreen is on now, so the handler asks for false. It lets the event through, and the same
  // press also opens the menu.
  press("Escape");
  await expect.poll(() => state.fullscreen).toBeFalsy();
  expect(run.menuOpen).toBe(true);
});
