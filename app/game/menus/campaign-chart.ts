/** The star chart: all sectors on the road to the gate, how far the pilot has come, and which one is picked. */
import { html, nothing, svg, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { styleMap } from "lit-html/directives/style-map.js";
import { setCampaignSectorSelected } from "../campaign/map-progress";
import type { CampaignMapRecord } from "../campaign/map-record";
import { type SectorKind, sectorKind } from "../campaign/sector-preview";
import { ops } from "../core/operations";
import { CHAPTERS, type ChapterRow, LEVELS, type SectorRow } from "../core/tables";
import { cssColour } from "./css-colour";
import { sectorMark } from "./sector-marks.data";
import { CHART, placeOf, road, titleLine } from "./star-chart";

/**
 * Draws the campaign as one large chart and handles moving and picking on it. starChart builds
 * everything from the map record it is given: a cloud per chapter, then the stars, road and curved
 * titles in one svg, then the sector buttons. No selection is kept here: a click passes through
 * pick to setCampaignSectorSelected, and ops.renderMenus then asks for a new drawing. Arrow keys
 * move only the focus. Sectors count from 1 while LEVELS and CHAPTERS are indexed from 0, hence
 * the sector - 1 throughout.
 */
export const KIND_LABELS: Readonly<Record<SectorKind, string>> = {
  patrol: "PATROL",
  elite: "ELITE",
  boss: "BOSS",
  final: "FINAL GATE",
};

export const sectorName = (sector: number) => LEVELS[sector - 1]?.name ?? `Sector ${sector}`;

/**
 * A chapter row holds only its first sector, so its end is read from the next row: if that one
 * starts at 11, this one ends at 10. The last chapter has no next row and runs to LEVELS.length.
 */
const lastOf = (index: number) => (CHAPTERS[index + 1]?.from ?? LEVELS.length + 1) - 1;

/** A chapter's title, and its sectors with what has become of them. */
export function chapterWords(sector: number, map: CampaignMapRecord): { title: string; range: string } {
  // Relies on CHAPTERS being sorted by from. The sector must not lie before the first chapter,
  // because an index of -1 has no row to read.
  const index = CHAPTERS.findLastIndex(({ from }) => from <= sector);
  const { from, title } = CHAPTERS[index] as ChapterRow;
  const last = lastOf(index);
  // A chapter that is open but not fully cleared gets neither word.
  const state = isCleared(from, last, map) ? " · cleared" : from > map.unlockedSector ? " · locked" : "";
  // A chapter that begins at the very last level goes by its title alone, without a number. A
  // chapter of one sector reads "Sector 5" instead of "Sectors 5–5".
  return {
    title: from === LEVELS.length ? title : `Chapter ${index + 1} · ${title}`,
    range: `${from === last ? `Sector ${from}` : `Sectors ${from}–${last}`}${state}`,
  };
}

/**
 * Both ends are included: 11 to 13 gives a length of 3 and the sectors 11, 12 and 13.
 */
function sectorsFrom(from: number, last: number): number[] {
  return Array.from({ length: last - from + 1 }, (_, i) => from + i);
}

const isCleared = (from: number, last: number, { clearedSectors }: CampaignMapRecord) =>
  sectorsFrom(from, last).every((sector) => clearedSectors.includes(sector));

/** Far stars, spread evenly without a pattern, as one path of dots. */
function stars(count: number, first: number): string {
  return Array.from({ length: count }, (_, i) => {
    // Keeping only the fraction of each multiple scatters the points over 0 to 1, and the same
    // arguments give the same sky at every load. For number 400, x is 301.96 and y is 227.92, so
    // the star lies at 0.96 of the width and 0.92 of the height.
    const [x, y] = [((first + i) * 0.7549) % 1, ((first + i) * 0.5698) % 1];
    return `M${(x * CHART.width).toFixed(1)} ${(y * CHART.height).toFixed(1)}h.01`;
  }).join("");
}
const FAR_STARS = stars(150, 1);
/**
 * The starting numbers keep the three sets apart: 1 to 150, 400 to 415 and 500 to 515. Overlapping
 * ranges would put stars on the same spots.
 */
const NEAR_STARS = [stars(16, 400), stars(16, 500)];
const WHOLE_ROAD = road(1, LEVELS.length);
/**
 * The last chapter gets no curved title. As it is cut from the end, an index here still fits the
 * same index in CHAPTERS, which chapterTitle depends on.
 */
const TITLES = CHAPTERS.slice(0, -1).map(({ from }, index) => titleLine(from, lastOf(index)));

export function starChart(map: CampaignMapRecord): TemplateResult {
  // With only sector 1 open there is no stretch to draw, and an empty path shows nothing.
  const travelled = map.unlockedSector > 1 ? road(1, map.unlockedSector) : "";
  return html`<div id="campaignMapGrid" class="cm-view" @keydown=${followRoad}>
    <div class="cm-chart" style=${styleMap({ width: `${CHART.width}px`, height: `${CHART.height}px` })}>
      ${CHAPTERS.map((chapter, index) => chapterSky(chapter, index, map))}
      <svg class="cm-lines" viewBox="0 0 ${CHART.width} ${CHART.height}" aria-hidden="true">
        <path class="cm-stars" d=${FAR_STARS} />
        ${NEAR_STARS.map((d) => svg`<path class="cm-stars near" d=${d} />`)}
        <path class="cm-road" d=${WHOLE_ROAD} />
        <path class="cm-travelled" d=${travelled} />
        <path class="cm-light" d=${travelled} />
        ${TITLES.map((d, index) => chapterTitle(d, index, map))}
      </svg>
      ${CHAPTERS.map((chapter, index) => chapterSectors(chapter, index, map))}
    </div>
  </div>`;
}

/**
 * Looks at the first sector only, so a chapter the pilot has just entered is not ahead, even while
 * its later sectors are locked.
 */
const isAhead = ({ from }: ChapterRow, map: CampaignMapRecord) => from > map.unlockedSector;

/** A cloud in the colour of the world in its middle. */
function chapterSky(chapter: ChapterRow, index: number, map: CampaignMapRecord): TemplateResult {
  // Rounds down to a whole sector: 11 to 20 gives 15, whose row is LEVELS[14].
  const middle = Math.floor((chapter.from + lastOf(index)) / 2);
  const { x, y } = placeOf(middle);
  const colour = cssColour((LEVELS[middle - 1] as SectorRow).ring);
  return html`<i
    class="cm-cloud ${isAhead(chapter, map) ? "ahead" : ""}"
    style=${styleMap({ left: `${x}px`, top: `${y}px`, "--c": colour, "--beat": `${-index * 1.7}s` })}
  ></i>`;
}

function chapterTitle(d: string, index: number, map: CampaignMapRecord): TemplateResult {
  const chapter = CHAPTERS[index] as ChapterRow;
  const id = `cm-title-${index}`;
  // The unfilled path is only the line the text runs along. textPath finds it by id, so the id
  // must be unique in the page. The svg tag is needed because html would create these elements
  // outside the SVG namespace.
  return svg`<path id=${id} d=${d} fill="none" />
    <text class="cm-title ${isAhead(chapter, map) ? "ahead" : ""}">
      <textPath href="#${id}" startOffset="50%">${chapterWords(chapter.from, map).title}</textPath>
    </text>`;
}

function chapterSectors(chapter: ChapterRow, index: number, map: CampaignMapRecord): TemplateResult {
  const last = lastOf(index);
  const { title, range } = chapterWords(chapter.from, map);
  const classes = {
    "cm-chapter": true,
    "is-cleared": isCleared(chapter.from, last, map),
    "is-locked": isAhead(chapter, map),
    "is-final": chapter.from === LEVELS.length,
  };
  return html`<section class=${classMap(classes)} aria-label="${title}, ${range}">
    ${sectorsFrom(chapter.from, last).map((sector) => sectorNode(sector, map))}
  </section>`;
}

function sectorNode(sector: number, map: CampaignMapRecord): TemplateResult {
  const kind = sectorKind(sector);
  const name = sectorName(sector);
  const isLocked = sector > map.unlockedSector;
  const cleared = map.clearedSectors.includes(sector);
  // With sector 7 the furthest open and not yet cleared, 7 is current and 8 is locked. Once 7 is
  // cleared, it is no longer marked as next.
  const current = sector === map.unlockedSector && !cleared;
  const selected = sector === map.selectedSector;
  const label = isLocked ? "Locked" : KIND_LABELS[kind];
  const { x, y } = placeOf(sector);
  const { ring, accent } = LEVELS[sector - 1] as SectorRow;
  const classes = {
    "campaign-sector-node": true,
    "cm-node": true,
    [`cm-${kind}`]: true,
    [isLocked ? "locked" : "unlocked"]: true,
    cleared,
    current,
    selected,
    boss: kind === "boss",
    final: kind === "final",
  };
  // Only the selected sector can be reached with Tab; the others have tabindex -1 and take the
  // focus from followRoad. The click handler holds the selected value of this drawing, so a second
  // press counts as one only after the menus have been drawn again.
  return html`<button
    type="button"
    class=${classMap(classes)}
    style=${styleMap({ left: `${x}px`, top: `${y}px`, "--world": cssColour(ring), "--glow": cssColour(accent) })}
    data-sector=${sector}
    data-type=${label.toUpperCase()}
    title="${name} - ${label}"
    aria-label="Sector ${sector}, ${name}, ${cleared ? "cleared" : label.toLowerCase()}"
    aria-pressed=${selected}
    tabindex=${selected ? 0 : -1}
    ?disabled=${isLocked}
    @click=${() => pick(sector, selected)}
  >
    <i class="cm-world"></i>
    ${
      isLocked || kind === "final"
        ? nothing
        : html`<svg viewBox="-20 -20 40 40" aria-hidden="true"><path d=${sectorMark(sector)} /></svg>`
    }
    <span>${current ? html`<b>Next</b> ` : nothing}${sector}</span>
  </button>`;
}

/** Picks a sector. Pressed once more, it leads on to its launch button, which may lie far from it on the chart. */
function pick(sector: number, isPicked: boolean): void {
  if (isPicked) document.getElementById("campaignLaunchButton")?.focus({ preventScroll: true });
  setCampaignSectorSelected(sector);
  ops.renderMenus();
  // On a phone the chart leaves little room for what it tells of.
  if (window.innerWidth > 900) return;
  document.getElementById("campaignMapDetails")?.scrollIntoView({ behavior: "smooth", block: "start" });
}

/** The arrow keys go along the road, as far as it is open. */
function followRoad(event: KeyboardEvent): void {
  const step = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 }[event.key];
  const from = Number((event.target as HTMLElement).dataset.sector);
  // Another key gives no step, and a target without data-sector gives NaN; both are left to the
  // browser.
  if (!step || !from) return;
  event.preventDefault();
  // A locked sector is disabled, so :enabled finds nothing there and the focus stays put, as it
  // does at either end of the road.
  const node = document.querySelector<HTMLElement>(`#campaignMapGrid [data-sector="${from + step}"]:enabled`);
  if (!node) return;
  // The browser's own jump is held back so that bringToMiddle can glide there instead.
  node.focus({ preventScroll: true });
  bringToMiddle(node, "smooth");
}

/** Moves the chart, where it is larger than its window, so that a sector lies in the middle. */
export function bringToMiddle(node: HTMLElement | null, behavior: ScrollBehavior = "instant"): void {
  const view = node?.closest(".cm-view");
  if (!node || !view) return;
  // Half the window is taken off: a node at 1000 in a view 400 wide scrolls to 800. Near an edge
  // the result may be negative or too large, and scrollTo stops at the limit.
  const left = node.offsetLeft - view.clientWidth / 2;
  view.scrollTo({ left, top: node.offsetTop - view.clientHeight / 2, behavior });
}
