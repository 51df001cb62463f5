/** The screen after winning the daily challenge. */
import { html, nothing, render } from "lit-html";
import { showDialog } from "../../core/browser/dialogs";
import { formatScore } from "../../core/tables";
import type { DailyResult } from "./daily-challenge";

/**
 * Created at the first win and then reused, so later wins render into the same dialog.
 */
let screen: HTMLDialogElement | undefined;
let openedAt = 0;

/** Ignores input for this long, in ms: it was still meant for the boss. */
const IGNORE_INPUT_MS = 600;

function submit(event: Event): void {
  // Cancelling the submit keeps the form from closing the dialog. With openedAt at 10000, a press
  // at 10400 is ignored and one at 10700 closes it. Both times count from the same origin, which
  // Date.now() would not.
  if (event.timeStamp - openedAt < IGNORE_INPUT_MS) event.preventDefault();
}

export function showDailyWin({ id, score, best, reward }: DailyResult): void {
  screen ??= document.createElement("dialog");
  screen.id = "dlyWin";
  screen.className = "dv-whole";
  screen.setAttribute("aria-labelledby", "dlyWinTitle");
  render(
    html`<form method="dialog" @submit=${submit}>
      <p class="dv-kicker">Daily challenge - ${id}</p>
      <h2 id="dlyWinTitle">Daily challenge cleared!</h2>
      <p class="dly-win-points"><b>${formatScore(score)}</b> points</p>
      <p>The boss is down: +25% points.</p>
      ${best ? html`<p class="dly-win-gain">New best today!</p>` : nothing}
      ${reward ? html`<p class="dly-win-gain">+${reward} coins</p>` : nothing}
      <button class="dv-btn primary big" autofocus>Continue</button>
    </form>`,
    screen,
  );
  // Set anew for each win, and before the dialog shows, so that no press is measured against an
  // earlier opening.
  openedAt = performance.now();
  showDialog(screen);
}
