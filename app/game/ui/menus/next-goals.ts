/** The "Your next goals" card for new pilots: the next upgrade, the daily reward, and installing the game. */
import { html, nothing, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { formatScore } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { loginInfo } from "../../progression/pilot/login-calendar";
import { whenMenuIsIdle } from "./idle-menu";
import { showLogin } from "./login-calendar-dialog";
import { nextUpgrade } from "./next-upgrade";

/** Pilots who have reached this sector no longer see the card. */
const EXPERIENCED_SECTOR = 6;
/**
 * Holds "1" once the card has been highlighted on this device.
 */
const SHOWN_KEY = "virizaGoalsShown";

/**
 * The best sector only counts if `maxSector` is 0 or missing, and without either the pilot is in
 * sector 1. Sector 5 is still new, sector 6 no longer.
 */
const isNewPilot = () => (progress.maxSector || progress.bestSector || 1) < EXPERIENCED_SECTOR;
/**
 * Needs a finished tutorial or at least one started run, and an account id.
 */
const isCardVisible = () =>
  isNewPilot() && (progress.tutorialComplete || progress.totalRunsStarted > 0) && progress.accountId !== "";

/**
 * Each row decides for itself whether it appears; only the reward row is there whenever the card
 * is.
 */
export function nextGoalsCard(): TemplateResult | typeof nothing {
  if (!isCardVisible()) return nothing;
  return html`<section id="rgCard" class="play-extra rg-card" aria-labelledby="rgTitle">
    <p class="dv-kicker">Your next goals</p>
    <h3 id="rgTitle">Keep going, pilot</h3>
    <ul class="dv-goal-rows">
      ${upgradeRow()} ${rewardRow()} ${installRow()}
    </ul>
  </section>`;
}

interface Row {
  title: string;
  text: string;
  button: string;
  /** Shows the button as a plain link. */
  isQuiet?: boolean;
  isDisabled?: boolean;
  /** Progress from 0 to 1. No bar without it. */
  ratio?: number;
  /**
   * Runs on a click, which a disabled button doesn't send.
   */
  act(): void;
}

function row({ title, text, button, isQuiet, isDisabled = false, ratio, act }: Row): TemplateResult {
  return html`<li>
    <b>${title}</b>
    <span>${text}</span>
    <button type="button" class=${isQuiet ? "dv-btn quiet" : "dv-btn"} ?disabled=${isDisabled} @click=${act}>
      ${button}
    </button>
    ${ratio === undefined ? nothing : html`<div class="dv-bar"><i style=${styleMap({ width: `${Math.round(100 * ratio)}%` })}></i></div>`}
  </li>`;
}

function upgradeRow(): TemplateResult | typeof nothing {
  const offer = nextUpgrade();
  if (!offer) return nothing;
  // Rounded down, so the text and the button agree: 91.7 coins for a price of 92 show as "91 / 92"
  // and "Soon".
  const coins = Math.floor(progress.coins);
  const isReady = coins >= offer.cost;
  return row({
    title: `${isReady ? "Upgrade ready" : "Next upgrade"}: ${offer.label}`,
    text: `${formatScore(Math.min(coins, offer.cost))} / ${formatScore(offer.cost)} coins${isReady ? "" : " · play a run to earn the rest"}`,
    button: isReady ? "Upgrade" : "Soon",
    isDisabled: !isReady,
    ratio: Math.min(1, coins / offer.cost),
    act: buy,
  });
}

/**
 * Asks for the offer again instead of using the drawn one, because coins and levels may have
 * changed since then.
 */
function buy(): void {
  const offer = nextUpgrade();
  if (!offer || progress.coins < offer.cost) return;
  offer.buy();
  playUiSound("module");
}

function rewardRow(): TemplateResult {
  const { ready, coins, day } = loginInfo();
  return row({
    title: `${ready ? "Daily reward ready" : "Come back tomorrow"}: +${coins} coins`,
    text: ready
      ? `Day ${day} of 7. Day 7 gives the big one.`
      : `Day ${day} of your daily rewards is waiting. Day 7 gives 800 coins.`,
    button: ready ? "Claim" : "See all",
    isQuiet: !ready,
    // Forced, since "See all" must open the calendar even when there is nothing to claim.
    act: () => showLogin(true),
  });
}

/**
 * The keys are the answers of `way()`. All but `prompt` describe steps that the pilot takes by
 * hand.
 */
const INSTALL_HINTS = {
  prompt: "Add Kalvion to your home screen or desktop: it opens like an app.",
  mac: 'On Mac (Safari): File menu, then "Add to Dock".',
  ipad: 'On iPad: tap Share, then "Add to Home Screen".',
  iphone: 'On iPhone: tap Share, then "Add to Home Screen".',
};

function installRow(): TemplateResult | typeof nothing {
  // Neither a missing service nor a missing way leaves anything to offer, so the row is dropped.
  const way = services.virizaInstall?.way();
  if (!way) return nothing;
  const isByHand = way !== "prompt";
  return row({
    title: "Play in one tap",
    text: INSTALL_HINTS[way],
    button: isByHand ? "OK" : "Install",
    isQuiet: isByHand,
    // Waits for the installation before redrawing, so that the row is built from the state after
    // it.
    act: async () => {
      if (isByHand) services.virizaInstall?.hideHint();
      else await services.virizaInstall?.install();
      ops.renderMenus();
    },
  });
}

/** After the first run, the card is highlighted in the menu. This happens once on each device. */
let hasFlown = false;
/**
 * Set when the menu opens and used up by the idle callback below, which may only find the card
 * later.
 */
let shouldHighlight = false;

on("runStarted", () => {
  hasFlown = true;
});

// Opening the menu during a run leaves `hasFlown` set, so the first opening after the run still
// counts.
on("menuOpened", () => {
  if (run.gameRunning || !hasFlown) return;
  hasFlown = false;
  shouldHighlight = isCardVisible() && safeStorageGet(SHOWN_KEY) !== "1";
});

// Returns true only if it highlighted the card. While the card isn't on the active page, the
// request stays pending.
whenMenuIsIdle(() => {
  // Only on the Play page. Pilots on another page stay there.
  const card = shouldHighlight && document.querySelector(".dv-play.active #rgCard");
  if (!card) return false;
  shouldHighlight = false;
  // Stored only now that the card is really on the screen. Storing it when the menu opens would
  // lose the highlight for pilots on another page.
  safeStorageSet(SHOWN_KEY, "1");
  card.classList.add("lit");
  // The class is removed after the animation. Redraws leave it alone, because the section's class
  // is fixed text in its template.
  card.addEventListener("animationend", () => card.classList.remove("lit"), { once: true });
  card.scrollIntoView({ block: "nearest", behavior: "smooth" });
  return true;
});
