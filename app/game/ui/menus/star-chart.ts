/** The star chart on the campaign map. It shows all sectors, the pilot's progress, and the selected sector. */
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
import { neighbourOf, positionOf, ROWS, routeTo } from "./star-chart-layout";

/**
 * Builds the campaign's star chart as a lit-html template and handles the clicks and arrow keys on
 * it. The map record passes from the whole chart to its chapters and on to their sector buttons,
 * which read the unlocked, cleared and selected sectors from it. No selection is kept here: a
 * click stores the new sector in the campaign progress and then asks for the menus to be rendered
 * again. Arrow keys move only the focus and leave the selection alone. Sector numbers start at 1
 * while the tables start at 0, hence the many `sector - 1`.
 */
export const KIND_LABELS: Readonly<Record<SectorKind, string>> = {
  patrol: "PATROL",
  elite: "ELITE",
  boss: "BOSS",
  final: "FINAL GATE",
};

/**
 * A number without a row in LEVELS still gets a readable name, such as "Sector 7".
 */
export const sectorName = (sector: number) => LEVELS[sector - 1]?.name ?? `Sector ${sector}`;

/**
 * Chapters store only their first sector, so a chapter ends one before the next one starts: if the
 * next starts at 6, this one ends at 5. The last chapter has no successor and ends at
 * LEVELS.length.
 */
const lastSectorOf = (index: number) => (CHAPTERS[index + 1]?.from ?? LEVELS.length + 1) - 1;

/** The heading of a sector's chapter: its title, and its sectors with their state. */
export function chapterHeading(sector: number, map: CampaignMapRecord): { title: string; range: string } {
  // Needs CHAPTERS in ascending order of `from`. With starts 1, 6 and 11, sector 7 gives index 1.
  // A sector before the first start would give -1, and there would be no row to read.
  const index = CHAPTERS.findLastIndex(({ from }) => from <= sector);
  const { from, title } = CHAPTERS[index] as ChapterRow;
  const last = lastSectorOf(index);
  // Only the first sector decides about "locked": a chapter from 6 is locked while sector 5 is the
  // last unlocked one, and has no suffix once 6 is open, even if 7 is not.
  const state = isCleared(from, last, map) ? " · cleared" : from > map.unlockedSector ? " · locked" : "";
  // The chapter that starts at the last sector shows its bare title, without a chapter number.
  return {
    title: from === LEVELS.length ? title : `Chapter ${index + 1} · ${title}`,
    range: `${from === last ? `Sector ${from}` : `Sectors ${from}–${last}`}${state}`,
  };
}

/**
 * Both ends are included: 6 and 10 give 6, 7, 8, 9, 10.
 */
function sectorsFrom(from: number, last: number): number[] {
  return Array.from({ length: last - from + 1 }, (_, i) => from + i);
}

/**
 * One uncleared sector is enough to make the whole range count as not cleared.
 */
const isCleared = (from: number, last: number, { clearedSectors }: CampaignMapRecord) =>
  sectorsFrom(from, last).every((sector) => clearedSectors.includes(sector));

/** An SVG path with a dot for each star. The two factors (1/p and 1/p², p = 1.3247) spread them evenly. */
function stars(count: number, seed: number): string {
  // Each star takes the fractional parts for `seed + i`, so the same arguments give the same sky
  // on every load. Seed 1 starts with x = 0.7549, written as 75.5.
  return Array.from({ length: count }, (_, i) => {
    const [x, y] = [((seed + i) * 0.7549) % 1, ((seed + i) * 0.5698) % 1];
    // A move alone paints nothing, so each star needs a tiny horizontal segment for the stroke.
    return `M${(x * 100).toFixed(1)} ${(y * ROWS).toFixed(2)}h.01`;
  }).join("");
}
/**
 * The paths don't depend on progress, so they are built once and reused by every render. The seeds
 * keep the layers on separate parts of the sequence: 1–300, 400–431 and 500–531.
 */
const FAR_STARS = stars(300, 1);
const NEAR_STARS = [stars(32, 400), stars(32, 500)];
const FULL_ROUTE = routeTo(LEVELS.length);

export function starChart(map: CampaignMapRecord): TemplateResult {
  const travelled = routeTo(map.unlockedSector);
  // One key listener on the wrapper serves all sector buttons, because their key events bubble up
  // to it. The drawing is 100 units wide and ROWS high, and is stretched to fill the chart. The
  // travelled route is drawn three times, with later paths on top.
  return html`<div id="campaignMapGrid" class="cm-view" @keydown=${moveFocus}>
    <div class="cm-chart">
      <svg class="cm-lines" viewBox="0 0 100 ${ROWS}" preserveAspectRatio="none" aria-hidden="true">
        <path class="cm-stars" d=${FAR_STARS} />
        ${NEAR_STARS.map((d) => svg`<path class="cm-stars near" d=${d} />`)}
        <path class="cm-road" d=${FULL_ROUTE} />
        <path class="cm-travelled glow" d=${travelled} />
        <path class="cm-travelled" d=${travelled} />
        <path class="cm-light" d=${travelled} />
      </svg>
      ${CHAPTERS.map((chapter, index) => chapterRow(chapter, index, map))}
    </div>
  </div>`;
}

