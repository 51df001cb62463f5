/**
 * Coins for watching an ad to its end: once after each defeat, once at each checkpoint, and from time to time on the
 * Play page. An ad that is closed early pays nothing, and the offer stays.
 */
import { html, render, type TemplateResult } from "lit-html";
import { page } from "../../core/browser/page-elements";
import { safeStorageSet, storedRecord } from "../../core/browser/storage";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { formatSeconds } from "../../core/tables";
import { dayId } from "../../core/values/calendar";
import { clampedInt } from "../../progression/record/plain-values";
import { renderRewardChoices, renderShipCondition } from "../../progression/run/checkpoint-view";
import { type AdOutcome, isAdBusy, runAd } from "./ads";
import { sdk } from "./sdk";

/** Coins for an ad. After a defeat and at a checkpoint these are minimums. */
const DEFEAT_BONUS = 60;
const CHECKPOINT_BONUS = 50;
const MENU_BONUS = 120;
/** Limits of the offer on the Play page. */
const MENU_GAP_MS = 240_000;
const MENU_DAILY_LIMIT = 10;
const MENU_ADS_KEY = "virizaY8AdCoins";
const MENU_UPDATE_MS = 500;

const LOADING = "Loading the ad…";
const SAVED = "Saved to your account.";

const refusalText = ({ status }: AdOutcome) =>
  status === "dismissed"
    ? "The ad was closed early, so no coins were added."
    : "No ad is available right now. Try again in a moment.";

function pay(coins: number): void {
  progress.coins += coins;
  ops.saveProgress();
  services.virizaOnlineProfile?.flush();
  ops.renderMenus();
}

/** Number of runs since the page was opened. */
let runCount = 0;

export function countRun(): void {
  runCount++;
}

/** An offer that can be used once for each occasion: each run or each checkpoint. */
class SingleOffer {
  /** The occasion of the last reward, and its coins. */
  #paidFor: unknown;
  #paid = 0;
  #note = "";
  #noteFor: unknown;

  constructor(
    readonly ad: string,
    /** Identifies the current occasion. */
    readonly occasion: () => unknown,
    readonly bonus: () => number,
    readonly label: (coins: number) => string,
    readonly redraw: () => void,
  ) {}

  isPaid(): boolean {
    return this.#paidFor !== undefined && this.#paidFor === this.occasion();
  }

  /** The coins that were paid for the current occasion. */
  paid(): number {
    return this.isPaid() ? this.#paid : 0;
  }

  view(): TemplateResult {
    const label = this.isPaid() ? `Ad reward: +${this.#paid} coins` : this.label(this.bonus());
    const note = this.#noteFor === this.occasion() ? this.#note : "";
    return offerView(label, !this.isPaid() && !isAdBusy(), note, () => this.#watchAd());
  }

  #say(note: string, occasion: unknown): void {
    this.#note = note;
    this.#noteFor = occasion;
    this.redraw();
  }

  async #watchAd(): Promise<void> {
    if (this.isPaid() || isAdBusy()) return;
    const occasion = this.occasion();
    const bonus = this.bonus();
    const adOutcome = runAd("reward", this.ad, () => {
      this.#paidFor = occasion;
      this.#paid = bonus;
      pay(bonus);
    });
    this.#say(LOADING, occasion);
    const outcome = await adOutcome;
    this.#say(this.#paidFor === occasion ? SAVED : refusalText(outcome), occasion);
  }
}

const offerView = (label: string, isEnabled: boolean, note: string, onClick: () => void) => html`<button
    type="button"
    class="dv-btn"
    ?disabled=${!isEnabled}
    @click=${onClick}
  >
    ${label}
  </button>
  <p role="status">${note}</p>`;

/** Draws an offer into its box beside the page's own buttons. */
function drawBox(box: HTMLElement, offer: TemplateResult): void {
  box.hidden = !sdk;
  render(offer, box);
}

function createBox(kind: string): HTMLElement {
  const box = document.createElement("div");
  box.className = `dv-y8-reward ${kind}`;
  return box;
}

