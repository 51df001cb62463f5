/** Ads after a defeat: a midgame ad from time to time, and a rewarded ad that doubles the run's coins. */
import { html } from "lit-html";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { playAd } from "./ads";
import { log, portal } from "./sdk";

const MIDGAME_GAP_MS = 180_000;
/** Wait before the midgame ad, so that the player sees the defeat screen first. */
const DEFEAT_VIEW_MS = 700;
const MESSAGE_MS = 2500;

const { state } = portal;

/** The button for double coins, hidden while it has no label. Each run gets a new object. */
let offer = { label: "", isEnabled: false };

const isDefeatShown = () => document.querySelector("#dvDeathScreen.show") !== null;
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

export async function showDefeatAds(): Promise<void> {
  if (!portal.ready) return;
  const isDue = state.adsWork !== false && Date.now() - state.lastAdAt >= MIDGAME_GAP_MS;
  if (isDue && !state.adBusy) {
    await wait(DEFEAT_VIEW_MS);
    if (!isDefeatShown()) return;
    state.lastAdAt = Date.now(); // even if there is no ad
    await playAd("midgame");
  }
  const coins = Math.round(run.runCoins);
  if (isDefeatShown() && state.adsWork && !state.doubled && coins > 0) updateOffer(`Double coins (+${coins})`, true);
}

function updateOffer(label: string, isEnabled = false): void {
  Object.assign(offer, { label, isEnabled });
  services.virizaFirstRun?.refreshUpgrade();
}

async function doubleCoins(): Promise<void> {
  if (state.doubled || state.adBusy) return;
  const coins = Math.round(run.runCoins);
  const acceptedOffer = offer;
  const isCurrent = () => acceptedOffer === offer; // false once the next run has started
  updateOffer(offer.label);
  const { ok, code } = await playAd("rewarded", () => {
    progress.coins += coins;
    if (isCurrent()) {
      state.doubled = true;
      updateOffer(`Coins doubled! +${coins}`);
    }
    ops.saveProgress();
    ops.renderMenus();
    log(`coins doubled +${coins}`);
  });
  if (ok || !isCurrent()) return;
  const message = code === "unfilled" ? "No ad available right now" : "Ad not available";
  updateOffer(message);
  await wait(MESSAGE_MS);
  if (offer.label === message) updateOffer("");
}

wrap("defeatParts", "crazygames-portal", (next) => (place) => {
  if (place !== "actions" || !offer.label) return next(place);
  const button = html`<button type="button" class="dv-btn dv-cg-double" ?disabled=${!offer.isEnabled} @click=${doubleCoins}>
    ${offer.label} ${offer.isEnabled ? html`<i class="ad-tag">AD</i>` : ""}
  </button>`;
  return [button, ...next(place)];
});

wrap("getDefeatCoins", "crazygames-portal", (next) => () => (state.doubled ? 2 : 1) * next());

on("runStarted", () => {
  state.reviveUsed = state.doubled = false;
  offer = { label: "", isEnabled: false };
});