/** A chapter has a nebula in the colour of its middle sector. */
function chapterRow({ from }: ChapterRow, index: number, map: CampaignMapRecord): TemplateResult {
  const last = lastSectorOf(index);
  const { title, range } = chapterHeading(from, map);
  const classes = {
    "cm-chapter": true,
    "is-cleared": isCleared(from, last, map),
    "is-locked": from > map.unlockedSector,
    "is-final": from === LEVELS.length,
  };
  // Sectors 6 to 10 give 8. With an even number of sectors the lower middle is used: 6 to 9 give
  // 7.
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

/** Also shown on locked sectors. */
const KIND_ICONS: Readonly<Partial<Record<SectorKind, IconName>>> = { elite: "diamond", boss: "skull", final: "star" };

function sectorNode(sector: number, map: CampaignMapRecord): TemplateResult {
  const kind = sectorKind(sector);
  const name = sectorName(sector);
  const isLocked = sector > map.unlockedSector;
  const cleared = map.clearedSectors.includes(sector);
  // At most one sector is current, and none is once the furthest unlocked sector has been cleared.
  const current = sector === map.unlockedSector && !cleared;
  const selected = sector === map.selectedSector;
  const label = isLocked ? "Locked" : KIND_LABELS[kind];
  const kindIcon = KIND_ICONS[kind];
  // The lock wins over the check mark, and both win over the kind's icon. An unlocked, uncleared
  // patrol sector has none.
  const stateIcon = isLocked ? "lock" : cleared ? "check" : kindIcon;
  const { x, y } = positionOf(sector);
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
  // Only the selected sector is in the tab order, and the others are reached with the arrow keys.
  // Locked sectors are really disabled, which blocks clicks and also keeps `moveFocus` from
  // finding them.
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
    @click=${() => select(sector, selected)}
  >
    <i class="cm-world">${isLocked && kindIcon ? icon(kindIcon) : nothing}</i>
    ${
      isLocked || kind === "final"
        ? nothing
        : html`<svg class="cm-mark" viewBox="-20 -20 40 40" aria-hidden="true"><path d=${sectorMark(sector)} /></svg>`
    }
    <b>${sector}</b>
    <span>${stateIcon ? icon(stateIcon) : nothing}${current ? "Next" : label}</span>
  </button>`;
}

/** Selects a sector. A second click moves the focus to its launch button, which may be far away on the page. */
function select(sector: number, isSelected: boolean): void {
  const launch = document.getElementById("campaignLaunchButton");
  // `preventScroll` leaves the scrolling to the code below, which depends on the window's width.
  if (isSelected) launch?.focus({ preventScroll: true });
  // Must come before the render, which would otherwise still show the old selection.
  setCampaignSectorSelected(sector);
  ops.renderMenus();
  // On narrow screens the sector's details are above the chart.
  if (window.innerWidth > 900) {
    if (isSelected) launch?.scrollIntoView({ block: "nearest" });
    return;
  }
  document.getElementById("campaignMapDetails")?.scrollIntoView({ behavior: "smooth", block: "start" });
}

const ARROW_KEYS: Readonly<Record<string, [columns: number, rows: number]>> = {
  ArrowRight: [1, 0],
  ArrowLeft: [-1, 0],
  ArrowDown: [0, 1],
  ArrowUp: [0, -1],
};

/** The arrow keys move the focus between unlocked sectors. */
function moveFocus(event: KeyboardEvent): void {
  const step = ARROW_KEYS[event.key];
  // An element without a sector number gives NaN, which the next line rejects together with other
  // keys. Those keep their normal effect.
  const from = Number((event.target as HTMLElement).dataset.sector);
  if (!step || !from) return;
  event.preventDefault();
  const next = neighbourOf(from, ...step);
  // If the neighbour is locked, nothing matches `:enabled` and the focus stays where it is.
  const node = document.querySelector<HTMLElement>(`#campaignMapGrid [data-sector="${next}"]:enabled`);
  if (!node) return;
  node.focus({ preventScroll: true });
  scrollToSector(node, "smooth");
}

/** Scrolls the sector's chapter to the middle of the chart, or of the page if the chart doesn't scroll by itself. */
export function scrollToSector(node: HTMLElement | null, behavior: ScrollBehavior = "instant"): void {
  const chapter = node?.closest<HTMLElement>(".cm-chapter");
  const view = chapter?.closest(".cm-view");
  if (!chapter || !view) return;
  // The extra pixel absorbs rounding, so a view that just fits doesn't count as scrollable.
  if (view.scrollHeight > view.clientHeight + 1) {
    // For a chapter at 900 with height 300 in a view of 500, the top becomes 900 - 100 = 800,
    // which leaves 100 above and below it.
    view.scrollTo({ top: chapter.offsetTop + (chapter.offsetHeight - view.clientHeight) / 2, behavior });
  } else {
    const isFirst = chapter.matches(":first-of-type");
    chapter.scrollIntoView({ block: isFirst ? "nearest" : "center", behavior });
    // The launch button is above the first chapter. Keep both visible.
    if (isFirst) document.getElementById("campaignMapDetails")?.scrollIntoView({ block: "start", behavior });
  }
}
