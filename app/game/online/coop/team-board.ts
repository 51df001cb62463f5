/** The weekly team leaderboard of a squad mode. */
import { html, type TemplateResult } from "lit-html";
import { askService } from "../../core/browser/ask-service";
import { emit } from "../../core/moments";
import type { SquadMode } from "../../core/online-messages";
import { formatScore } from "../../core/tables";
import { modeLabel } from "./modes.data";

const ROWS = 5;

interface Team {
  names: string[];
  score: number;
}

let mode: SquadMode = "coop";
let teams: readonly Team[] | "loading" | "offline" = "loading";

/**
 * The wanted mode is stored before the request, so that a late answer can be recognised. If "race"
 * is chosen while "coop" is still loading, the answer for "coop" is dropped, whichever arrives
 * first.
 */
export async function loadTeamBoard(wanted: SquadMode): Promise<void> {
  mode = wanted;
  let loaded: typeof teams;
  try {
    const { entries } = await askService<{ entries?: Team[] }>(`/api/team-leaderboard?mode=${wanted}`);
    // An answer without a list counts as an empty board. Only a failed request shows as offline.
    loaded = Array.isArray(entries) ? entries.slice(0, ROWS) : [];
  } catch {
    loaded = "offline";
  }
  if (mode !== wanted) return; // another mode has been chosen meanwhile
  teams = loaded;
  emit("onlineChanged");
}

/**
 * The two words must be ruled out before the length is read, because a string has a length too.
 */
function rows(): TemplateResult | TemplateResult[] {
  if (teams === "loading") return html`<li>Loading...</li>`;
  if (teams === "offline") return html`<li>Leaderboard unavailable offline.</li>`;
  if (teams.length === 0) return html`<li>No team score this week yet. Be the first squad!</li>`;
  // The index starts at 0, so the first team is shown as 1.
  return teams.map(
    ({ names, score }, place) => html`<li>
      <i>${place + 1}</i> <span>${names.join(" · ")}</span> <b>${formatScore(score)}</b>
    </li>`,
  );
}

export const teamBoard = () => html`<section class="coop-board" aria-labelledby="coopBoardTitle">
  <h3 id="coopBoardTitle">Weekly team leaderboard <small id="coopBoardMode">${modeLabel(mode)}</small></h3>
  <ol id="coopBoard">${rows()}</ol>
</section>`;
