/**
 * Once per run, players who have lost the ship or the carrier can watch an ad to continue. The run is paused meanwhile.
 * If they decline, don't decide in time or get no ad, the run is over.
 */
import { html, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { emitEnergyRing, emitParticles } from "../../engine/effects/emitters";
import { removeAndRetire } from "../../engine/scene/disposal";
import { pauseRunForMenu, resumeMenuPausedRun } from "../../progression/run/menu-pause";
import { playAd } from "./ads";
import { log, portal } from "./sdk";

type Loss = "ship" | "carrier";

const TEXTS = {
  ship: ["Ship destroyed", "Watch a short ad to revive with 60% hull and keep your run."],
  carrier: ["Carrier destroyed", "Watch a short ad to repair the carrier and keep your run."],
} as const;

/** Time to decide. The bar in the dialog is empty a little earlier. */
const DECISION_MS = 8150;
/** Ignores keys for this long, because the player may still be pressing them for the fight. */
const IGNORE_KEYS_MS = 350;
const NOTICE = "Revived! Back in the fight.";
const NOTICE_MS = 2500;
const HIT_GRACE_MS = 3500;
const INVULNERABLE_MS = 2500;
const GREEN = 0x62e6ae;

const ACCEPT_KEYS = ["Enter", "Space"];
const DECLINE_KEYS = ["Escape", "Backspace", "KeyP"];

const { state } = portal;

let dialog: HTMLDialogElement | undefined;
/** The current offer, with the message for the end of the run; undefined if there is none. */
let offer: { loss: Loss; message?: string } | undefined;
let openedAt = 0;
let timer = 0;

function detectLoss(): Loss | undefined {
  if (run.playerHealth <= 0) return "ship";
  if (run.carrierIntegrity <= 0 && run.carrierMaxIntegrity > 0) return "carrier";
}

wrap("gameOver", "portal-revive", (next) => (message) => {
  if (offer) return false; // a second hit at the same moment
  const loss = detectLoss();
  const mayOffer = portal.ready && state.adsWork && !state.reviveUsed && !state.adBusy;
  if (!mayOffer || !loss || !run.gameRunning || run.tutorialMode) return next(message);
  state.reviveUsed = true;
  offer = { loss, message };
  pauseRunForMenu();
  show(loss);
  log(`revive offered (${loss})`);
  return false;
});

function show(loss: Loss): void {
  dialog ??= createDialog();
  draw(loss);
  dialog.classList.add("show");
  showDialog(dialog);
  openedAt = performance.now();
  timer = window.setTimeout(decline, DECISION_MS);
  window.addEventListener("keydown", handleKey, { capture: true });
}

function createDialog(): HTMLDialogElement {
  const element = document.createElement("dialog");
  element.id = "dvCgRevive";
  element.setAttribute("aria-labelledby", "dvCgReviveTitle");
  // The back button of a gamepad or a phone.
  element.addEventListener("cancel", (event) => {
    event.preventDefault();
    decline();
  });
  return element;
}

function draw(loss: Loss, isWaiting = false): void {
  if (!dialog) return;
  dialog.classList.toggle("waiting", isWaiting);
  const [kicker, text] = TEXTS[loss];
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

/** Handles all keys, so that none reaches the game. */
function handleKey(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
  if (event.repeat || performance.now() - openedAt < IGNORE_KEYS_MS) return;
  if (ACCEPT_KEYS.includes(event.code)) accept();
  if (DECLINE_KEYS.includes(event.code)) decline();
}

function close(): void {
  clearTimeout(timer);
  window.removeEventListener("keydown", handleKey, { capture: true });
  dialog?.classList.remove("show", "waiting");
  dialog?.close();
}

const isDecided = () => !offer || Boolean(dialog?.classList.contains("waiting"));

function decline(): void {
  if (isDecided()) return;
  log("revive declined");
  endRun();
}

function endRun(): void {
  const message = offer?.message;
  close();
  offer = undefined;
  ops.gameOver(message);
}

async function accept(): Promise<void> {
  if (!offer || isDecided() || state.adBusy) return;
  const { loss } = offer;
  clearTimeout(timer);
  draw(loss, true);
  const { ok } = await playAd("rewarded");
  if (ok) {
    close();
    offer = undefined;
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

  window.focus(); // the ad had the focus
  resumeMenuPausedRun();
  if (!run.gameRunning) return; // the pilot was signed out in the meantime
  // These must be set after the pause has ended, which moves all of the run's times.
  const now = clock.now();
  run.playerHitGraceUntil = now + HIT_GRACE_MS;
  run.dashInvulnerableUntil = now + INVULNERABLE_MS;
  const place = visibleShipPosition();
  emitEnergyRing({ x: place.x, y: 0.4, z: place.z }, GREEN, 1.2, 0.06);
  emitParticles(place, 50, GREEN, true);
  ops.showMegaToast(NOTICE, "", { ms: NOTICE_MS });
  speak(NOTICE, NOTICE_MS);
  ops.updateHud();
  services.virizaStory?.event("revive");
  log(`revived (${loss})`);
}
