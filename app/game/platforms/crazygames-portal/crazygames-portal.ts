/**
 * The CrazyGames portal: players are in the game at once, and find no sign-in, no links and no chat. The portal mutes the
 * game, hears how it goes, keeps saves and shows ads, if its kit starts.
 */
import "../../../styles/crazygames.css";
import { wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { playAd, recallAds } from "./ads";
import { startCloudSave } from "./cloud-save";
import { offerCelebration, startReports } from "./gameplay-reports";
import { kit, log, portal, reasonOf, tell } from "./kit";
import "./portal-revive";
import { on } from "../../core/moments";
import { followMute } from "./portal-sound";

declare module "../../core/services" {
  interface Services {
    virizaCrazySdk: typeof portal & { playAd: typeof playAd };
  }
}

declare global {
  var __virizaCrazyGames: boolean | undefined;
}

const GUEST_LOOK_MS = 500;
const GUEST_GAP_MS = 8000;
/** The kit's script has so many ms to arrive. */
const ARRIVAL_MS = 20_000;

globalThis.__virizaPortal = "crazygames";
globalThis.__virizaCrazyGames = true;
publish("virizaCrazySdk", Object.assign(portal, { playAd }));

wrap("openMenuPage", "crazygames-portal", (next) => (page) => next(page === "online" ? "play" : page));

on("ready", () => {
  document.documentElement.classList.add("dv-portal-build");
  setInterval(pressGuest, GUEST_LOOK_MS);
  start();
});

let pressedAt = Number.NEGATIVE_INFINITY;

/** Nobody is asked who they are. A page that nobody looks at leaves the pilot to the device that flies. */
function pressGuest(): void {
  const isAsking = document.querySelector("#dvMenu.dv-open[data-mode=login]") && !document.getElementById("dvBoot");
  const isStarting = document.documentElement.classList.contains("dv-quickstart");
  const now = performance.now();
  if (!isAsking || isStarting || document.hidden || now - pressedAt < GUEST_GAP_MS) return;
  const button = document.querySelector<HTMLButtonElement>("#dvGuestPlay:enabled");
  if (!button) return;
  pressedAt = now;
  button.click();
}

/** The page's head fetches the kit, and the game does not wait for it. */
function arrival(): Promise<unknown> {
  const script = document.getElementById("portalKit");
  if (kit() || !script) return Promise.resolve();
  return new Promise((resolve) => {
    for (const type of ["load", "error"]) script.addEventListener(type, resolve, { once: true });
    setTimeout(resolve, ARRIVAL_MS);
  });
}

async function start(): Promise<void> {
  await arrival();
  if (!kit()) {
    log("sdk-missing");
    return;
  }
  recallAds();
  offerCelebration();
  try {
    await (globalThis.__cgSdkInit ?? kit().init());
    portal.env = String(kit().environment || "");
    log(`init ${portal.env}`);
  } catch (error) {
    log(`init failed: ${reasonOf(error)}`);
    return;
  }
  if (portal.env === "disabled") return;
  portal.ready = true;
  tell(followMute);
  tell(({ game }) => game.addSettingsChangeListener(() => tell(followMute)));
  startCloudSave();
  startReports();
}
