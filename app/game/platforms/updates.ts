/** Checks for new versions, in a way that fits each kind of build, and never interrupts a run. */
import { buildKind, buildName, pageVersion } from "../core/browser/build-kind";
import { on } from "../core/moments";
import { publish } from "../core/services";
import { checkForNewBuild } from "./auto-reload";
import { watchTyping } from "./safe-reload";
import { checkForNewVersion, offerUpdate } from "./update-offers";

const MINUTE = 60_000;

declare module "../core/services" {
  interface Services {
    virizaAutoUpdate: {
      mode: ReturnType<typeof buildKind>;
      version: string;
      build: string;
      /** Checks for a new version now. */
      check(): Promise<void>;
    };
  }
}

on("ready", () => {
  const mode = buildKind();
  // Kinds other than web, android and itch return from `checkForNewVersion` at once, without a
  // request.
  const check = () => (mode === "web" ? checkForNewBuild() : checkForNewVersion(mode));
  publish("virizaAutoUpdate", { mode, version: pageVersion(), build: buildName(), check });

  if (mode === "desktop") globalThis.virizaShell?.onUpdateReady(offerUpdate);
  if (mode === "web") {
    // A field that has lost focus counts as typed into only if this was listening, so it starts
    // before the first check.
    watchTyping();
    setTimeout(check, MINUTE);
    setInterval(check, 5 * MINUTE);
    // Runs when the tab is shown again, not when it is hidden.
    document.addEventListener("visibilitychange", () => document.hidden || check());
  }
  if (mode === "android" || mode === "itch") {
    // First after 20 seconds, then every half hour. Once a version was offered, later checks
    // return early.
    setTimeout(check, MINUTE / 3);
    setInterval(check, 30 * MINUTE);
  }
});
