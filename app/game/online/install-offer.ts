/**
 * Whether the game may be put on the device's home screen or desktop: on its own website only, never in an app, and not
 * once it is there. Browsers offer a prompt of their own; on Apple's the pilot does it by hand.
 */

import { safeStorageGet, safeStorageSet } from "../core/browser/storage";
import { on } from "../core/moments";
import { ops } from "../core/operations";
import { publish, services } from "../core/services";
import { isApp, isWebsite } from "./website";

const HIDDEN_KEY = "virizaIosInstallHint";

/** What a browser hands over when it would install the page; it serves once. */
interface InstallPrompt extends Event {
  prompt(): Promise<unknown>;
  userChoice: Promise<{ outcome: string }>;
}

/** By a browser's prompt, or by hand on one of Apple's devices. */
type InstallWay = "prompt" | "mac" | "ipad" | "iphone";

declare module "../core/services" {
  interface Services {
    virizaInstall: {
      /** How the game can be installed here; nothing when it can't be or is. */
      way(): InstallWay | undefined;
      /** Shows the browser's prompt and waits for the pilot's choice. */
      install(): Promise<void>;
      /** Hides the hint on Apple's devices for good. */
      hideHint(): void;
    };
  }
}

let offered: InstallPrompt | undefined;
let isInstalled = false;
let isHintHidden = false;

const isStandalone = () =>
  isInstalled || matchMedia("(display-mode: standalone)").matches || Boolean(services.virizaApple?.standalone);

function way(): InstallWay | undefined {
  if (!isWebsite(location) || isApp() || isStandalone()) return;
  if (offered) return "prompt";
  const apple = services.virizaApple;
  if (!apple || isHintHidden || safeStorageGet(HIDDEN_KEY) === "1") return;
  if (apple.macSafari) return "mac";
  if (apple.ios) return apple.ipad ? "ipad" : "iphone";
}

async function install(): Promise<void> {
  const prompt = offered;
  offered = undefined;
  try {
    await prompt?.prompt();
    if ((await prompt?.userChoice)?.outcome === "accepted") isInstalled = true;
  } catch (error) {
    console.warn("The game could not be installed:", error);
  }
}

function hideHint(): void {
  isHintHidden = true;
  safeStorageSet(HIDDEN_KEY, "1");
}

publish("virizaInstall", { way, install, hideHint });

on("ready", () => {
  if (!isWebsite(location) || isApp()) return;
  window.addEventListener("beforeinstallprompt", (event) => {
    event.preventDefault(); // the game offers it itself
    offered = event as InstallPrompt;
    ops.renderMenus();
  });
  window.addEventListener("appinstalled", () => {
    isInstalled = true;
    offered = undefined;
    ops.renderMenus();
  });
});
