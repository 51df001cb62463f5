/** The day's boss is beaten: a screen that celebrates it, over the deck of the carrier that was saved. */
import { html, nothing, render } from "lit-html";
import { showDialog } from "../core/dialogs";
import { formatScore } from "../core/tables";
import type { DailyResult } from "./daily-challenge";

/**
 * Created by the first win and kept, so a later win renders into the same element and lit-html
 * changes just the parts that differ.
 */
let screen: HTMLDialogElement | undefined;

export function showDailyWin({ id, score, best, reward }: DailyResult): void {
  screen ??= document.createElement("dialog");
  screen.id = "dlyWin";
  screen.setAttribute("aria-labelledby", "dlyWinTitle");
  // A reward of 0 is falsy, so its line is left out instead of reading "+0 coins". The button
  // submits a form of method "dialog", which closes the screen without a handler.
  render(
    html`<form method="dialog">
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
  showDialog(screen);
}
