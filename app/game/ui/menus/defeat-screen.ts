/**
 * After a defeat: what ended the run, what it brought, one thing to do better, the next upgrade and the way back into the
 * fight. Other rooms add rows and buttons to its card, which stays in the page once it was built.
 */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { menuDelay } from "../../combat/ships/breakup";
import { HULL_FAILED } from "../../combat/threats/ship-damage";
import { showDialog } from "../../core/browser/dialogs";
import { keyFor } from "../../core/browser/input-device";
import { on } from "../../core/moments";
import { define, ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { DEFEAT_LINES, formatScore, type StoryLine } from "../../core/tables";
import { pickLine, portrait, SPEAKERS } from "../../core/tables/speakers";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { currentAssist, percentOff } from "../../progression/balance/catch-up";
import { modeDefeat } from "../../progression/modes/mode-cards";
import { nextUpgrade } from "./next-upgrade";

declare module "../../core/operations" {
  interface Operations {
    /** What rooms add to the defeat screen: rows above its buttons, or first among these. */
    defeatParts(place: "rows" | "actions"): TemplateResult[];
    /** The coins that it tells of. */
    getDefeatCoins(): number;
  }
}

declare module "../../core/services" {
  interface Services {
    virizaFirstRun: {
      isTraining(): boolean;
      /** Shows the defeat screen for a run that has ended. */
      showScreen(cause: string, bestBefore: number): void;
      hideScreen(): void;
      /** Draws the screen anew, when something else has changed the coins or what is offered. */
      refreshUpgrade(): void;
    };
  }
}

define("defeatParts", () => []);
define("getDefeatCoins", () => Math.round(run.runCoins));

/** What the screen tells of. */
interface Defeat {
  cause: string;
  bestBefore: number;
  /** What the crew says of it. */
  line?: StoryLine;
}

let screen: HTMLDialogElement | undefined;
let shown: Defeat = { cause: "", bestBefore: 0 };
/** The best score when the run began: the run itself raises it. */
let bestAtStart = 0;
let openedAt = 0;

/** Keys and thumbs that still fight for the ship press nothing here, for so many ms. */
const STILL_FIGHTING_MS = 350;

/** Opens the screen together with the menu, once the lost ship has broken up. */
let showLater: (() => void) | undefined;

on("menuOpened", () => {
  showLater?.();
  showLater = undefined;
});

on("runStarting", () => {
  hideScreen();
  showLater = undefined;
  bestAtStart = progress.bestScore || 0;
});

wrap("gameOver", "defeat-screen", (next) => (message = "") => {
  const wasRunning = run.gameRunning;
  const isDefeat = run.playerHealth <= 0 || run.carrierIntegrity <= 0 || /went down/i.test(message);
  const isOver = next(message);
  if (!isOver || !wasRunning || !isDefeat) return isOver;
  const show = () => showScreen(message, bestAtStart);
  if (menuDelay()) showLater = show;
  else show();
  return isOver;
});

/** The first row whose word is in the cause. A boss's seeker mines chase the ship: nobody steers around them. */
const TIPS: readonly (readonly [RegExp, () => string])[] = [
  [/(?<!seeker )mine/i, () => "Glowing mines on the deck explode on contact: steer around them."],
  [/enemy|shot|boss/i, () => `Enemy shots hurt the most. Keep moving and use ${keyFor("dash")} to dodge them.`],
  [/viriza|impact|collision/i, () => `Don't stand under falling meteors: move away or use ${keyFor("dash")}.`],
  [/^/, () => "Coins buy upgrades in the Hangar and the Shop: every run makes the next one easier."],
];

function tipFor(cause: string, isCarrierLost: boolean): string {
  if (isCarrierLost) {
    return "Virizas that land damage the carrier. Shoot the ones inside a landing warning ring first.";
  }
  return TIPS.find(([words]) => words.test(cause))?.[1]() ?? "";
}

function buy(): void {
  const offer = nextUpgrade();
  if (offer && progress.coins >= offer.cost) {
    offer.buy();
    playUiSound("module");
  }
  draw();
}

function upgradeBox() {
  const offer = nextUpgrade();
  if (!offer) return nothing;
  const coins = formatScore(Math.floor(progress.coins));
  const cost = formatScore(offer.cost);
  const isAffordable = progress.coins >= offer.cost;
  return html`<div class="dv-death-upgrade">
    <p>
      ${
        isAffordable
          ? `You have ${coins} coins: upgrade before you try again.`
          : `Next upgrade: ${offer.label} for ${cost} coins (you have ${coins}).`
      }
    </p>
    ${isAffordable ? html`<button type="button" class="dv-btn" @click=${buy}>Upgrade ${offer.label} (${cost} coins)</button>` : nothing}
  </div>`;
}

function assistText(): string {
  const { level, health, damage } = currentAssist();
  if (level === 0) return "";
  return (
    `Reinforcements for your next try in sector ${run.levelIndex + 1}: enemies ${percentOff(health)}% weaker, ` +
    `${percentOff(damage)}% less damage taken.`
  );
}

/** The same sector or mode once more. The screen stays until it goes, so that no menu flashes up in between. */
async function tryAgain(event: Event): Promise<void> {
  if (event.timeStamp - openedAt < STILL_FIGHTING_MS) return;
  if (ops.ensurePilotName()) await ops.startGame(run.mode ? { mode: run.mode } : { sector: run.levelIndex + 1 });
  hideScreen();
}

function toMenu(event: Event): void {
  if (event.timeStamp - openedAt >= STILL_FIGHTING_MS) hideScreen();
}

function crewLine(line?: StoryLine) {
  if (!line) return nothing;
  const { name, color } = SPEAKERS[line[0]];
  return html`<p class="dv-death-radio" style=${styleMap({ "--tone": color })}>
    ${portrait(line[0])} <span><b>${name}</b> ${line[1]}</span>
  </p>`;
}

function shareButton() {
  const { virizaShare: sharing, virizaDaily: daily } = services;
  if (!sharing) return nothing;
  const share = () => sharing.open(daily?.run.retry ? "daily" : "run");
  return html`<button type="button" class="dv-btn dv-share-btn" @click=${share}>Share score</button>`;
}

function draw(): void {
  if (!screen) return;
  const isCarrierLost = run.carrierIntegrity <= 0;
  const cause = shown.cause || (isCarrierLost ? "The carrier broke apart." : HULL_FAILED);
  const score = Math.round(run.score);
  const isBest = score > shown.bestBefore && score > 0;
  const assist = assistText();
  const stat = (id: string, label: string, value: string) =>
    html`<div><dt>${label}</dt><dd data-death=${id}>${value}</dd></div>`;
  render(
    html`<div class="dv-death-card">
      <div class="dv-death-report">
        <p class="dv-kicker dv-death-kicker">Mission failed</p>
        <h2 id="dvDeathTitle">${isCarrierLost ? "Carrier destroyed" : "Ship destroyed"}</h2>
        <p class="dv-death-cause">${cause}</p>
        ${crewLine(shown.line)}
        <dl class="dv-death-stats">
          ${stat("score", "Score", formatScore(score))} ${stat("sector", "Sector", String(run.levelIndex + 1))}
          ${stat("coins", "Coins", formatScore(ops.getDefeatCoins()))}
        </dl>
        <p class="dv-death-best ${isBest ? "new" : ""}">
          ${isBest ? "New best score!" : `Best score: ${formatScore(shown.bestBefore)}`}
        </p>
      </div>
      <p class="dv-death-tip">${tipFor(cause, isCarrierLost)}</p>
      ${upgradeBox()} ${assist ? html`<p class="dv-death-assist">${assist}</p>` : nothing}
      ${modeDefeat()} ${ops.defeatParts("rows")}
      <div class="dv-death-actions">
        ${ops.defeatParts("actions")}
        <button type="button" class="dv-btn primary big dv-death-retry" autofocus @click=${tryAgain}>Try again</button>
        <button type="button" class="dv-btn big dv-death-menu" @click=${toMenu}>Menu</button>
        ${shareButton()}
      </div>
    </div>`,
    screen,
  );
}

function build(): HTMLDialogElement {
  const dialog = document.createElement("dialog");
  dialog.id = "dvDeathScreen";
  dialog.className = "dv-whole dv-death";
  dialog.setAttribute("aria-labelledby", "dvDeathTitle");
  dialog.addEventListener("close", () => dialog.classList.remove("show"));
  return dialog;
}

function showScreen(cause: string, bestBefore: number): void {
  screen ??= build();
  const kind = run.carrierIntegrity <= 0 && run.carrierMaxIntegrity > 0 ? "vireon" : "ship";
  shown = { cause, bestBefore, line: pickLine(DEFEAT_LINES[kind], "defeat") };
  draw();
  openedAt = performance.now();
  screen.classList.add("show");
  showDialog(screen);
  // The squad's report is read first.
  const report = document.querySelector<HTMLDialogElement>("#coopSummary[open]");
  report?.close();
  if (report) showDialog(report);
  services.virizaGuest?.refresh();
}

function hideScreen(): void {
  screen?.close();
}

publish("virizaFirstRun", { isTraining, showScreen, hideScreen, refreshUpgrade: draw });
