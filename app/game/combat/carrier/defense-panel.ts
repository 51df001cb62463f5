/** The carrier defence's UI: a small shop during countdowns, and the emergency shield's button. */
import { html, render, svg } from "lit-html";
import { setHidden, setHudText } from "../../core/browser/page-elements";
import { clock } from "../../core/loop/clock";
import { isLastSectorCleared } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isUnlocked } from "../../core/state/unlocks";
import { formatScore } from "../../core/tables";
import { activateShield, buy, type DefenseKind, integrity, isWorthBuying, price } from "./defense-kit";
import { defenseRun, defenseState, MAX_TURRETS } from "./defense-state";
import { domeDuration, domeTimeLeft } from "./emergency-dome";

/**
 * What one offer shows. The detail is a function because its text holds live numbers, so each
 * render asks for it again.
 */
interface Row {
  name: string;
  /** For phones. */
  shortName: string;
  icon: unknown;
  detail(): string;
}

/**
 * The key order here is the order of the buttons, since KINDS is read from this object. Each key
 * is also the kind that a click passes to `buy`.
 */
const ROWS: Readonly<Record<DefenseKind, Row>> = {
  repair: {
    name: "Emergency repair",
    shortName: "Repair",
    icon: svg`<path d="M9 4h6v5h5v6h-5v5H9v-5H4V9h5z"/>`,
    // The 30 is plain text, so it has to change together with REPAIRED_SHARE in the defence kit.
    detail: () => `+30% integrity (now ${integrity()}%)`,
  },
  shield: {
    name: "Shield charge",
    shortName: "Shield",
    icon: svg`<path d="M3 18a9 9 0 0 1 18 0zM7.5 18a9 13 0 0 1 4.5-9 9 13 0 0 1 4.5 9"/>`,
    detail: () => `${defenseRun.charges} ready, ${Math.round(domeDuration() / 1000)} s dome`,
  },
  turret: {
    name: "Deck turret",
    shortName: "Turret",
    icon: svg`<path d="M5 20h14M7.5 20v-4h9v4M8 16v-5h7v5M13 11l6-6M10 11l6-6"/>`,
    // Counts the turrets in `defenseState`, the same number that `isWorthBuying` compares with the
    // maximum, not the purchases in `defenseRun`.
    detail: () => `${defenseState.turrets.length}/${MAX_TURRETS} on deck (this run)`,
  },
};
const KINDS = Object.keys(ROWS) as DefenseKind[];

let panel: HTMLElement | undefined;
let badge: HTMLButtonElement | undefined;

on("ready", () => {
  panel = document.createElement("section");
  Object.assign(panel, { id: "cdPanel", ariaLabel: "Carrier upgrades", hidden: true });
  ops.placeInCockpit("side", panel);

  badge = document.createElement("button");
  Object.assign(badge, { id: "cdBadge", type: "button", className: "cockpit-button", hidden: true });
  badge.title = "Emergency shield: tap to raise it";
  badge.dataset.key = "B"; // shown when a gamepad is in use
  // The arrow function keeps the click event from arriving as the `reason` argument, so the
  // default "manual" applies.
  badge.addEventListener("click", () => activateShield());
  ops.placeInCockpit("carrier", badge);
});

/**
 * An infinite end is a wait without a fixed length, not a countdown, so it doesn't open the shop.
 */
const isCountdown = (end: number) => Number.isFinite(end) && end > clock.now();

on("hudUpdate", () => {
  if (!panel || !badge) return;
  const isShown = run.gameRunning && isUnlocked("carrier");
  const isPause = isCountdown(run.wavePauseUntil) || isCountdown(run.levelPauseUntil);
  setHidden(badge, !isShown);
  setHidden(panel, !isShown || isLastSectorCleared() || !isPause);
  if (isShown) drawBadge(badge);
  // Reads the visibility that was set just above, so a hidden panel costs no rendering.
  if (!panel.hidden) drawPanel(panel);
});

function drawBadge(badge: HTMLElement): void {
  const left = domeTimeLeft();
  // Rounded up, so the label never reads 0 s while the dome is up: 4200 ms left shows 5 s, and 1
  // ms still shows 1 s.
  setHudText(badge, left > 0 ? `SHIELD ${Math.ceil(left / 1000)}s` : `SHIELD x${defenseRun.charges}`);
  badge.classList.toggle("on", left > 0);
  badge.classList.toggle("ready", left === 0 && defenseRun.charges > 0);
  badge.classList.toggle("empty", left === 0 && defenseRun.charges === 0);
}

/** The values that the panel was last rendered with. */
let rendered = "";

function drawPanel(panel: HTMLElement): void {
  // Whatever can change the panel's look has to be part of this key, or the panel goes stale. The
  // repair price stands for all three, which depend on the same sector and the same price factor.
  const state = [
    progress.coins,
    integrity(),
    defenseRun.charges,
    defenseState.turrets.length,
    domeDuration(),
    price.repair(),
  ].join();
  if (state === rendered) return;
  rendered = state;
  render(
    html`<h3>Carrier <span>${formatScore(Math.floor(progress.coins))} coins</span></h3>
      ${KINDS.map((kind) => offer(kind, ROWS[kind]))}`,
    panel,
  );
}

function offer(kind: DefenseKind, { name, shortName, icon, detail }: Row) {
  const cost = price[kind]();
  // Only turrets have a maximum. At full integrity the repair button is merely disabled and keeps
  // showing its price.
  const isMax = kind === "turret" && !isWorthBuying(kind);
  return html`<button
    type="button"
    class="cockpit-button"
    data-buy=${kind}
    aria-label="${name}, ${detail()}, ${isMax ? "MAX" : `${cost} coins`}"
    ?disabled=${!isWorthBuying(kind) || progress.coins < cost}
    @click=${() => buy(kind)}
  >
    <svg class="dv-icon" viewBox="0 0 24 24" aria-hidden="true">${icon}</svg>
    <span>${name}<small>${detail()}</small></span>
    <em>${shortName}</em>
    <b>${isMax ? "MAX" : cost}</b>
  </button>`;
}
