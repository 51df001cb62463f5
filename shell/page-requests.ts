/**
 * The requests that the page can send to the shell. Only the game's own page may send them; all others, including
 * iframes in it, get the refusal.
 */
import type { PageRequest, ShellWindow } from "./shell-window.ts";

function trustedSender({ window, frame }: PageRequest, trusted: ShellWindow | undefined): boolean {
  return window === trusted && !window.isClosed && frame === window.mainFrame;
}

interface RequestType {
  refusal: unknown;
  handle(window: ShellWindow, argument: unknown): unknown;
}

/**
 * Returns the handler for all requests. `openExternal` opens a link in the system's browser if the game is allowed to.
 */
export function createRequestHandler(openExternal: (link: unknown) => boolean) {
  const requestTypes = new Map<string, RequestType>([
    ["quitApp", { refusal: null, handle: (window) => window.close() }],
    ["openExternal", { refusal: false, handle: (_, link) => openExternal(link) }],
    ["getWindowState", { refusal: { fullscreen: false, resizable: false }, handle: (window) => window.getState() }],
    [
      "setFullscreen",
      {
        refusal: false,
        async handle(window, wanted) {
          await window.setFullscreen(Boolean(wanted));
          return (await window.getState()).fullscreen;
        },
      },
    ],
    [
      "setResizable",
      {
        refusal: false,
        async handle(window, wanted) {
          await window.setResizable(Boolean(wanted));
          return (await window.getState()).resizable;
        },
      },
    ],
    // The game runs from its project folder, which is updated in other ways.
    ["getUpdate", { refusal: null, handle: () => null }],
    ["installUpdate", { refusal: false, handle: () => false }],
  ]);

  return (request: PageRequest, trusted: ShellWindow | undefined): unknown => {
    const requestType = requestTypes.get(request.name);
    return trustedSender(request, trusted)
      ? requestType?.handle(request.window, request.argument)
      : requestType?.refusal;
  };
}
