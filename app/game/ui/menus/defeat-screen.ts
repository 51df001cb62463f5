/** The screen after a defeat. It shows the cause, the score, a tip and the next upgrade, and starts the next attempt. */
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
import { modeDefeatLine } from "../../progression/modes/mode-cards";
import { nextUpgrade } from "./next-upgrade";

declare module "../../core/operations" {
  interface Operations {
    /** Additions to the defeat screen: rows above its buttons, or buttons in front of the others. Wrap this to add one. */
    defeatParts(place: "rows" | "actions"): TemplateResult[];
    /** The coins that the defeat screen shows. */
    getDefeatCoins(): number;
  }
}

declare module "../../core/services" {
  interface Services {
    virizaFirstRun: {
      isTraining(): boolean;
      /** `bestBefore` is the best score before this run. */
      showScreen(cause: string, bestBefore: number): void;
      hideScreen(): void;
      /** Redraws the screen. Call this if the coins or the offers have changed. */
      refreshUpgrade(): void;
    };
  }
}

define("defeatParts", () => []);
define("getDefeatCoins", () => Math.round(run.runCoins));

interface Defeat {
  cause: string;
  bestBefore: number;
  /** A comment by the crew. */
  line?: StoryLine;
}

let screen: HTMLDialogElement | undefined;
let shown: Defeat = { cause: "", bestBefore: 0 };
/** The best score at the start of the run. `progress.bestScore` rises during the run. */
let bestAtStart = 0;
let openedAt = 0;

/** Ignores clicks for this time, because the player may still be pressing keys for the fight. */
const IGNORE_CLICKS_MS = 350;

/** Shows the screen when the menu opens, after the lost ship has broken up. */
let showWithMenu: (() => void) | undefined;

on("menuOpened", () => {
  showWithMenu?.();
  showWithMenu = undefined;
});

on("runStarting", () => {
  hideScreen();
  showWithMenu = undefined;
  bestAtStart = progress.bestScore || 0;
});

wrap("gameOver", "defeat-screen", (next) => (message = "") => {
  const wasRunning = run.gameRunning;
  const isDefeat = run.playerHealth <= 0 || run.carrierIntegrity <= 0 || /went down/i.test(message);
  const isOver = next(message);
  if (!isOver || !wasRunning || !isDefeat) return isOver;
  const show = () => showScreen(message, bestAtStart);
  if (menuDelay()) showWithMenu = show;
  else show();
  return isOver;
});

/** The first row that matches the cause applies. Seeker mines are excluded because they follow the ship. */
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
  return TIPS.find(([pattern]) => pattern.test(cause))?.[1]() ?? "";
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

/** Restarts the same sector or mode. The screen closes after the start, so that the menu doesn't flash in between. */
async function tryAgain(event: Event): Promise<void> {
  if (event.timeStamp - openedAt < IGNORE_CLICKS_MS) return;
  if (ops.ensurePilotName()) await ops.startGame(run.mode ? { mode: run.mode } : { sector: run.levelIndex + 1 });
  hideScreen();
}

function toMenu(event: Event): void {
  if (event.timeStamp - openedAt >= IGNORE_CLICKS_MS) hideScreen();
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
      <div class="dv-death-words">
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
        <div class="dv-death-next">
          <p class="dv-death-tip">${tipFor(cause, isCarrierLost)}</p>
          ${upgradeBox()} ${assist ? html`<p class="dv-death-assist">${assist}</p>` : nothing}
          ${modeDefeatLine()} ${ops.defeatParts("rows")}
        </div>
      </div>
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
  // Reopen the squad's report, so that it is on top of this screen.
  const report = document.querySelector<HTMLDialogElement>("#coopSummary[open]");
  report?.close();
  if (report) showDialog(report);
  services.virizaGuest?.refresh();
}

function hideScreen(): void {
  screen?.close();
}

publish("virizaFirstRun", { isTraining, showScreen, hideScreen, refreshUpgrade: draw });
