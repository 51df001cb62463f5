/** The dialog with the daily rewards. It opens by itself once a day; the cards on the Play page can open it at any time. */
import { html, nothing, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { isFreshDevice } from "../../core/browser/fresh-device";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { progress } from "../../core/state/progress";
import { formatScore } from "../../core/tables";
import { dayId } from "../../core/values/calendar";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { claimLogin, loginReady, loginRecord } from "../../progression/pilot/login-calendar";
import { LOGIN_REWARDS } from "../../progression/pilot/return-rewards.data";
import { icon } from "./icons";
import { whenMenuIsIdle } from "./idle-menu";

/** Storage key of the last day on which it opened by itself. */
export const CALENDAR_SHOWN_KEY = "virizaCalendarShown";

let dialog: HTMLDialogElement | undefined;

/** Without `force` it only opens if there is a reward to claim. */
export function showLogin(force = false): void {
  if (!force && !loginReady()) return;
  if (!dialog) {
    dialog = document.createElement("dialog");
    dialog.id = "rwLogin";
    dialog.setAttribute("aria-labelledby", "rwTitle");
    // The box fills the dialog, so only clicks on the backdrop have the dialog itself as their target.
    dialog.addEventListener("click", ({ target }) => target === dialog && dialog?.close());
  }
  draw();
  showDialog(dialog);
}

function claim(): void {
  draw(claimLogin());
}

const close = () => dialog?.close();

function heading(paid: number, isReady: boolean): string {
  if (paid > 0) return `+${formatScore(paid)} coins!`;
  return isReady ? "Your daily reward is ready" : "Come back tomorrow";
}

/** `paid`: the coins that were just claimed. */
function draw(paid = 0): void {
  if (!dialog) return;
  const { step } = loginRecord();
  const isReady = paid === 0 && loginReady();
  const isCalendarComplete = paid > 0 && step === 0;
  render(
    html`<div class="rw-box">
      <p class="dv-kicker">Daily reward</p>
      <h2 id="rwTitle" class=${paid > 0 ? "paid" : ""}>${heading(paid, isReady)}</h2>
      <p>One reward each day you play. Missing a day never resets the calendar. Day 7 is the big one.</p>
      <ol>
        ${LOGIN_REWARDS.map((coins, index) => {
          const isTaken = isCalendarComplete || index < step;
          return html`<li class=${isTaken ? "taken" : ""} aria-current=${isReady && index === step ? "date" : nothing}>
            <span>Day ${index + 1}</span>
            <b>${coins}</b>
            <small>coins</small>
            ${isTaken ? html`${icon("check")}<span class="sr-only">taken</span>` : nothing}
          </li>`;
        })}
      </ol>
      <div class="dv-actions">
        ${isReady ? html`<button type="button" class="dv-btn primary" @click=${claim}>Claim</button>` : nothing}
        <button type="button" class="dv-btn" data-rw-close @click=${close}>${isReady ? "Later" : "Close"}</button>
      </div>
    </div>`,
    dialog,
  );
  if (dialog.open) dialog.querySelector("button")?.focus();
}

whenMenuIsIdle(() => {
  const today = dayId();
  if (!progress.tutorialComplete || isFreshDevice() || !loginReady() || safeStorageGet(CALENDAR_SHOWN_KEY) === today)
    return false;
  safeStorageSet(CALENDAR_SHOWN_KEY, today);
  showLogin();
  playUiSound("open");
  return true;
});
