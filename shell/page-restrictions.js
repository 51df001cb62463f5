/*
 * Runs in the page after the bridge. It turns off the browser's own shortcuts, menus and drag and drop, and opens
 * external links in the system's browser.
 */
if (window === top) {
  const { openExternal } = window.virizaShell;

  window.open = (link = "") => {
    openExternal(new URL(link, location.href).href);
    return null;
  };

  /** Opens links that want a new window, and clicks that ask for one, in the system's browser. */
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

  // `browser-window.ts` blocks other web addresses. Addresses of other kinds send no request, so they are stopped here.
  navigation.addEventListener("navigate", (event) => {
    if (event.cancelable && event.downloadRequest === null && !/^https?:/.test(event.destination.url))
      event.preventDefault();
  });

  /**
   * Shortcuts that still work: those for text fields, and those that close or hide a window on a Mac. Shortcuts with
   * Alt belong to the system.
   */
  const allowedKeys = { ctrl: /^[acvxyz]$/i, meta: /^[acvxyzqwmh]$/i };
  addEventListener("keydown", (event) => {
    const { key, ctrlKey, metaKey, shiftKey, altKey } = event;
    if (key === "F12" || altKey) return; // F12 opens the developer tools
    const held = (ctrlKey && allowedKeys.ctrl) || (metaKey && allowedKeys.meta);
    const isCommand = held && (key.length === 1 ? !held.test(key) : key === "Delete" && shiftKey);
    if (isCommand || /^F\d/.test(key)) event.preventDefault();
  });
  const prevent = (event) => event.preventDefault();
  for (const kind of ["contextmenu", "dragover", "drop"]) addEventListener(kind, prevent);
  addEventListener("wheel", (event) => event.ctrlKey && prevent(event), { passive: false });

  // Screen sharing would ask the player although all permissions are denied. The first page doesn't have it.
  delete window.MediaDevices?.prototype.getDisplayMedia;
}
