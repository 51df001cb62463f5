/**
 * Coins for an ad that was seen to its end: after a defeat and at each checkpoint once, and now and then on the deck's first
 * page. An ad that is closed early brings none, and the offer stays.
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
import { clampedWhole } from "../../progression/record/plain-values";
import { drawCondition, renderRewardChoices } from "../../progression/run/checkpoint-view";
import { type AdOutcome, isAdUnderWay, runAd } from "./ad-break";
import { sdk } from "./kit";

/** The least that an ad brings, in coins. */
const DEFEAT_BONUS = 60;
const CHECKPOINT_BONUS = 50;
const DECK_BONUS = 120;
/** On the first page. */
const DECK_GAP_MS = 240_000;
const DECK_DAILY = 10;
const DECK_KEY = "virizaY8AdCoins";
const DECK_LOOK_MS = 500;

const LOADING = "Loading the ad…";
const SAVED = "Saved to your account.";

const refusalOf = ({ status }: AdOutcome) =>
  status === "dismissed"
    ? "The ad was closed early, so no coins were added."
    : "No ad is available right now. Try again in a moment.";

function pay(coins: number): void {
  progress.coins += coins;
  ops.saveProgress();
  services.virizaOnlineProfile?.flush();
  ops.renderMenus();
}

/** The runs that this page has begun. */
let launches = 0;

export function noteLaunch(): void {
  launches++;
}

/** An offer that can be taken once for each run or checkpoint. */
class SingleOffer {
  /** What the last ad was taken for, and what it has brought. */
  #paidFor: unknown;
  #paid = 0;
  #note = "";
  #noteFor: unknown;

  constructor(
    readonly ad: string,
    /** What it stands for now. */
    readonly occasion: () => unknown,
    readonly bonus: () => number,
    readonly words: (coins: number) => string,
    readonly redraw: () => void,
  ) {}

  isPaid(): boolean {
    return this.#paidFor !== undefined && this.#paidFor === this.occasion();
  }

  /** The coins that it has added to this occasion. */
  paid(): number {
    return this.isPaid() ? this.#paid : 0;
  }

  view(): TemplateResult {
    const label = this.isPaid() ? `Ad reward: +${this.#paid} coins` : this.words(this.bonus());
    const note = this.#noteFor === this.occasion() ? this.#note : "";
    return offerView(label, !this.isPaid() && !isAdUnderWay(), note, () => this.#take());
  }

  #say(note: string, occasion: unknown): void {
    this.#note = note;
    this.#noteFor = occasion;
    this.redraw();
  }

  async #take(): Promise<void> {
    if (this.isPaid() || isAdUnderWay()) return;
    const occasion = this.occasion();
    const bonus = this.bonus();
    const watching = runAd("reward", this.ad, () => {
      this.#paidFor = occasion;
      this.#paid = bonus;
      pay(bonus);
    });
    this.#say(LOADING, occasion);
    const outcome = await watching;
    this.#say(this.#paidFor === occasion ? SAVED : refusalOf(outcome), occasion);
  }
}

const offerView = (label: string, isOpen: boolean, note: string, take: () => void) => html`<button
    type="button"
    class="dv-btn"
    ?disabled=${!isOpen}
    @click=${take}
  >
    ${label}
  </button>
  <p role="status">${note}</p>`;

/** Draws an offer into its box beside the page's own buttons, where it stays. */
function drawBox(box: HTMLElement, offer: TemplateResult): void {
  box.hidden = !sdk;
  render(offer, box);
}

function makeBox(kind: string): HTMLElement {
  const box = document.createElement("div");
  box.className = `dv-y8-reward ${kind}`;
  return box;
}

const defeatOffer = new SingleOffer(
  "double-coins",
  () => launches,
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
    drawCondition(); // the coins may be enough for a repair now
  },
);

export const isCheckpointPaid = () => checkpointOffer.isPaid();

let checkpointBox: HTMLElement | undefined;

on("checkpointDrawn", () => {
  if (!checkpointBox) {
    checkpointBox = makeBox("dv-y8-checkpoint");
    page.rewardOverlay.querySelector(".reward-actions")?.before(checkpointBox);
  }
  drawBox(checkpointBox, checkpointOffer.view());
});

/** What was paid on the first page today. */
function today(): { day: string; count: number; last: number } {
  const { day, count, last } = storedRecord(DECK_KEY);
  if (day !== dayId()) return { day: dayId(), count: 0, last: 0 };
  return { day, count: clampedWhole(count), last: clampedWhole(last) };
}

/** Milliseconds until the next ad may pay there; Infinity when that is tomorrow. */
function menuWait(): number {
  const { count, last } = today();
  if (count >= DECK_DAILY) return Number.POSITIVE_INFINITY;
  return Math.max(0, last + DECK_GAP_MS - Date.now());
}

function deckLabel(): string {
  const wait = menuWait();
  if (wait === 0) return `Free coins: watch an ad (+${DECK_BONUS})`;
  if (wait === Number.POSITIVE_INFINITY) return "Free coins: come back tomorrow";
  return `Free coins in ${formatSeconds(Math.ceil(wait / 1000))}`;
}

let menuBox: HTMLElement | undefined;
let deckNote = "";

function drawMenuBox(): void {
  const buttons = document.querySelector("#menu .dv-play-actions");
  if (!buttons) return;
  if (!menuBox) {
    menuBox = makeBox("dv-y8-menu");
    menuBox.id = "dvY8FreeCoins";
  }
  if (menuBox.previousElementSibling !== buttons) buttons.after(menuBox);
  drawBox(menuBox, offerView(deckLabel(), menuWait() === 0 && !isAdUnderWay(), deckNote, takeDeckCoins));
}

async function takeDeckCoins(): Promise<void> {
  if (isAdUnderWay() || menuWait() > 0) return;
  let isPaid = false;
  const watching = runAd("reward", "menu-coins", () => {
    const { day, count } = today();
    safeStorageSet(DECK_KEY, JSON.stringify({ day, count: count + 1, last: Date.now() }));
    isPaid = true;
    pay(DECK_BONUS);
  });
  deckNote = LOADING;
  drawMenuBox();
  const outcome = await watching;
  deckNote = isPaid ? `+${DECK_BONUS} coins added to your account.` : refusalOf(outcome);
  drawMenuBox();
}

on("menusDrawn", drawMenuBox);
/** Its seconds run. */
export function followMenuBox(): void {
  setInterval(() => menuBox?.checkVisibility() && drawMenuBox(), DECK_LOOK_MS);
}
