/**
 * Lets the player install the game on the home screen or desktop: on the game's own website only, and not once it is
 * installed. Most browsers offer a prompt; on Apple devices the player follows instructions.
 */

import { safeStorageGet, safeStorageSet } from "../core/browser/storage";
import { on } from "../core/moments";
import { ops } from "../core/operations";
import { publish, services } from "../core/services";
import { isApp, isWebsite } from "./website";

const HIDDEN_KEY = "virizaIosInstallHint";

/** The browser's event for its install prompt. It can be shown only once. */
interface InstallPromptEvent extends Event {
  prompt(): Promise<unknown>;
  userChoice: Promise<{ outcome: string }>;
}

/** "prompt" shows the browser's prompt; the others show instructions for that device. */
type InstallWay = "prompt" | "mac" | "ipad" | "iphone";

declare module "../core/services" {
  interface Services {
    virizaInstall: {
      /** How the game can be installed here. Undefined if it can't be, or if it already is. */
      way(): InstallWay | undefined;
      /** Shows the browser's prompt and waits for the player's choice. */
      install(): Promise<void>;
      /** Hides the instructions for Apple devices for good. */
      hideHint(): void;
    };
  }
}

let installPrompt: InstallPromptEvent | undefined;
let isInstalled = false;
let isHintHidden = false;

const isStandalone = () =>
  isInstalled || matchMedia("(display-mode: standalone)").matches || Boolean(services.virizaApple?.standalone);

function way(): InstallWay | undefined {
  if (!isWebsite(location) || isApp() || isStandalone()) return;
  if (installPrompt) return "prompt";
  const apple = services.virizaApple;
  if (!apple || isHintHidden || safeStorageGet(HIDDEN_KEY) === "1") return;
  if (apple.macSafari) return "mac";
  if (apple.ios) return apple.ipad ? "ipad" : "iphone";
}

async function install(): Promise<void> {
  const prompt = installPrompt;
  installPrompt = undefined;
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
    event.preventDefault(); // the game has its own button for it
    installPrompt = event as InstallPromptEvent;
    ops.renderMenus();
  });
  window.addEventListener("appinstalled", () => {
    isInstalled = true;
    installPrompt = undefined;
    ops.renderMenus();
  });
});
