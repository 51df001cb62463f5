/**
 * Registers the service worker, which makes the game open offline. Portals and the desktop window deliver the page in
 * their own ways.
 */
import { buildKind } from "../core/browser/build-kind";
import { on } from "../core/moments";

function register(): void {
  navigator.serviceWorker.register("./service-worker.js").catch((error) => {
    console.warn("Offline support could not start:", error);
  });
}

on("ready", () => {
  const isServed = /^https?:$/.test(location.protocol) && !["none", "desktop"].includes(buildKind());
  if (!isServed || !("serviceWorker" in navigator)) return;
  if (document.readyState === "complete") register();
  else window.addEventListener("load", register, { once: true });
});
