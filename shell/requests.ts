/** What the page may ask of the shell. Only the page itself gets it done; everybody else, a frame within it too, is refused. */
import type { PageRequest, ShellWindow } from "./host.ts";

function trustedSender({ window, frame }: PageRequest, trusted: ShellWindow | undefined): boolean {
  return window === trusted && !window.isClosed && frame === window.mainFrame;
}

interface Row {
  refusal: unknown;
  answer(window: ShellWindow, argument: unknown): unknown;
}

/** `openExternal` opens a link in the system's browser if the game may do that. */
export function createAnswers(openExternal: (link: unknown) => boolean) {
  const rows = new Map<string, Row>([
    ["quitApp", { refusal: null, answer: (window) => window.close() }],
    ["openExternal", { refusal: false, answer: (_, link) => openExternal(link) }],
    ["getWindowState", { refusal: { fullscreen: false, resizable: false }, answer: (window) => window.getState() }],
    [
      "setFullscreen",
      {
        refusal: false,
        async answer(window, wanted) {
          await window.setFullscreen(Boolean(wanted));
          return (await window.getState()).fullscreen;
        },
      },
    ],
    [
      "setResizable",
      {
        refusal: false,
        async answer(window, wanted) {
          await window.setResizable(Boolean(wanted));
          return (await window.getState()).resizable;
        },
      },
    ],
    // The game is started from its folder, and there a new version comes by other ways.
    ["getUpdate", { refusal: null, answer: () => null }],
    ["installUpdate", { refusal: false, answer: () => false }],
  ]);

  return (request: PageRequest, trusted: ShellWindow | undefined): unknown => {
    const row = rows.get(request.name);
    return trustedSender(request, trusted) ? row?.answer(request.window, request.argument) : row?.refusal;
  };
}
