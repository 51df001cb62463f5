/** The talent tree on the Pilot page. Each talent is a button that buys its next rank. */
import { html, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { ops } from "../../core/operations";
import { getPilotLevel } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { isUnlocked } from "../../core/state/unlocks";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { buyTalent, resetTalents } from "../../progression/pilot/pilot-talents";
import { canAdd, freePoints, spentPoints, talentRank } from "../../progression/pilot/talent-ranks";
import { BRANCHES, type TalentRow } from "../../progression/pilot/talents.data";
import { notify } from "./notify";

/**
 * Renders the talent branches with their ranks and the free points, or only a short notice while
 * talents are locked. Nothing is cached here: each render reads ranks and points again from the
 * pilot's progress. A click first tries to buy or reset, and `respond` then turns the boolean
 * result into a sound and, after a change, a new render.
 */
export function talentTree(): TemplateResult {
  if (!isUnlocked("talents")) {
    return html`<section id="talentTree" class="dv-card tal">
      <h2>Pilot talents</h2>
      <p>Unlocks at pilot level 3. Each pilot level then gives a talent point to spend here.</p>
    </section>`;
  }
  return html`<section id="talentTree" class="dv-card tal">
    <header class="dv-page-head">
      <h2>Pilot talents</h2>
      <p class="tal-points">Points <b>${freePoints()}</b> (pilot level ${getPilotLevel()})</p>
      <button
        type="button"
        class="dv-btn"
        data-tal-reset
        ?disabled=${run.gameRunning || spentPoints() === 0}
        @click=${() => respond(resetTalents(), "select")}
      >
        Reset (free)
      </button>
    </header>
    <p>One point per pilot level. Talents are permanent and work in every run.</p>
    <div class="tal-branches">
      ${BRANCHES.map(
        ({ name, color, talents }) => html`<section style="--c: ${color}">
          <h3>${name} <span>${talents.reduce((sum, { id }) => sum + talentRank(id), 0)}</span></h3>
          ${talents.map(talentButton)}
        </section>`,
      )}
    </div>
  </section>`;
}

/** Uses `aria-disabled` instead of `disabled`, so that players with a keyboard or a gamepad can still read it. */
function talentButton({ id, name, max, each, text }: TalentRow): TemplateResult {
  const rank = talentRank(id);
  // The text gets the total effect of a rank, not the step: with `each` 2, rank 3 calls `text(6,
  // 3)`.
  const textForRank = (value: number) => text(value * each, value);
  // An unbought talent already shows the text of rank 1 below, so the preview starts at rank 1. It
  // ends at the highest rank, which has no next one.
  const next = rank > 0 && rank < max ? ` (next: ${textForRank(rank + 1)})` : "";
  // `aria-disabled` doesn't stop clicks, so a talent that can't be bought still reaches
  // `buyTalent` and gets the error sound.
  return html`<button
    type="button"
    class=${classMap({ "tal-row": true, has: rank > 0 })}
    data-tal=${id}
    aria-disabled=${!canAdd(id)}
    @click=${() => respond(buyTalent(id), "module")}
  >
    <b>${name}</b>
    <span class="tal-pips" role="img" aria-label="Rank ${rank} of ${max}">
      ${Array.from({ length: max }, (_, pip) => html`<i class=${pip < rank ? "lit" : ""}></i>`)}
    </span>
    <span class="tal-text">${textForRank(Math.max(1, rank))}${next}</span>
  </button>`;
}

/** Feedback for a click. */
function respond(hasChanged: boolean, sound: "module" | "select"): void {
  // A refusal outside a run, for example without a free point, gives only the sound.
  if (!hasChanged && run.gameRunning) notify("Finish this run to change your talents.", "error");
  playUiSound(hasChanged ? sound : "error");
  if (hasChanged) ops.renderMenus();
}
