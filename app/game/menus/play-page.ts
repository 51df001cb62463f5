/** The deck's first page: the pilot's ship, where the campaign stands, and the way into a run. */
import { html, nothing, type TemplateResult } from "lit-html";
import { ops } from "../core/operations";
import { run } from "../core/run";

/**
 * Draws the pilot's ship and four figures from what ops and run hold at that moment. An outcome
 * left in run takes the place of the ship's description. The main button changes its label while a
 * run is going, but calls ops.startGameFromMenu either way. The figures come from the menu header
 * as plain text, which stat splits into a main line and a smaller one.
 */
export function playCard(): TemplateResult {
  const ship = ops.getHero();
  const header = ops.getMenuHeader();
  return html`<section class="dv-hero">
      <img id="dvShipImage" class="dv-ship" src=${ship.previewSprite} alt="" />
      <div class="dv-hero-text">
        <p id="dvShipModel" class="dv-kicker">${ship.hdShipName ? `${ship.hdShipName} class` : ship.theme}</p>
        <h2 id="dvShipName">${ship.name}</h2>
        ${
          run.outcome
            ? html`<p id="dvOutcome"><b>Run over.</b> ${run.outcome}</p>`
            : html`<p id="dvShipDesc">${ship.description}</p>`
        }
        <p class="dv-ability"><span>Ability</span> <b id="dvShipAbility">${ship.ability.name}</b></p>
        <div class="dv-play-actions">
          <button id="dvLaunch" type="button" class="dv-btn primary big" @click=${() => ops.startGameFromMenu()}>
            <span id="dvLaunchLabel">${run.gameRunning ? "Back to the run" : "Launch run"}</span>
          </button>
          <button id="dvChangeShip" type="button" class="dv-btn" @click=${() => ops.openDeckPage("hangar")}>
            Change ship
          </button>
        </div>
        <p class="dv-refusal" data-meteor-account-status role="status"></p>
      </div>
    </section>
    <dl class="dv-stats">
      ${stat("dvStatSectors", "Progress", header.sector)} ${stat("dvStatBest", "Best score", header.bestScore)}
      ${stat("dvStatLoadout", "Loadout", header.loadout)} ${stat("dvStatDaily", "Daily & weekly goals", header.goals)}
    </dl>`;
}

/** What stands behind the first bar is a second line. */
function stat(id: string, label: string, text: string): TemplateResult {
  // "A | B | C" gives A as the main line and "B | C" as the second; text without a bar has no
  // second line. The hidden bar in between keeps the element's full text equal to what was passed
  // in.
  const [main = "", ...rest] = text.split(" | ");
  return html`<div>
    <dt>${label}</dt>
    <dd id=${id}><b>${main}</b>${rest.length > 0 ? html`<span class="sr-only"> | </span><span>${rest.join(" | ")}</span>` : nothing}</dd>
  </div>`;
}
