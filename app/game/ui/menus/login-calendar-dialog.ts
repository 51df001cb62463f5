/** The login calendar's dialog. It opens by itself at most once a day; the deck's cards open it at any time. */
import { html, nothing, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { isFreshDevice } from "../../core/browser/fresh-device";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { progress } from "../../core/state/progress";
import { formatScore } from "../../core/tables";
import { dayId } from "../../core/values/calendar";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { claimLogin, loginReady, loginRecord } from "../../progression/pilot/login-calendar";
import { LOGIN_REWARDS } from "../../progression/pilot/returning.data";
import { icon } from "./icons";
import { whenMenuIsIdle } from "./idle-menu";

/** The day on which it opened by itself last. */
export const CALENDAR_SHOWN_KEY = "virizaCalendarShown";

let dialog: HTMLDialogElement | undefined;

/** Opens the calendar; without `force` only when there is something to claim. */
export function showLogin(force = false): void {
  if (!force && !loginReady()) return;
  if (!dialog) {
    dialog = document.createElement("dialog");
    dialog.id = "rwLogin";
    dialog.setAttribute("aria-labelledby", "rwTitle");
    // The box fills the dialog: only what is dimmed around it answers as the dialog itself.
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

/** `paid`: coins that were claimed just now. */
function draw(paid = 0): void {
  if (!dialog) return;
  const { step } = loginRecord();
  const isReady = paid === 0 && loginReady();
  const isCycleDone = paid > 0 && step === 0;
  render(
    html`<div class="rw-box">
      <p class="dv-kicker">Daily reward</p>
      <h2 id="rwTitle" class=${paid > 0 ? "paid" : ""}>${heading(paid, isReady)}</h2>
      <p>One reward each day you play. Missing a day never resets the calendar. Day 7 is the big one.</p>
      <ol>
        ${LOGIN_REWARDS.map((coins, index) => {
          const isTaken = isCycleDone || index < step;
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
