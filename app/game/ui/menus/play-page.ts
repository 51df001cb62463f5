/** The Play page: the pilot's ship, the launch button, the progress and the current goals. */
import { html, nothing, type TemplateResult } from "lit-html";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getHero } from "../../core/state/lookups";
import { isCampaignWon, run } from "../../core/state/run";
import { currentGoals } from "../../progression/pilot/goals";
import { startGameFromMenu } from "../../progression/run/start-run";
import { icon } from "./icons";
import { ownShipPicture } from "./ship-picture";

/**
 * Builds one lit-html template from the state at the moment of the call, so a change shows only
 * after the caller renders again. The ship's texts come from its table row, and the figures below
 * them from the menu header, whose strings may hold two parts separated by " | ". The helpers
 * split those strings into lines, while the goal rows take their progress from `currentGoals`.
 * During a run the launch button changes only its label, and its click handler stays the same.
 */
export function playCard(): TemplateResult {
  const ship = getHero();
  const header = ops.getMenuHeader();
  // An outcome takes the place of the ship's description and log, and "Run over." precedes it
  // unless the campaign was won. The ship's own ability name is used when the ability service is
  // absent.
  return html`<section class="dv-hero">
      <img id="dvShipImage" class="dv-ship" src=${ownShipPicture()} alt="" />
      <div class="dv-hero-text">
        <p id="dvShipModel" class="dv-kicker">${ship.hdShipName ? `${ship.hdShipName} class` : ship.theme}</p>
        <h2 id="dvShipName">${ship.name}</h2>
        ${
          run.outcome
            ? html`<p id="dvOutcome">${isCampaignWon(run.outcome) ? "" : html`<b>Run over.</b> `}${run.outcome}</p>`
            : html`<p id="dvShipDesc">${ship.description}</p>
                <p id="dvShipLore" class="dv-ship-lore">${ship.log}</p>`
        }
        <p class="dv-ability"><span>Ability</span> <b id="dvShipAbility">${services.VirizaAbilitiesV2?.get(ship.id).name ?? ship.ability.name}</b></p>
        <div class="dv-play-actions">
          <button id="dvLaunch" type="button" class="dv-btn primary big" @click=${() => startGameFromMenu()}>
            <span id="dvLaunchLabel">${run.gameRunning ? "Back to the run" : "Launch run"}</span>
          </button>
          <button id="dvChangeShip" type="button" class="dv-btn" @click=${() => ops.openMenuPage("hangar")}>
            Change ship
          </button>
        </div>
        <p class="dv-refusal" data-meteor-account-status role="status"></p>
      </div>
    </section>
    <dl class="dv-stats">
      ${stat("dvStatSectors", "Progress", header.sector)} ${stat("dvStatBest", "Best score", header.bestScore)}
      ${stat("dvStatLoadout", "Loadout", header.loadout)} ${goals(header.goals)}
    </dl>`;
}

/** The text after the first " | " becomes a second line. */
function stat(id: string, label: string, text: string): TemplateResult {
  // Only the first separator splits the text: "A | B | C" gives `main` "A" and a second line "B |
  // C". Without a separator `rest` is empty and no second line is drawn.
  const [main = "", ...rest] = text.split(" | ");
  // The separator stays in the markup, so the element's text content still reads as the string
  // that was passed in.
  return html`<div>
    <dt>${label}</dt>
    <dd id=${id}><b>${main}</b>${rest.length > 0 ? html`<span class="sr-only"> | </span><span>${rest.join(" | ")}</span>` : nothing}</dd>
  </div>`;
}

/** `names`: both goals with their rewards, separated by " | ". */
function goals(names: string): TemplateResult {
  // Unlike in `stat`, a third part would be dropped, and a missing second part leaves the weekly
  // name empty.
  const [day = "", week = ""] = names.split(" | ");
  // A paid goal shows "Done" instead of its description. Counts such as 2 / 5 appear only during a
  // run.
  return html`<div class="dv-stat-goals">
    <dt>Daily & weekly goals</dt>
    <dd id="dvStatDaily"><b>${day}</b><span class="sr-only"> | </span><b>${week}</b></dd>
    ${currentGoals().map(
      ({ description, isPaid, value, target }) => html`<dd class=${isPaid ? "done" : ""}>
        ${isPaid ? html`${icon("check")} Done` : description}
        ${run.gameRunning && !isPaid ? html`<b>${value} / ${target}</b>` : nothing}
      </dd>`,
    )}
  </div>`;
}

/** The cards below. Each one has the class `play-extra`. */
export function playExtras(...cards: (TemplateResult | typeof nothing)[]): TemplateResult {
  return html`<div class="dv-play-extras">${cards}</div>`;
}