const defeatOffer = new SingleOffer(
  "double-coins",
  () => runCount,
  () => Math.floor(run.runCoins) || DEFEAT_BONUS,
  (coins) => (run.runCoins >= 1 ? `Watch an ad: double your ${coins} coins` : `Watch an ad: +${coins} coins`),
  () => services.virizaFirstRun?.refreshUpgrade(),
);

wrap("defeatParts", "y8-portal", (next) => (place) => {
  if (place !== "rows") return next(place);
  return [...next(place), html`<div class="dv-y8-reward" ?hidden=${!sdk}>${defeatOffer.view()}</div>`];
});
wrap("getDefeatCoins", "y8-portal", (next) => () => next() + defeatOffer.paid());

const checkpointOffer = new SingleOffer(
  "checkpoint-coins",
  () => run.rewardPause?.createdAt,
  () => Math.max(CHECKPOINT_BONUS, Math.floor(run.levelCoins)),
  (coins) => `Watch an ad: +${coins} coins`,
  () => {
    renderRewardChoices();
    renderShipCondition(); // there may now be enough coins for a repair
  },
);

export const isCheckpointPaid = () => checkpointOffer.isPaid();

let checkpointBox: HTMLElement | undefined;

on("checkpointDrawn", () => {
  if (!checkpointBox) {
    checkpointBox = createBox("dv-y8-checkpoint");
    page.rewardOverlay.querySelector(".reward-actions")?.before(checkpointBox);
  }
  drawBox(checkpointBox, checkpointOffer.view());
});

/** How often the offer on the Play page was used today, and when last. */
function menuAdsToday(): { day: string; count: number; last: number } {
  const { day, count, last } = storedRecord(MENU_ADS_KEY);
  if (day !== dayId()) return { day: dayId(), count: 0, last: 0 };
  return { day, count: clampedInt(count), last: clampedInt(last) };
}

/** Milliseconds until the next offer on the Play page; infinite if that is tomorrow. */
function menuWaitMs(): number {
  const { count, last } = menuAdsToday();
  if (count >= MENU_DAILY_LIMIT) return Number.POSITIVE_INFINITY;
  return Math.max(0, last + MENU_GAP_MS - Date.now());
}

function menuLabel(): string {
  const wait = menuWaitMs();
  if (wait === 0) return `Free coins: watch an ad (+${MENU_BONUS})`;
  if (wait === Number.POSITIVE_INFINITY) return "Free coins: come back tomorrow";
  return `Free coins in ${formatSeconds(Math.ceil(wait / 1000))}`;
}

let menuBox: HTMLElement | undefined;
let menuNote = "";

function drawMenuBox(): void {
  const buttons = document.querySelector("#menu .dv-play-actions");
  if (!buttons) return;
  if (!menuBox) {
    menuBox = createBox("dv-y8-menu");
    menuBox.id = "dvY8FreeCoins";
  }
  if (menuBox.previousElementSibling !== buttons) buttons.after(menuBox);
  drawBox(menuBox, offerView(menuLabel(), menuWaitMs() === 0 && !isAdBusy(), menuNote, watchMenuAd));
}

async function watchMenuAd(): Promise<void> {
  if (isAdBusy() || menuWaitMs() > 0) return;
  let isPaid = false;
  const adOutcome = runAd("reward", "menu-coins", () => {
    const { day, count } = menuAdsToday();
    safeStorageSet(MENU_ADS_KEY, JSON.stringify({ day, count: count + 1, last: Date.now() }));
    isPaid = true;
    pay(MENU_BONUS);
  });
  menuNote = LOADING;
  drawMenuBox();
  const outcome = await adOutcome;
  menuNote = isPaid ? `+${MENU_BONUS} coins added to your account.` : refusalText(outcome);
  drawMenuBox();
}

on("menusDrawn", drawMenuBox);
/** Keeps the countdown on the button up to date. */
export function startMenuUpdates(): void {
  setInterval(() => menuBox?.checkVisibility() && drawMenuBox(), MENU_UPDATE_MS);
}
