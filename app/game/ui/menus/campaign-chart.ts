/** The star chart: all sectors on the road to the gate, how far the pilot has come, and which one is picked. */
import { html, nothing, svg, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { styleMap } from "lit-html/directives/style-map.js";
import { cssColour } from "../../core/browser/css-colour";
import { ops } from "../../core/operations";
import { CHAPTERS, type ChapterRow, LEVELS, type SectorRow } from "../../core/tables";
import { setCampaignSectorSelected } from "../../progression/campaign/map-progress";
import type { CampaignMapRecord } from "../../progression/campaign/map-record";
import { type SectorKind, sectorKind } from "../../progression/campaign/sector-preview";
import { type IconName, icon } from "./icons";
import { sectorMark } from "./sector-marks.data";
import { ROWS, roadTo, sectorBeside, spotOf } from "./star-chart";

export const KIND_LABELS: Readonly<Record<SectorKind, string>> = {
  patrol: "PATROL",
  elite: "ELITE",
  boss: "BOSS",
  final: "FINAL GATE",
};

export const sectorName = (sector: number) => LEVELS[sector - 1]?.name ?? `Sector ${sector}`;

const lastOf = (index: number) => (CHAPTERS[index + 1]?.from ?? LEVELS.length + 1) - 1;

/** A chapter's title, and its sectors with what has become of them. */
export function chapterWords(sector: number, map: CampaignMapRecord): { title: string; range: string } {
  const index = CHAPTERS.findLastIndex(({ from }) => from <= sector);
  const { from, title } = CHAPTERS[index] as ChapterRow;
  const last = lastOf(index);
  const state = isCleared(from, last, map) ? " · cleared" : from > map.unlockedSector ? " · locked" : "";
  return {
    title: from === LEVELS.length ? title : `Chapter ${index + 1} · ${title}`,
    range: `${from === last ? `Sector ${from}` : `Sectors ${from}–${last}`}${state}`,
  };
}

function sectorsFrom(from: number, last: number): number[] {
  return Array.from({ length: last - from + 1 }, (_, i) => from + i);
}

const isCleared = (from: number, last: number, { clearedSectors }: CampaignMapRecord) =>
  sectorsFrom(from, last).every((sector) => clearedSectors.includes(sector));

/** Far stars, spread evenly without a pattern, as one path of dots. */
function stars(count: number, first: number): string {
  return Array.from({ length: count }, (_, i) => {
    const [x, y] = [((first + i) * 0.7549) % 1, ((first + i) * 0.5698) % 1];
    return `M${(x * 100).toFixed(1)} ${(y * ROWS).toFixed(2)}h.01`;
  }).join("");
}
const FAR_STARS = stars(300, 1);
const NEAR_STARS = [stars(32, 400), stars(32, 500)];
const WHOLE_ROAD = roadTo(LEVELS.length);

export function starChart(map: CampaignMapRecord): TemplateResult {
  const travelled = roadTo(map.unlockedSector);
  return html`<div id="campaignMapGrid" class="cm-view" @keydown=${stepAside}>
    <div class="cm-chart">
      <svg class="cm-lines" viewBox="0 0 100 ${ROWS}" preserveAspectRatio="none" aria-hidden="true">
        <path class="cm-stars" d=${FAR_STARS} />
        ${NEAR_STARS.map((d) => svg`<path class="cm-stars near" d=${d} />`)}
        <path class="cm-road" d=${WHOLE_ROAD} />
        <path class="cm-travelled glow" d=${travelled} />
        <path class="cm-travelled" d=${travelled} />
        <path class="cm-light" d=${travelled} />
      </svg>
      ${CHAPTERS.map((chapter, index) => chapterRow(chapter, index, map))}
    </div>
  </div>`;
}

/** A chapter lies in a cloud in the colour of the world in its middle. */
function chapterRow({ from }: ChapterRow, index: number, map: CampaignMapRecord): TemplateResult {
  const last = lastOf(index);
  const { title, range } = chapterWords(from, map);
  const classes = {
    "cm-chapter": true,
    "is-cleared": isCleared(from, last, map),
    "is-locked": from > map.unlockedSector,
    "is-final": from === LEVELS.length,
  };
  const { ring } = LEVELS[Math.floor((from + last) / 2) - 1] as SectorRow;
  return html`<section
    class=${classMap(classes)}
    style=${styleMap({ "--world": cssColour(ring), "--beat": `${-index * 1.7}s` })}
    aria-labelledby="cm-title-${index}"
  >
    <h3 id="cm-title-${index}">${title} <small>${range}</small></h3>
    ${sectorsFrom(from, last).map((sector) => sectorNode(sector, map))}
  </section>`;
}

/** What a sector is, also shown on the dark worlds ahead. */
const KIND_ICONS: Readonly<Partial<Record<SectorKind, IconName>>> = { elite: "diamond", boss: "skull", final: "star" };

function sectorNode(sector: number, map: CampaignMapRecord): TemplateResult {
  const kind = sectorKind(sector);
  const name = sectorName(sector);
  const isLocked = sector > map.unlockedSector;
  const cleared = map.clearedSectors.includes(sector);
  const current = sector === map.unlockedSector && !cleared;
  const selected = sector === map.selectedSector;
  const label = isLocked ? "Locked" : KIND_LABELS[kind];
  const kindIcon = KIND_ICONS[kind];
  const sign = isLocked ? "lock" : cleared ? "check" : kindIcon;
  const { x, y } = spotOf(sector);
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
  return html`<button
    type="button"
    class=${classMap(classes)}
    style=${styleMap({ left: `${x}%`, top: `${100 * y}%`, "--world": cssColour(ring), "--glow": cssColour(accent) })}
    data-sector=${sector}
    data-type=${label.toUpperCase()}
    title="${name} - ${label}"
    aria-label="Sector ${sector}, ${name}, ${cleared ? "cleared" : label.toLowerCase()}"
    aria-pressed=${selected}
    tabindex=${selected ? 0 : -1}
    ?disabled=${isLocked}
    @click=${() => pick(sector, selected)}
  >
    <i class="cm-world">${isLocked && kindIcon ? icon(kindIcon) : nothing}</i>
    ${
      isLocked || kind === "final"
        ? nothing
        : html`<svg class="cm-mark" viewBox="-20 -20 40 40" aria-hidden="true"><path d=${sectorMark(sector)} /></svg>`
    }
    <b>${sector}</b>
    <span>${sign ? icon(sign) : nothing}${current ? "Next" : label}</span>
  </button>`;
}

/** Picks a sector. Pressed once more, it leads on to its launch button, which may lie far from it on the chart. */
function pick(sector: number, isPicked: boolean): void {
  const launch = document.getElementById("campaignLaunchButton");
  if (isPicked) launch?.focus({ preventScroll: true });
  setCampaignSectorSelected(sector);
  ops.renderMenus();
  // On a phone what the map tells of a sector stands above the road.
  if (window.innerWidth > 900) {
    if (isPicked) launch?.scrollIntoView({ block: "nearest" });
    return;
  }
  document.getElementById("campaignMapDetails")?.scrollIntoView({ behavior: "smooth", block: "start" });
}

const STEPS: Readonly<Record<string, [columns: number, rows: number]>> = {
  ArrowRight: [1, 0],
  ArrowLeft: [-1, 0],
  ArrowDown: [0, 1],
  ArrowUp: [0, -1],
};

/** The arrow keys go from sector to sector as they lie on the chart, as far as the road is open. */
function stepAside(event: KeyboardEvent): void {
  const step = STEPS[event.key];
  const from = Number((event.target as HTMLElement).dataset.sector);
  if (!step || !from) return;
  event.preventDefault();
  const beside = sectorBeside(from, ...step);
  const node = document.querySelector<HTMLElement>(`#campaignMapGrid [data-sector="${beside}"]:enabled`);
  if (!node) return;
  node.focus({ preventScroll: true });
  bringToMiddle(node, "smooth");
}

/** Brings a sector's chapter to the middle of the chart's window, or of the page's where the chart has none. */
export function bringToMiddle(node: HTMLElement | null, behavior: ScrollBehavior = "instant"): void {
  const chapter = node?.closest<HTMLElement>(".cm-chapter");
  const view = chapter?.closest(".cm-view");
  if (!chapter || !view) return;
  if (view.scrollHeight > view.clientHeight + 1) {
    view.scrollTo({ top: chapter.offsetTop + (chapter.offsetHeight - view.clientHeight) / 2, behavior });
  } else {
    const isFirst = chapter.matches(":first-of-type");
    chapter.scrollIntoView({ block: isFirst ? "nearest" : "center", behavior });
    // The first one follows the way to launch it, which stays in sight.
    if (isFirst) document.getElementById("campaignMapDetails")?.scrollIntoView({ block: "nearest", behavior });
  }
}
