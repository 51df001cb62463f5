/** The pilot's achievements: what is worn of their rewards, and how far each has come. */
import { html, nothing, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { cssColour } from "../../core/browser/css-colour";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { formatScore } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { hasRanking } from "../../progression/modes/mode-cards";
import { ACHIEVEMENTS, type AchievementRow, TITLES, TRAILS } from "../../progression/pilot/achievements.data";
import { figureOf } from "../../progression/pilot/career-figures";
import {
  isAchieved,
  setTitle,
  setTrail,
  titlesOwned,
  trailsOwned,
  wornTrail,
} from "../../progression/pilot/owned-rewards";
import { icon } from "./icons";

/** So many, the nearest ones, are shown on a phone until the pilot asks for all. */
const NEAREST = 6;

let areAllShown = false;

interface Standing {
  row: AchievementRow;
  isDone: boolean;
  value: number;
  /** From 0 to 1. */
  share: number;
}

function standingOf(row: AchievementRow): Standing {
  const isDone = isAchieved(row.id);
  const value = Math.min(row.target, figureOf(row.measure));
  return { row, isDone, value, share: isDone ? 1 : value / row.target };
}

/** How far it still is: an achievement pays by the work that it takes. */
const wayTo = ({ row, isDone, share }: Standing) => (isDone ? Number.MAX_VALUE : row.reward.coins * (1 - share));

export function achievementsCard(): TemplateResult {
  const all = ACHIEVEMENTS.map(standingOf);
  const nearest = all.toSorted((a, b) => wayTo(a) - wayTo(b)).slice(0, NEAREST);
  const trail = wornTrail();
  return html`<section id="achPanel" class="dv-card ach">
    <header class="dv-page-head">
      <h2>Achievements</h2>
      <p>${all.filter(({ isDone }) => isDone).length} / ${all.length} unlocked</p>
    </header>
    <div class="ach-worn">
      ${choice(
        hasRanking() ? "Title (shown in the leaderboard)" : "Title",
        [["", "No title"], ...titlesOwned().map((id) => [id, TITLES[id]] as const)],
        progress.title ?? "",
        setTitle,
      )}
      ${choice(
        "Shot trail",
        [["", "Weapon colour"], ...trailsOwned().map((id) => [id, TRAILS[id].name] as const)],
        trailsOwned().find((id) => TRAILS[id] === trail) ?? "",
        setTrail,
      )}
    </div>
    <ol class="ach-list ${areAllShown ? "all" : ""}" tabindex="0" aria-label="Achievements">
      ${all.map((standing) => item(standing, nearest.includes(standing)))}
    </ol>
    <button type="button" class="dv-btn ach-more" aria-expanded=${areAllShown} @click=${toggleAll}>
      ${areAllShown ? "Show only the nearest" : `Show all ${all.length}`}
    </button>
  </section>`;
}

function toggleAll(): void {
  areAllShown = !areAllShown;
  playUiSound("click");
  ops.renderMenus();
}

function choice(
  label: string,
  options: readonly (readonly [id: string, name: string])[],
  worn: string,
  wear: (id: string) => void,
): TemplateResult {
  const change = (event: Event) => {
    wear((event.target as HTMLSelectElement).value);
    playUiSound("select");
    ops.renderMenus();
  };
  return html`<label class="dv-row">
    <span>${label}</span>
    <select @change=${change}>
      ${options.map(([id, name]) => html`<option value=${id} .selected=${id === worn}>${name}</option>`)}
    </select>
  </label>`;
}

function item({ row, isDone, value, share }: Standing, isNear: boolean): TemplateResult {
  const { coins, title, trail } = row.reward;
  return html`<li class="${isDone ? "done" : ""} ${isNear ? "near" : ""}">
    <b>${isDone ? icon("check") : nothing}${row.name}</b>
    <p>${row.desc}</p>
    <div class="dv-bar"><i style=${styleMap({ width: `${Math.floor(100 * share)}%` })}></i></div>
    <span>${isDone ? "Unlocked" : `${formatScore(value)} / ${formatScore(row.target)}`}</span>
    <em>
      ${formatScore(coins)} coins${title ? ` · "${TITLES[title]}"` : ""}${trail ? html` · <i style="--c: ${cssColour(TRAILS[trail].color)}"></i>${TRAILS[trail].name} trail` : nothing}
    </em>
  </li>`;
}
