/*
 * Runs in the page after the bridge. A browser's window has keys, menus and ways out of its own: here only the game's are
 * left, and what belongs in a browser opens in the system's.
 */
if (window === top) {
  const { openExternal } = window.virizaShell;

  window.open = (link = "") => {
    openExternal(new URL(link, location.href).href);
    return null;
  };

  /** A link for another window, or clicked in a way that asks for one. */
  const followLink = (event) => {
    const link = event.composedPath().find((part) => part instanceof HTMLAnchorElement && part.href);
    if (!link || event.defaultPrevented || link.hasAttribute("download")) return;
    const wantsWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    if (!wantsWindow && /^(_self)?$/i.test(link.target)) return;
    event.preventDefault();
    openExternal(link.href);
  };
  addEventListener("click", followLink);
  addEventListener("auxclick", followLink);

  // Web addresses are stopped on their way out of the window. These never go out.
  navigation.addEventListener("navigate", (event) => {
    if (event.cancelable && event.downloadRequest === null && !/^https?:/.test(event.destination.url))
      event.preventDefault();
  });

  /** What text fields need, and the ways to end or hide a window on a Mac. Alt's keys are the system's. */
  const kept = { ctrl: /^[acvxyz]$/i, meta: /^[acvxyzqwmh]$/i };
  addEventListener("keydown", (event) => {
    const { key, ctrlKey, metaKey, shiftKey, altKey } = event;
    if (key === "F12" || altKey) return; // F12 opens the tools of whoever works on the game
    const held = (ctrlKey && kept.ctrl) || (metaKey && kept.meta);
    const isCommand = held && (key.length === 1 ? !held.test(key) : key === "Delete" && shiftKey);
    if (isCommand || /^F\d/.test(key)) event.preventDefault();
  });
  const prevent = (event) => event.preventDefault();
  for (const kind of ["contextmenu", "dragover", "drop"]) addEventListener(kind, prevent);
  addEventListener("wheel", (event) => event.ctrlKey && prevent(event), { passive: false });

  // It would ask the player in spite of all refusals. The page that waits for the game does not have it.
  delete window.MediaDevices?.prototype.getDisplayMedia;
}
