/** The week's best teams, by the way that they flew. */
import { html, type TemplateResult } from "lit-html";
import { askService } from "../../core/browser/ask-service";
import { formatScore } from "../../core/tables";
import { showOnline } from "../rooms/online-status";
import { modeLabel, type SquadMode } from "./modes.data";

const MOST_SHOWN = 5;

interface Team {
  names: string[];
  score: number;
}

let mode: SquadMode = "coop";
let teams: readonly Team[] | "loading" | "offline" = "loading";

export async function loadTeamBoard(wanted: SquadMode): Promise<void> {
  mode = wanted;
  let answer: typeof teams;
  try {
    const { entries } = await askService<{ entries?: Team[] }>(`/api/team-leaderboard?mode=${wanted}`);
    answer = Array.isArray(entries) ? entries.slice(0, MOST_SHOWN) : [];
  } catch {
    answer = "offline";
  }
  if (mode !== wanted) return; // another one has been asked for meanwhile
  teams = answer;
  showOnline();
}

function lines(): TemplateResult | TemplateResult[] {
  if (teams === "loading") return html`<li>Loading...</li>`;
  if (teams === "offline") return html`<li>Leaderboard unavailable offline.</li>`;
  if (teams.length === 0) return html`<li>No team score this week yet. Be the first squad!</li>`;
  return teams.map(
    ({ names, score }, place) => html`<li>
      <i>${place + 1}</i> <span>${names.join(" · ")}</span> <b>${formatScore(score)}</b>
    </li>`,
  );
}

export const teamBoard = () => html`<section class="coop-board" aria-labelledby="coopBoardTitle">
  <h3 id="coopBoardTitle">Weekly team leaderboard <small id="coopBoardMode">${modeLabel(mode)}</small></h3>
  <ol id="coopBoard">${lines()}</ol>
</section>`;
