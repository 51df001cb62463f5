/** The squad report after a run: each pilot's kills, damage and revives, the MVP, and the winner of a race. */
import { html, nothing, render } from "lit-html";
import { isBreakingUp } from "../../combat/ships/breakup";
import { showDialog } from "../../core/browser/dialogs";
import { on } from "../../core/moments";
import type { MessageOf, SquadMessage } from "../../core/online-messages";
import { run } from "../../core/state/run";
import { formatScore } from "../../core/tables";
import { whenMenuIsIdle } from "../../ui/menus/idle-menu";
import { modeLabel } from "./modes.data";
import { myId } from "./squad";
import { coinBonus } from "./squad-rules";
import { loadTeamBoard } from "./team-board";

type RunSummary = MessageOf<SquadMessage, "run-summary">;

let dialog: HTMLDialogElement | undefined;
/** Shown once the ship's breakup or the campaign's ending has been played. */
let pending: RunSummary | undefined;

/**
 * Drops the summary if a run is under way. Otherwise it loads the team board of the summary's
 * mode, then opens the report at once or keeps it in pending. Only one summary can wait, so a
 * newer one replaces it.
 */
export function showSummary(summary: RunSummary): void {
  if (run.gameRunning) return; // the pilot has already started the next run
  loadTeamBoard(summary.mode);
  const isEnding = document.documentElement.classList.contains("dv-ending");
  if (isBreakingUp() || isEnding) pending = summary;
  else open(summary);
}

/**
 * Returns true only if a report was opened. Both the menu event and the idle menu call it, so
 * pending is cleared to show each stored summary just once.
 */
function openPending(): boolean {
  if (!pending) return false;
  open(pending);
  pending = undefined;
  return true;
}

on("menuOpened", openPending, { order: "last" });
whenMenuIsIdle(openPending);

// A new run removes the old report in both forms, the one that waits and the one on screen. The
// dialog element is kept for the next report.
on("runStarting", () => {
  pending = undefined;
  dialog?.close();
});

/**
 * A winner who isn't in the list of players, or has no name, is called "Someone".
 */
function titleOf({ mode, winner, players }: RunSummary): string {
  if (mode !== "race") return "Squad report";
  if (winner === myId()) return "You win the race!";
  return `${players.find(({ id }) => id === winner)?.name || "Someone"} wins the race`;
}

function open(summary: RunSummary): void {
  const { mode, mvp, teamScore } = summary;
  // toSorted makes a new array, so the summary keeps its own order. Pilots with equal kills stay
  // in the order in which they came.
  const players = summary.players.toSorted((a, b) => b.kills - a.kills);
  if (!dialog) {
    dialog = document.createElement("dialog");
    dialog.id = "coopSummary";
    dialog.className = "dv-whole";
    dialog.setAttribute("aria-labelledby", "coopSummaryTitle");
  }
  // The service counts from the messages between the pilots. If only one has flown, there are none.
  const hasStats = players.length > 1 || players[0]?.damage;
  // The bonus is worked out from the pilots in the summary, not from the present squad, which may
  // have changed since the run. Three pilots have two mates each, which gives 20%.
  render(
    html`<form method="dialog">
      <p class="dv-kicker">${modeLabel(mode)} · team score ${formatScore(teamScore)}</p>
      <h2 id="coopSummaryTitle">${titleOf(summary)}</h2>
      <table ?hidden=${!hasStats}>
        <thead>
          <tr>
            <th>Pilot</th>
            <th>Kills</th>
            <th>Damage</th>
            <th>Revives</th>
          </tr>
        </thead>
        <tbody>
          ${players.map(
            ({ id, name, kills, damage, revives }) => html`<tr class=${id === myId() ? "me" : ""}>
              <th>${id === mvp ? html`<i>MVP</i> ` : nothing}${name}</th>
              <td>${formatScore(kills)}</td>
              <td>${formatScore(damage)}</td>
              <td>${formatScore(revives)}</td>
            </tr>`,
          )}
        </tbody>
      </table>
      ${players.length > 1 ? html`<p>Co-op bonus: +${coinBonus(players.length - 1)}% coins this run.</p>` : nothing}
      <button class="dv-btn primary big" autofocus>Continue</button>
    </form>`,
    dialog,
  );
  showDialog(dialog);
}
