/** Keeps the game current, each build in its own way, and never in the middle of a run. */
import { buildKind, buildName, pageVersion } from "../core/browser/build-kind";
import { on } from "../core/moments";
import { publish } from "../core/services";
import { lookForBuild } from "./newer-build";
import { lookForVersion, offerInstallation } from "./newer-version";
import { noteTyping } from "./safe-reload";

const MINUTE = 60_000;

declare module "../core/services" {
  interface Services {
    virizaAutoUpdate: {
      mode: ReturnType<typeof buildKind>;
      version: string;
      build: string;
      /** Asks now whether there is something newer. */
      check(): Promise<void>;
    };
  }
}

on("ready", () => {
  const mode = buildKind();
  const check = () => (mode === "web" ? lookForBuild() : lookForVersion(mode));
  publish("virizaAutoUpdate", { mode, version: pageVersion(), build: buildName(), check });

  if (mode === "desktop") globalThis.virizaShell?.onUpdateReady(offerInstallation);
  if (mode === "web") {
    noteTyping();
    setTimeout(check, MINUTE);
    setInterval(check, 5 * MINUTE);
    document.addEventListener("visibilitychange", () => document.hidden || check());
  }
  if (mode === "android" || mode === "itch") {
    setTimeout(check, MINUTE / 3);
    setInterval(check, 30 * MINUTE);
  }
});
