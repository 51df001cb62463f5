/*
 * Runs in the page before its own scripts. It gives the page `virizaShell`, through which it controls its window.
 * Iframes get nothing.
 */
{
  const { kalvionRequest } = window;
  delete window.kalvionRequest;

  const waiting = new Map();
  const listeners = { updateReady: new Set(), windowState: new Set() };
  let lastId = 0;

  const sendRequest = (name, argument) =>
    new Promise((resolve) => {
      waiting.set(++lastId, resolve);
      kalvionRequest(JSON.stringify({ id: lastId, name, argument }));
    });

  const listen = (kind, react) => {
    const listener = (detail) => react(detail); // a new function, so that the same one can be added twice
    listeners[kind].add(listener);
    return () => void listeners[kind].delete(listener);
  };

  /** Responses have the id of their request, all other messages a kind. */
  const handleMessage = ({ id, answer, kind, detail }) => {
    waiting.get(id)?.(answer);
    waiting.delete(id);
    for (const listener of listeners[kind] ?? []) listener(detail);
  };

  if (window === top) {
    addEventListener("kalvion-shell", (event) => handleMessage(event.detail));
    addEventListener("resize", () => kalvionRequest(JSON.stringify({ name: "resized" }))); // has no response
    Object.defineProperty(window, "virizaShell", {
      enumerable: true,
      value: Object.freeze({
        quitApp: () => void sendRequest("quitApp"),
        openExternal: (link) => sendRequest("openExternal", link),
        getWindowState: () => sendRequest("getWindowState"),
        setFullscreen: (wanted) => sendRequest("setFullscreen", Boolean(wanted)),
        setResizable: (wanted) => sendRequest("setResizable", Boolean(wanted)),
        softwareRendering: false,
        onUpdateReady(listener) {
          const stop = listen("updateReady", listener);
          sendRequest("getUpdate").then((update) => update && listener(update));
          return stop;
        },
        installUpdate: () => sendRequest("installUpdate"),
        onWindowStateChanged: (listener) => listen("windowState", listener),
      }),
    });
  }
}
