/*
 * Runs in the page before its own scripts, and offers it the shell as `virizaShell`. It runs in every frame: those within
 * the page get nothing.
 */
{
  const { kalvionRequest } = window;
  delete window.kalvionRequest;

  const waiting = new Map();
  const listeners = { updateReady: new Set(), windowState: new Set() };
  let lastId = 0;

  const ask = (name, argument) =>
    new Promise((resolve) => {
      waiting.set(++lastId, resolve);
      kalvionRequest(JSON.stringify({ id: lastId, name, argument }));
    });

  const follow = (kind, react) => {
    const listener = (detail) => react(detail);
    listeners[kind].add(listener);
    return () => void listeners[kind].delete(listener);
  };

  /** An answer has the id of its request, everything else a kind. */
  const take = ({ id, answer, kind, detail }) => {
    waiting.get(id)?.(answer);
    waiting.delete(id);
    for (const listener of listeners[kind] ?? []) listener(detail);
  };

  if (window === top) {
    addEventListener("kalvion-shell", (event) => take(event.detail));
    addEventListener("resize", () => kalvionRequest(JSON.stringify({ name: "resized" }))); // nobody answers
    Object.defineProperty(window, "virizaShell", {
      enumerable: true,
      value: Object.freeze({
        quitApp: () => void ask("quitApp"),
        openExternal: (link) => ask("openExternal", link),
        getWindowState: () => ask("getWindowState"),
        setFullscreen: (wanted) => ask("setFullscreen", Boolean(wanted)),
        setResizable: (wanted) => ask("setResizable", Boolean(wanted)),
        softwareRendering: false,
        onUpdateReady(react) {
          const stop = follow("updateReady", react);
          ask("getUpdate").then((update) => update && react(update));
          return stop;
        },
        installUpdate: () => ask("installUpdate"),
        onWindowStateChanged: (react) => follow("windowState", react),
      }),
    });
  }
}
