/** Starts the worker that opens the game without a network. Portals and the desktop window bring the page in ways of their own. */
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
