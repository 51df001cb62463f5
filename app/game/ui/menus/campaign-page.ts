/** The campaign map: the pilot's progress, the star chart, and the details of the selected sector. */
import { html, nothing, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { CAMPAIGN_NAME, GATE_NAME, LEVELS } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { launchSelectedCampaignSector } from "../../progression/campaign/launch";
import { returnToFrontier, selectFrontier } from "../../progression/campaign/map-progress";
import { type CampaignMapRecord, campaignMap } from "../../progression/campaign/map-record";
import { type SectorPreview, sectorKind, sectorPreview } from "../../progression/campaign/sector-preview";
import { chapterHeading, KIND_LABELS, scrollToSector, sectorName, starChart } from "./star-chart";
import { resetVireonLog, vireonLog } from "./vireon-log";

/**
 * Builds the campaign map page from the record that `campaignMap()` returns and from the sector
 * and chart helpers. It keeps no state of its own: the buttons change the shared selection or
 * launch the selected sector, and `ops.renderMenus()` asks for a redraw. The wrapper around
 * `openMenuPage` at the end prepares the selection before the page opens and scrolls to it
 * afterwards, so that order matters.
 */
const LAST = LEVELS.length;
/**
 * Groups of five sectors needed to hold all sectors but the last, with a started group counted as
 * a whole one. With 51 sectors this would be 50 / 5 = 10, with 52 it would be 10.2, rounded up to
 * 11.
 */
const CHAPTER_BOSSES = Math.ceil((LAST - 1) / 5);

export function campaignCard(): TemplateResult {
  const map = campaignMap();
  return html`<section id="campaignMapPanel" aria-label="Campaign map">
    <header class="cm-header">
      <p class="dv-kicker">${CAMPAIGN_NAME}</p>
      <h2>Campaign map</h2>
      <button
        id="campaignMapCloseButton"
        type="button"
        class="dv-btn"
        aria-label="Close campaign map"
        @click=${closeMap}
      >
        Close
      </button>
      <p>Escort the Vireon across ${LAST} sectors to the ${GATE_NAME}. Every fifth sector ends with a signature boss.</p>
    </header>
    ${vireonLog()} ${progressHeader(map)} ${starChart(map)} ${details(map)}
  </section>`;
}

/**
 * Leaves through `openMenuPage`, so the wrapper below runs here too and resets the Vireon log.
 */
function closeMap(): void {
  playUiSound("close");
  ops.openMenuPage("play");
}

function progressHeader({ unlockedSector, clearedSectors }: CampaignMapRecord): TemplateResult {
  // Drops sector numbers outside 1 to `LAST`, so that they can't push the count or the bar past
  // the end. The count relies on the record listing a sector only once.
  const cleared = clearedSectors.filter((sector) => sector >= 1 && sector <= LAST);
  // Rounded for both the text and the bar's width: 13 of 40 sectors would be 32.5, shown as 33%.
  // The `aria-valuenow` below uses the plain count instead, because its maximum is `LAST`.
  const percent = Math.round((100 * cleared.length) / LAST);
  const bosses = cleared.filter((sector) => sectorKind(sector) === "boss").length;
  return html`<div id="campaignMapStatus">
    <p><span>Campaign progress</span> <b>${cleared.length}/${LAST} sectors · ${percent}%</b></p>
    <div
      class="dv-bar"
      role="progressbar"
      aria-label="Campaign progress"
      aria-valuemin="0"
      aria-valuemax=${LAST}
      aria-valuenow=${cleared.length}
    >
      <i style=${styleMap({ width: `${percent}%` })}></i>
    </div>
    <p class="cm-chips">
      <span><b>${unlockedSector}</b> furthest sector</span>
      <span><b>${bosses}/${CHAPTER_BOSSES}</b> signature bosses defeated</span>
    </p>
    <button id="campaignContinueButton" type="button" class="dv-btn" @click=${continueCampaign}>
      Continue <small>Sector ${unlockedSector}</small>
    </button>
  </div>`;
}

function continueCampaign(): void {
  // The launch takes no sector as an argument and uses the selected one, so the frontier has to be
  // selected first. Otherwise the button would start whichever sector the pilot last clicked on
  // the chart.
  selectFrontier();
  ops.renderMenus();
  launchSelectedCampaignSector();
}

function details(map: CampaignMapRecord): TemplateResult {
  const { selectedSector: sector, unlockedSector } = map;
  const isCleared = map.clearedSectors.includes(sector);
  const kind = sectorKind(sector);
  const chapter = chapterHeading(sector, map);
  const preview = sectorPreview(sector);
  // Cleared is tested first, so a sector that is both cleared and the furthest one reads as a
  // replay, not as the next on the route.
  const state = isCleared
    ? "Cleared · replay for coins and XP"
    : sector === unlockedSector
      ? "Next sector on your route"
      : "Unlocked";
  return html`<section id="campaignMapDetails" class="cm-${kind}" aria-live="polite">
    <p class="cm-where">${chapter.title} <span>${chapter.range}</span></p>
    <h3>Sector ${sector}: ${sectorName(sector)}</h3>
    <p class="cm-state"><b>${KIND_LABELS[kind]}</b> ${state}</p>
    <div class="cm-actions">
      <button id="campaignLaunchButton" type="button" class="dv-btn primary" @click=${() => launchSelectedCampaignSector()}>
        ${isCleared ? "Replay" : "Launch"} sector ${sector}
      </button>
      ${
        sector === unlockedSector
          ? nothing
          : html`<button id="campaignLatestButton" type="button" class="dv-btn" @click=${goToFrontier}>
              Go to sector ${unlockedSector}
            </button>`
      }
    </div>
    ${
      preview.conditions
        ? html`<p class="cm-conditions"><b>Conditions</b> ${preview.conditions.name}. ${preview.conditions.description}</p>`
        : nothing
    }
    <ol class="cm-waves">${preview.waves.map((wave, index) => waveItem(wave, index, preview.boss))}</ol>
    <p class="cm-hint">${hint(sector, isCleared)}</p>
  </section>`;
}

/**
 * Turns one wave into a list item. For index 0 with 12 meteors, 1 raider and no boss it reads
 * "Wave 1" and "12 meteors · 1 raider". Raiders are left out at zero, and a boss without a name is
 * just "boss".
 */
function waveItem({ meteors, raiders, boss }: SectorPreview["waves"][number], index: number, name: string) {
  const words = [`${meteors} meteors`];
  if (raiders > 0) words.push(`${raiders} raider${raiders === 1 ? "" : "s"}`);
  if (boss) words.push(name ? `boss: ${name}` : "boss");
  return html`<li class=${boss ? "boss" : ""}><b>Wave ${index + 1}</b> <span>${words.join(" · ")}</span></li>`;
}

/**
 * The last sector is tested first, so it keeps its own text even once cleared, and the final line
 * can't promise a sector beyond `LAST`. For sector 7 that line names sector 8.
 */
function hint(sector: number, isCleared: boolean): string {
  if (sector === LAST) return `Bring the Vireon through the ${GATE_NAME}, and its people are home.`;
  if (isCleared) return "Already cleared. Replaying keeps your campaign progress.";
  return `Clear all ${WAVES_PER_LEVEL} waves to unlock sector ${sector + 1}.`;
}

/**
 * Finds the node by its class in the page, so it must run after the map has been drawn with the
 * new selection.
 */
const showSelected = () => scrollToSector(document.querySelector(".cm-node.selected"));

function goToFrontier(): void {
  selectFrontier();
  ops.renderMenus();
  showSelected();
}

// When it opens, the map selects the next sector of the campaign, not the last replay.
wrap("openMenuPage", "campaign-page", (next) => (page) => {
  // Runs for every page, so the log is also reset when the pilot leaves the map for another page.
  resetVireonLog();
  // Must come before `next`, so that the page opens with the frontier already selected. The scroll
  // comes after `next`, because the chart has to be in the page by then.
  if (page === "campaign") returnToFrontier();
  next(page);
  if (page === "campaign") showSelected();
});
// Closing the menu doesn't have to pass through `openMenuPage`, so the log is reset here as well.
on("menuClosed", resetVireonLog);
