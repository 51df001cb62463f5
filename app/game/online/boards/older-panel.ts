/**
 * The old scoreboard with the best twelve pilots. The Leaderboard page has replaced it, so it is always hidden; but the
 * desktop window's self-check reads it, and a failed score upload is reported in its status line.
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
    /** Loads and draws the old scoreboard. Never rejects. */
    refreshScoreboard(): Promise<void>;
    /** Draws the old scoreboard from `run.scoreboardPlayers`. */
    renderScoreboard(): void;
  }
}

declare module "../../core/state/run" {
  interface RunState {
    /** The last response for the old scoreboard. */
    scoreboardPlayers: ScoreboardPlayer[];
    /**
     * True from the start to the end of a load; `refreshScoreboard` uses it to keep loads from
     * overlapping.
     */
    scoreboardLoading: boolean;
    /** Pilots online; null after a failed request. */
    scoreboardOnlineCount: number | null;
  }
}

// Runs on import, so `renderScoreboard` finds a list to sort even before the first load.
Object.assign(run, { scoreboardPlayers: [], scoreboardLoading: false, scoreboardOnlineCount: null });

const TIMEOUT_MS = 5000;
const MAX_ROWS = 12;
const MEDALS = ["gold", "silver", "bronze"];

/**
 * Made when the Leaderboard page first asks for its cards, then reused. A load before that still
 * fills `run`.
 */
let panel: HTMLElement | undefined;

// Other pages pass through unchanged. On the Leaderboard page the panel comes after the cards of
// the other layers.
wrap("menuCards", "older-panel", (next) => (page) => {
  if (page !== "leaderboard") return next(page);
  if (!panel) {
    panel = document.createElement("section");
    panel.id = "scoreboardPanel";
    panel.hidden = true;
    // Drawn only once. Later changes go to the parts inside, which are found by their ids: the
    // status line through `setStatusLine`, the list through its own `render`. So the ids must
    // stay.
    render(
      html`<h3>Scoreboard</h3>
        <button id="refreshScoreboardButton" type="button" @click=${() => ops.refreshScoreboard()}>Refresh</button>
        <p id="scoreboardStatus" role="status" aria-live="polite">Loading pilots...</p>
        <div id="scoreboardList"></div>`,
      panel,
    );
    // Needs `panel` to be set, and shows what was loaded before the panel existed.
    ops.renderScoreboard();
  }
  return [...next(page), panel];
});

const setStatusLine = (text: string) => setHudText(panel?.querySelector<HTMLElement>("#scoreboardStatus"), text);

define("refreshScoreboard", async () => {
  // A second call during a load returns at once and doesn't wait for the first.
  if (run.scoreboardLoading) return;
  run.scoreboardLoading = true;
  setStatusLine("Fetching online pilots...");
  ops.renderScoreboard();
  try {
    const response = await askService("/api/scoreboard", { timeoutMs: TIMEOUT_MS });
    // A response that isn't a plain record is taken as the list itself, which comes without a
    // count.
    const { players, onlinePlayers } = isPlainRecord(response)
      ? response
      : { players: response, onlinePlayers: undefined };
    run.scoreboardPlayers = normalizeScoreboardPlayers(players);
    // Without a count this is NaN, not null, which stands for a failed request. The status line
    // shows both NaN and 0 as "0 pilots".
    run.scoreboardOnlineCount = Number(onlinePlayers);
    const count = run.scoreboardOnlineCount || 0;
    setStatusLine(`${count} pilot${count === 1 ? "" : "s"} online - server records only.`);
  } catch {
    run.scoreboardPlayers = [];
    run.scoreboardOnlineCount = null;
    setStatusLine("Online scoreboard unavailable. No local records are shown.");
  }
  // Reached after a failure too, because the `catch` ends the error there. If the flag stayed
  // true, no later load would start.
  run.scoreboardLoading = false;
  ops.renderScoreboard();
});

define("renderScoreboard", () => {
  const list = panel?.querySelector<HTMLElement>("#scoreboardList");
  if (!list) return;
  // `toSorted` returns a new list, so the one in `run` keeps the order of the response. The rank
  // shown is the position after sorting.
  const best = run.scoreboardPlayers.toSorted((a, b) => b.score - a.score).slice(0, MAX_ROWS);
  render(
    html`<div class="scoreboard-header-row"><span>Rank</span><span>Pilot</span><span>Run</span><span>Score</span></div>
      ${best.map(row)}`,
    list,
  );
});

function row(player: ScoreboardPlayer, index: number) {
  const { name, weapon, pilotLevel, combo, daily, sector, wave, score } = player;
  // The status also becomes a CSS class, so any unexpected value is replaced by "offline".
  const status = ["online", "away"].includes(player.status) ? player.status : "offline";
  // From the fourth row on there is no medal, and the class stays empty.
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
