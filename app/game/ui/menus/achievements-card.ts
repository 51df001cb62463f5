/** Achievements on the Pilot page: the progress of each, and the title and shot trail that the pilot uses. */
import { html, nothing, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { cssColour } from "../../core/browser/css-colour";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { formatScore } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { hasRanking } from "../../progression/modes/mode-cards";
import { measureValue } from "../../progression/pilot/achievement-measures";
import { ACHIEVEMENTS, type AchievementRow, TITLES, TRAILS } from "../../progression/pilot/achievements.data";
import {
  equippedTrail,
  hasAchievement,
  setTitle,
  setTrail,
  titlesOwned,
  trailsOwned,
} from "../../progression/pilot/owned-rewards";
import { icon } from "./icons";

/** Phones show only this many, those closest to completion, until the pilot taps "Show all". */
const SHORT_LIST_LENGTH = 6;

/**
 * Kept outside the template, so the choice outlives each redraw of the menus.
 */
let areAllShown = false;

interface AchievementProgress {
  row: AchievementRow;
  isDone: boolean;
  value: number;
  /** 0 to 1. */
  ratio: number;
}

/**
 * The value is capped at the target, so the ratio can't pass 1 and the text can't read "120 /
 * 100". An unlocked achievement counts as full whatever its measure says now.
 */
function progressOf(row: AchievementRow): AchievementProgress {
  const isDone = hasAchievement(row.id);
  const value = Math.min(row.target, measureValue(row.measure));
  return { row, isDone, value, ratio: isDone ? 1 : value / row.target };
}

/** Harder achievements pay more, so the missing part of the reward is a measure of the work that is left. */
const workLeft = ({ row, isDone, ratio }: AchievementProgress) =>
  isDone ? Number.MAX_VALUE : row.reward.coins * (1 - ratio);

/**
 * Builds the card afresh from the stored progress at each call. Every achievement is put in the
 * list; the classes "near" and "all" only mark which ones a short list keeps.
 */
export function achievementsCard(): TemplateResult {
  const all = ACHIEVEMENTS.map(progressOf);
  // Sorts a copy, so the list itself keeps the order of the table. With 100 coins at 75% there are
  // 25 left, which comes before 40 coins at 25% with 30 left. Unlocked ones sort last and fill
  // places only when fewer than six are still open.
  const nearest = all.toSorted((a, b) => workLeft(a) - workLeft(b)).slice(0, SHORT_LIST_LENGTH);
  // This is the trail's row, not its id. The select needs the id, so it is found below by
  // comparing rows by identity; where none matches, "Weapon colour" is selected.
  const trail = equippedTrail();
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
      ${all.map((achievement) => item(achievement, nearest.includes(achievement)))}
    </ol>
    <button type="button" class="dv-btn ach-more" aria-expanded=${areAllShown} @click=${toggleAll}>
      ${areAllShown ? "Show only the nearest" : `Show all ${all.length}`}
    </button>
  </section>`;
}

/**
 * The flag has to change before the menus are drawn, as the class of the list, `aria-expanded` and
 * the button's words are all read from it.
 */
function toggleAll(): void {
  areAllShown = !areAllShown;
  playUiSound("click");
  ops.renderMenus();
}

/**
 * One labelled select, used for both title and trail. The option with the empty id stands for
 * wearing none, and that empty id reaches `select` like any other.
 */
function choice(
  label: string,
  options: readonly (readonly [id: string, name: string])[],
  selected: string,
  select: (id: string) => void,
): TemplateResult {
  // Stores the choice first and draws afterwards, so that the new drawing reads the new value.
  const change = (event: Event) => {
    select((event.target as HTMLSelectElement).value);
    playUiSound("select");
    ops.renderMenus();
  };
  return html`<label class="dv-row">
    <span>${label}</span>
    <select @change=${change}>
      ${options.map(([id, name]) => html`<option value=${id} .selected=${id === selected}>${name}</option>`)}
    </select>
  </label>`;
}

/**
 * `isNear` only sets a class. The bar's width is rounded down, so 99.6% is drawn as 99% and a bar
 * is full only when the ratio is 1. Once unlocked, the word "Unlocked" takes the place of the
 * numbers.
 */
function item({ row, isDone, value, ratio }: AchievementProgress, isNear: boolean): TemplateResult {
  const { coins, title, trail } = row.reward;
  return html`<li class="${isDone ? "done" : ""} ${isNear ? "near" : ""}">
    <b>${isDone ? icon("check") : nothing}${row.name}</b>
    <p>${row.desc}</p>
    <div class="dv-bar"><i style=${styleMap({ width: `${Math.floor(100 * ratio)}%` })}></i></div>
    <span>${isDone ? "Unlocked" : `${formatScore(value)} / ${formatScore(row.target)}`}</span>
    <em>
      ${formatScore(coins)} coins${title ? ` · "${TITLES[title]}"` : ""}${trail ? html` · <i style="--c: ${cssColour(TRAILS[trail].color)}"></i>${TRAILS[trail].name} trail` : nothing}
    </em>
  </li>`;
}
