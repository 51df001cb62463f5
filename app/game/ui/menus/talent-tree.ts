/** The pilot's talents: three branches of rows, each row a button that buys its next rank. */
import { html, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { ops } from "../../core/operations";
import { getPilotLevel } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { isOpen } from "../../core/state/unlocks";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { buyTalent, resetTalents } from "../../progression/pilot/pilot-talents";
import { canAdd, freePoints, rankOf, spentPoints } from "../../progression/pilot/talent-ranks";
import { BRANCHES, type TalentRow } from "../../progression/pilot/talents.data";
import { tellPilot } from "./tell-pilot";

export function talentTree(): TemplateResult {
  if (!isOpen("talents")) {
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
        @click=${() => act(resetTalents(), "select")}
      >
        Reset (free)
      </button>
    </header>
    <p>One point per pilot level. Talents are permanent and work in every run.</p>
    <div class="tal-branches">
      ${BRANCHES.map(
        ({ name, color, talents }) => html`<section style="--c: ${color}">
          <h3>${name} <span>${talents.reduce((sum, { id }) => sum + rankOf(id), 0)}</span></h3>
          ${talents.map(talentButton)}
        </section>`,
      )}
    </div>
  </section>`;
}

/** What can't be bought now can still be read: it keeps the focus of keys and gamepads. */
function talentButton({ id, name, max, each, text }: TalentRow): TemplateResult {
  const rank = rankOf(id);
  const textFor = (shown: number) => text(shown * each, shown);
  const next = rank > 0 && rank < max ? ` (next: ${textFor(rank + 1)})` : "";
  return html`<button
    type="button"
    class=${classMap({ "tal-row": true, has: rank > 0 })}
    data-tal=${id}
    aria-disabled=${!canAdd(id)}
    @click=${() => act(buyTalent(id), "module")}
  >
    <b>${name}</b>
    <span class="tal-pips" role="img" aria-label="Rank ${rank} of ${max}">
      ${Array.from({ length: max }, (_, pip) => html`<i class=${pip < rank ? "lit" : ""}></i>`)}
    </span>
    <span class="tal-text">${textFor(Math.max(1, rank))}${next}</span>
  </button>`;
}

function act(hasChanged: boolean, sound: "module" | "select"): void {
  if (!hasChanged && run.gameRunning) tellPilot("Finish this run to change your talents.", "error");
  playUiSound(hasChanged ? sound : "error");
  if (hasChanged) ops.renderMenus();
}
