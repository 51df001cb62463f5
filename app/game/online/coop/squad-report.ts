/** The squad's report: what each pilot did in the run, who was the best, and who has won the race. */
import { html, nothing, render } from "lit-html";
import { isBreakingUp } from "../../combat/ships/breakup";
import { showDialog } from "../../core/browser/dialogs";
import { on } from "../../core/moments";
import { run } from "../../core/state/run";
import { formatScore } from "../../core/tables";
import { modeLabel, type SquadMode } from "./modes.data";
import { myId } from "./squad";
import { coinBonus } from "./squad-rules";
import { loadTeamBoard } from "./team-board";

interface Deeds {
  id: string;
  name?: string;
  kills?: number;
  damage?: number;
  revives?: number;
}

export interface RunSummary {
  mode?: string;
  /** Of a race. */
  winner?: string;
  mvp?: string;
  teamScore?: number;
  players?: Deeds[];
}

let dialog: HTMLDialogElement | undefined;
/** What the lost ship's breakup holds back, as it does the menu. */
let waiting: RunSummary | undefined;

export function showReport(summary: RunSummary): void {
  if (run.gameRunning) return; // the next run is on
  loadTeamBoard((summary.mode ?? "coop") as SquadMode);
  if (isBreakingUp()) waiting = summary;
  else open(summary);
}

// Further out than the defeat screen, which lies under it.
on("menuOpened", () => {
  if (waiting) open(waiting);
  waiting = undefined;
});

on("runStarting", () => {
  waiting = undefined;
  dialog?.close();
});

function titleOf({ mode, winner }: RunSummary, players: readonly Deeds[]): string {
  if (mode !== "race") return "Squad report";
  if (winner === myId()) return "You win the race!";
  return `${players.find(({ id }) => id === winner)?.name || "Someone"} wins the race`;
}

function open(summary: RunSummary): void {
  const players = (summary.players ?? []).toSorted((a, b) => (b.kills ?? 0) - (a.kills ?? 0));
  if (!dialog) {
    dialog = document.createElement("dialog");
    dialog.id = "coopSummary";
    dialog.className = "dv-whole";
    dialog.setAttribute("aria-labelledby", "coopSummaryTitle");
  }
  // Kills and damage are counted from what pilots tell each other: of one who flew alone nothing is known.
  const isUncounted = players.length === 1 && !players[0]?.damage;
  render(
    html`<form method="dialog">
      <p class="dv-kicker">${modeLabel(summary.mode ?? "")} · team score ${formatScore(summary.teamScore ?? 0)}</p>
      <h2 id="coopSummaryTitle">${titleOf(summary, players)}</h2>
      <table ?hidden=${isUncounted}>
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
            ({ id, name, kills = 0, damage = 0, revives = 0 }) => html`<tr class=${id === myId() ? "me" : ""}>
              <th>${id === summary.mvp ? html`<i>MVP</i> ` : nothing}${name || "Pilot"}</th>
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
