/**
 * The adapter for the CrazyGames portal. Players are signed in as guests at once, and see no sign-in, no external links
 * and no chat. If the portal's SDK loads, it can mute the game, receives gameplay reports, stores saves and shows ads.
 */
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { playAd, restoreAdAvailability } from "./ads";
import { startCloudSave } from "./cloud-save";
import { publishHappyTime, startReports } from "./gameplay-reports";
import { applyPortalMute } from "./portal-sound";
import { callSdk, describeError, getSdk, log, portal } from "./sdk";
import "../../../styles/crazygames.css";
import "./portal-revive";

declare module "../../core/services" {
  interface Services {
    virizaCrazySdk: typeof portal & { playAd: typeof playAd };
  }
}

declare global {
  var __virizaCrazyGames: boolean | undefined;
}

const GUEST_CHECK_MS = 500;
const GUEST_PRESS_GAP_MS = 8000;
/** Timeout for loading the SDK's script. */
const SDK_TIMEOUT_MS = 20_000;

globalThis.__virizaPortal = "crazygames";
globalThis.__virizaCrazyGames = true;
publish("virizaCrazySdk", Object.assign(portal, { playAd }));

wrap("openMenuPage", "crazygames-portal", (next) => (page) => next(page === "online" ? "play" : page));

on("ready", () => {
  document.documentElement.classList.add("dv-portal-build");
  setInterval(pressGuestButton, GUEST_CHECK_MS);
  start();
});

let pressedAt = Number.NEGATIVE_INFINITY;

/**
 * Presses the guest button for the player. A hidden page doesn't, so that it can't take the pilot away from the device
 * that is flying.
 */
function pressGuestButton(): void {
  const isSignInShown =
    document.querySelector("#dvMenu.dv-open[data-mode=login]") && !document.getElementById("dvBoot");
  const isStarting = document.documentElement.classList.contains("dv-quickstart");
  const now = performance.now();
  if (!isSignInShown || isStarting || document.hidden || now - pressedAt < GUEST_PRESS_GAP_MS) return;
  const button = document.querySelector<HTMLButtonElement>("#dvGuestPlay:enabled");
  if (!button) return;
  pressedAt = now;
  button.click();
}

/**
 * Resolves once the SDK's script has loaded, failed or timed out. The page's head loads it, and the game doesn't wait
 * for it.
 */
function waitForSdk(): Promise<unknown> {
  const script = document.getElementById("portalKit");
  if (getSdk() || !script) return Promise.resolve();
  return new Promise((resolve) => {
    for (const type of ["load", "error"]) script.addEventListener(type, resolve, { once: true });
    setTimeout(resolve, SDK_TIMEOUT_MS);
  });
}

async function start(): Promise<void> {
  await waitForSdk();
  if (!getSdk()) {
    log("sdk-missing");
    return;
  }
  restoreAdAvailability();
  publishHappyTime();
  try {
    await (globalThis.__cgSdkInit ?? getSdk().init());
    portal.env = String(getSdk().environment || "");
    log(`init ${portal.env}`);
  } catch (error) {
    log(`init failed: ${describeError(error)}`);
    return;
  }
  if (portal.env === "disabled") return;
  portal.ready = true;
  callSdk(applyPortalMute);
  callSdk(({ game }) => game.addSettingsChangeListener(() => callSdk(applyPortalMute)));
  startCloudSave();
  startReports();
}
