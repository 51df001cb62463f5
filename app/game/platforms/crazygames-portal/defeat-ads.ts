/** After a defeat: an ad between two runs, now and then, and one for which the run's coins count twice. */
import { html } from "lit-html";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { playAd } from "./ads";
import { log, portal } from "./kit";

const MIDGAME_GAP_MS = 180_000;
/** The pilot sees the defeat first. */
const LOOK_MS = 700;
const REFUSAL_MS = 2500;

const { state } = portal;

/** What the button says; without words there is none. Each run has its own. */
let offer = { label: "", isOpen: false };

const isDefeatShown = () => document.querySelector("#dvDeathScreen.show") !== null;
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

export async function afterDefeat(): Promise<void> {
  if (!portal.ready) return;
  const isDue = state.adsWork !== false && Date.now() - state.lastAdAt >= MIDGAME_GAP_MS;
  if (isDue && !state.adBusy) {
    await pause(LOOK_MS);
    if (!isDefeatShown()) return;
    state.lastAdAt = Date.now(); // also when none comes
    await playAd("midgame");
  }
  const coins = Math.round(run.runCoins);
  if (isDefeatShown() && state.adsWork && !state.doubled && coins > 0) say(`Double coins (+${coins})`, true);
}

function say(label: string, isOpen = false): void {
  Object.assign(offer, { label, isOpen });
  services.virizaFirstRun?.refreshUpgrade();
}

async function double(): Promise<void> {
  if (state.doubled || state.adBusy) return;
  const coins = Math.round(run.runCoins);
  const taken = offer;
  say(offer.label);
  const { ok, code } = await playAd("rewarded");
  if (ok) {
    progress.coins += coins;
    ops.saveProgress();
    ops.renderMenus();
    log(`coins doubled +${coins}`);
  }
  if (taken !== offer) return; // the pilot has not waited for it: the next run is under way
  if (ok) {
    state.doubled = true;
    say(`Coins doubled! +${coins}`);
    return;
  }
  const refusal = code === "unfilled" ? "No ad available right now" : "Ad not available";
  say(refusal);
  await pause(REFUSAL_MS);
  if (offer.label === refusal) say("");
}

wrap("defeatParts", "crazygames-portal", (next) => (place) => {
  if (place !== "actions" || !offer.label) return next(place);
  const button = html`<button type="button" class="dv-btn dv-cg-double" ?disabled=${!offer.isOpen} @click=${double}>
    ${offer.label} ${offer.isOpen ? html`<i class="ad-tag">AD</i>` : ""}
  </button>`;
  return [button, ...next(place)];
});

wrap("getDefeatCoins", "crazygames-portal", (next) => () => (state.doubled ? 2 : 1) * next());

on("runStarted", () => {
  state.reviveUsed = state.doubled = false;
  offer = { label: "", isOpen: false };
});
