/**
 * Once in a run a pilot who has lost the ship or the carrier may go on for an ad. The run waits as under the menu; whoever
 * declines, lets the time pass or gets no ad has lost it after all.
 */
import { html, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { speak } from "../../core/browser/spoken";
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { emitEnergyRing, emitParticles } from "../../engine/effects/emitters";
import { removeAndRetire } from "../../engine/scene/disposal";
import { pauseRunForMenu, resumeMenuPausedRun } from "../../progression/run/menu-pause";
import { playAd } from "./ads";
import { log, portal } from "./kit";

type Loss = "ship" | "carrier";

const WORDS = {
  ship: ["Ship destroyed", "Watch a short ad to revive with 60% hull and keep your run."],
  carrier: ["Carrier destroyed", "Watch a short ad to repair the carrier and keep your run."],
} as const;

/** The bar empties a little earlier. */
const PATIENCE_MS = 8150;
/** Keys that still fight for the ship choose nothing, for so many ms. */
const STILL_FIGHTING_MS = 350;
const NOTICE = "Revived! Back in the fight.";
const NOTICE_MS = 2500;
const SAFE_MS = 3500;
const UNTOUCHABLE_MS = 2500;
const GREEN = 0x62e6ae;

const YES_KEYS = ["Enter", "Space"];
const NO_KEYS = ["Escape", "Backspace", "KeyP"];

const { state } = portal;

let dialog: HTMLDialogElement | undefined;
/** What was lost, and what the run's end would have said. */
let offered: { loss: Loss; message?: string } | undefined;
let openedAt = 0;
let timer = 0;

function lossOf(): Loss | undefined {
  if (run.playerHealth <= 0) return "ship";
  if (run.carrierIntegrity <= 0 && run.carrierMaxIntegrity > 0) return "carrier";
}

wrap("gameOver", "portal-revive", (next) => (message) => {
  if (offered) return false; // a second hit in the same moment
  const loss = lossOf();
  const mayOffer = portal.ready && state.adsWork && !state.reviveUsed && !state.adBusy;
  if (!mayOffer || !loss || !run.gameRunning || run.tutorialMode) return next(message);
  state.reviveUsed = true;
  offered = { loss, message };
  pauseRunForMenu();
  show(loss);
  log(`revive offered (${loss})`);
  return false;
});

function show(loss: Loss): void {
  dialog ??= build();
  draw(loss);
  dialog.classList.add("show");
  showDialog(dialog);
  openedAt = performance.now();
  timer = window.setTimeout(decline, PATIENCE_MS);
  window.addEventListener("keydown", takeKey, { capture: true });
}

function build(): HTMLDialogElement {
  const element = document.createElement("dialog");
  element.id = "dvCgRevive";
  element.setAttribute("aria-labelledby", "dvCgReviveTitle");
  // A gamepad's or a phone's way back.
  element.addEventListener("cancel", (event) => {
    event.preventDefault();
    decline();
  });
  return element;
}

function draw(loss: Loss, isWaiting = false): void {
  if (!dialog) return;
  dialog.classList.toggle("waiting", isWaiting);
  const [kicker, text] = WORDS[loss];
  render(
    html`<p class="dv-kicker">${kicker}</p>
      <h2 id="dvCgReviveTitle">Keep going?</h2>
      <p>${text}</p>
      <div class="revive-choice">
        <button type="button" class="dv-btn primary big go" autofocus ?disabled=${isWaiting} @click=${accept}>
          Revive <i class="ad-tag">AD</i>
        </button>
        <button type="button" class="dv-btn big no" ?disabled=${isWaiting} @click=${decline}>No thanks</button>
      </div>
      <div class="dv-bar"><i></i></div>`,
    dialog,
  );
}

/** No key reaches the game. */
function takeKey(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
  if (event.repeat || performance.now() - openedAt < STILL_FIGHTING_MS) return;
  if (YES_KEYS.includes(event.code)) accept();
  if (NO_KEYS.includes(event.code)) decline();
}

function close(): void {
  clearTimeout(timer);
  window.removeEventListener("keydown", takeKey, { capture: true });
  dialog?.classList.remove("show", "waiting");
  dialog?.close();
}

const isDecided = () => !offered || Boolean(dialog?.classList.contains("waiting"));

function decline(): void {
  if (isDecided()) return;
  log("revive declined");
  endRun();
}

function endRun(): void {
  const message = offered?.message;
  close();
  offered = undefined;
  ops.gameOver(message);
}

async function accept(): Promise<void> {
  if (!offered || isDecided() || state.adBusy) return;
  const { loss } = offered;
  clearTimeout(timer);
  draw(loss, true);
  const { ok } = await playAd("rewarded");
  if (ok) {
    close();
    offered = undefined;
    revive(loss);
  } else {
    log("revive ad failed");
    endRun();
  }
}

function revive(loss: Loss): void {
  if (loss === "ship" || run.playerHealth <= 0) run.playerHealth = Math.ceil(0.6 * ops.getMaxHealth());
  run.playerArmor = ops.getMaxArmor();
  if (loss === "carrier" || run.carrierIntegrity <= 0) run.carrierIntegrity = Math.ceil(0.5 * run.carrierMaxIntegrity);
  for (const shot of run.enemyProjectiles) removeAndRetire(shot);
  run.enemyProjectiles = [];

  window.focus(); // the ad has had it
  resumeMenuPausedRun();
  if (!run.gameRunning) return; // the pilot was signed out meanwhile
  // Only now: the end of the pause moves all times on.
  const now = clock.now();
  run.playerHitGraceUntil = now + SAFE_MS;
  run.dashInvulnerableUntil = now + UNTOUCHABLE_MS;
  const place = shipSeenAt();
  emitEnergyRing({ x: place.x, y: 0.4, z: place.z }, GREEN, 1.2, 0.06);
  emitParticles(place, 50, GREEN, true);
  ops.showMegaToast(NOTICE, "", { ms: NOTICE_MS });
  speak(NOTICE, NOTICE_MS);
  ops.updateHud();
  services.virizaStory?.event("revive");
  log(`revived (${loss})`);
}
