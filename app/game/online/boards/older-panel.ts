/**
 * The older scoreboard: the twelve best pilots of the plain list. The Leaderboard page has taken its place, and it stays
 * hidden there; the desktop shell's self-check reads it, and a failed upload of a score is told in its status line.
 */
import { html, nothing, render } from "lit-html";
import { askService } from "../../core/browser/ask-service";
import { setHudText } from "../../core/browser/page-elements";
import { define, ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { isPlainRecord } from "../../progression/record/plain-values";
import type { ScoreboardPlayer } from "../../progression/record/scoreboard-rows";
import { normalizeScoreboardPlayers } from "../../progression/record/scoreboard-rows";

declare module "../../core/operations" {
  interface Operations {
    /** Fetches the older scoreboard and draws it; it never rejects. */
    refreshScoreboard(): Promise<void>;
    /** Draws it from `run.scoreboardPlayers`. */
    renderScoreboard(): void;
  }
}

declare module "../../core/state/run" {
  interface RunState {
    /** The older scoreboard's last answer. */
    scoreboardPlayers: ScoreboardPlayer[];
    scoreboardLoading: boolean;
    /** Pilots online; none when the last request has failed. */
    scoreboardOnlineCount: number | null;
  }
}

Object.assign(run, { scoreboardPlayers: [], scoreboardLoading: false, scoreboardOnlineCount: null });

const TIMEOUT_MS = 5000;
const ROWS = 12;
const MEDALS = ["gold", "silver", "bronze"];

let panel: HTMLElement | undefined;

wrap("menuCards", "older-panel", (next) => (page) => {
  if (page !== "leaderboard") return next(page);
  if (!panel) {
    panel = document.createElement("section");
    panel.id = "scoreboardPanel";
    panel.hidden = true;
    render(
      html`<h3>Scoreboard</h3>
        <button id="refreshScoreboardButton" type="button" @click=${() => ops.refreshScoreboard()}>Refresh</button>
        <p id="scoreboardStatus" role="status" aria-live="polite">Loading pilots...</p>
        <div id="scoreboardList"></div>`,
      panel,
    );
    ops.renderScoreboard();
  }
  return [...next(page), panel];
});

const say = (text: string) => setHudText(panel?.querySelector<HTMLElement>("#scoreboardStatus"), text);

define("refreshScoreboard", async () => {
  if (run.scoreboardLoading) return;
  run.scoreboardLoading = true;
  say("Fetching online pilots...");
  ops.renderScoreboard();
  try {
    const answer = await askService("/api/scoreboard", { timeoutMs: TIMEOUT_MS });
    const { players, onlinePlayers } = isPlainRecord(answer) ? answer : { players: answer, onlinePlayers: undefined };
    run.scoreboardPlayers = normalizeScoreboardPlayers(players);
    run.scoreboardOnlineCount = Number(onlinePlayers);
    const count = run.scoreboardOnlineCount || 0;
    say(`${count} pilot${count === 1 ? "" : "s"} online - server records only.`);
  } catch {
    run.scoreboardPlayers = [];
    run.scoreboardOnlineCount = null;
    say("Online scoreboard unavailable. No local records are shown.");
  }
  run.scoreboardLoading = false;
  ops.renderScoreboard();
});

define("renderScoreboard", () => {
  const list = panel?.querySelector<HTMLElement>("#scoreboardList");
  if (!list) return;
  const best = run.scoreboardPlayers.toSorted((a, b) => b.score - a.score).slice(0, ROWS);
  render(
    html`<div class="scoreboard-header-row"><span>Rank</span><span>Pilot</span><span>Run</span><span>Score</span></div>
      ${best.map(row)}`,
    list,
  );
});

function row(player: ScoreboardPlayer, index: number) {
  const { name, weapon, pilotLevel, combo, daily, sector, wave, score } = player;
  const status = ["online", "away"].includes(player.status) ? player.status : "offline";
  return html`<div class="scoreboard-row ${MEDALS[index] ?? ""}">
    <span class="scoreboard-rank">#${index + 1}</span>
    <span class="scoreboard-pilot">
      <b>${name}</b>
      <span class="scoreboard-meta">${weapon}</span>
      <span class="scoreboard-tags">
        <i>${status}</i> <i>Pilot L${pilotLevel ?? 1}</i> <i>Combo ${combo ?? 0}</i> ${daily ? html`<i>${daily}</i>` : nothing}
      </span>
    </span>
    <span class="scoreboard-run"><b>Sector ${sector}</b> Wave ${wave}</span>
    <span class="scoreboard-score">${score}</span>
    <span class="scoreboard-status-dot ${status}"></span>
  </div>`;
}
