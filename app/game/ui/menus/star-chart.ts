/**
 * The shape of the star chart: a road that winds downwards, one row to a chapter, and ends at the gate. Across it is
 * measured in hundredths of the chart's width, down it in rows, so that the chart fits every screen.
 */
import { LEVELS } from "../../core/tables";

const GATE = LEVELS.length;
const COLUMNS = 5;
export const ROWS = Math.ceil(GATE / COLUMNS);
const MARGIN = 12;
/** How far the road swings out where it turns into the next row. */
const BEND = 13;
/** Where a row's road runs; its heading stands above. */
const MIDDLE = 0.56;
/** The road rises and falls a little from one sector to the next. */
const WAVE = 0.045;

interface Place {
  column: number;
  row: number;
}

function placeOf(sector: number): Place {
  const row = Math.floor((sector - 1) / COLUMNS);
  const along = (sector - 1) % COLUMNS;
  if (sector === GATE) return { column: (COLUMNS - 1) / 2, row };
  return { column: row % 2 === 0 ? along : COLUMNS - 1 - along, row };
}

/** The sector that lies a step aside, above or below; 0 where the chart ends. */
export function sectorBeside(sector: number, columns: number, rows: number): number {
  const { column, row } = placeOf(sector);
  const [wantedColumn, wantedRow] = [column + columns, row + rows];
  if (wantedRow === ROWS - 1 && rows > 0) return GATE;
  const isOnChart = (place: Place) => place.column === wantedColumn && place.row === wantedRow;
  return Array.from({ length: GATE }, (_, i) => i + 1).find((other) => isOnChart(placeOf(other))) ?? 0;
}

/** A sector's place: across in hundredths of the chart, down as a share of its row. */
export function spotOf(sector: number): { x: number; y: number } {
  const { column } = placeOf(sector);
  const x = MARGIN + (column * (100 - 2 * MARGIN)) / (COLUMNS - 1);
  if (sector === GATE) return { x, y: MIDDLE };
  return { x, y: MIDDLE + (column % 2 === 0 ? -WAVE : WAVE) };
}

/** The road from the first sector to another, as an SVG path. */
export function roadTo(last: number): string {
  let from = { ...spotOf(1), row: 0 };
  let path = `M${from.x} ${from.y}`;
  for (let sector = 2; sector <= last; sector++) {
    const { row } = placeOf(sector);
    const spot = spotOf(sector);
    const to = { x: spot.x, y: row + spot.y, row };
    // Level where it passes a sector, and outwards where it turns into the next row.
    const middle = (from.x + to.x) / 2;
    const outside = from.x + (from.x > 50 ? BEND : -BEND);
    const bend = row === from.row ? middle : outside;
    path += `C${bend} ${from.y} ${bend} ${to.y} ${to.x} ${to.y}`;
    from = to;
  }
  return path;
}
