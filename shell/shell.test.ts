/*
 * These tests run the shell's pure rules without a real browser: which links may open, how large
 * the window starts, and which page requests are answered. The request tests go through one shared
 * `handleRequest`, made with a link opener that reports success for whatever it gets. Each case
 * builds its own fake windows, so no state carries over between cases.
 */
import { expect, test } from "vitest";
import { isAllowedExternalUrl } from "./allowed-links.ts";
import { createRequestHandler } from "./page-requests.ts";
import type { PageRequest, ShellWindow } from "./shell-window.ts";
import { windowSize } from "./window-size.ts";

test.each([
  ["https://trusted.example/pay?for=ship#now", true],
  ["https://a.b.TRUSTED.example/", true],
  ["http://trusted.example/", false],
  ["https://eviltrusted.example/", false],
  ["https://trusted.example.evil.example/", false],
  ["https://trusted.example@evil.example/", false],
  ["file:///etc/passwd", false],
  ["trusted.example", false],
  [undefined, false],
])("the link %s opens: %s", (link, opens) => {
  expect(isAllowedExternalUrl(link, ["trusted.example"])).toBe(opens);
});

test.each([
  [1280, 720, [1178, 662], [960, 560], true],
  [2560, 1440, [1440, 900], [960, 560], false],
  [700, 450, [800, 500], [700, 450], true],
])("on %d × %d the window opens as %j, at least %j, maximised: %s", (width, height, start, minSize, isMaximized) => {
  // At 1280 × 720 the start is 92% of the screen: 1177.6 rounds to 1178 and 662.4 to 662. At 2560
  // × 1440 the caps of 1440 and 900 apply. At 700 × 450 the floors win, so `start` is larger than
  // the screen while `minSize` shrinks to it.
  const size = windowSize({ width, height });
  expect([Object.values(size.start), Object.values(size.minSize), size.isMaximized]).toEqual([
    start,
    minSize,
    isMaximized,
  ]);
});

/** A window that records what was done to it. */
function fakeWindow() {
  const state = { fullscreen: false, resizable: true };
  const window = {
    isClosed: false,
    mainFrame: "main",
    close: () => Object.assign(window, { isClosed: true }),
    // Returns a copy, so a state that a test already holds doesn't change with later calls.
    getState: async () => ({ ...state }),
    setFullscreen: async (wanted: boolean) => void Object.assign(state, { fullscreen: wanted }),
    setResizable: async (wanted: boolean) => void Object.assign(state, { resizable: wanted }),
  };
  return window as unknown as ShellWindow;
}

const handleRequest = createRequestHandler(() => true);

test.each([
  ["getWindowState", undefined, { fullscreen: false, resizable: true }, { fullscreen: false, resizable: false }],
  ["setFullscreen", "yes", true, false],
  ["setResizable", true, true, false],
  ["openExternal", "https://trusted.example/", true, false],
  ["getUpdate", undefined, null, null],
  ["installUpdate", undefined, false, false],
  ["toString", undefined, undefined, undefined],
])("%s only works for the window's own page", async (name, argument, answered, refused) => {
  const [window, other, closed] = [fakeWindow(), fakeWindow(), fakeWindow()];
  closed.close();
  // Unless a case overrides something, the request comes from the trusted window's main frame.
  const ask = (request: Partial<PageRequest>, trusted: ShellWindow | undefined = window) =>
    handleRequest({ name, argument, window, frame: "main", ...request }, trusted);

  expect(await ask({ frame: "within" })).toEqual(refused);
  expect(await ask({ window: other })).toEqual(refused);
  // The closed window is also the trusted one here, so being closed is the only reason to refuse.
  expect(await ask({ window: closed }, closed)).toEqual(refused);
  // Must come before the accepted request, which may change the state.
  expect(await window.getState()).toEqual({ fullscreen: false, resizable: true });
  expect(await ask({})).toEqual(answered);
});

test("only the page itself can quit the game", () => {
  const window = fakeWindow();
  // Neither call is awaited, so the handler has to close the window synchronously.
  handleRequest({ name: "quitApp", window, frame: "within" }, window);
  expect(window.isClosed).toBe(false);
  handleRequest({ name: "quitApp", window, frame: "main" }, window);
  expect(window.isClosed).toBe(true);
});
