/**
 * Positions on the star chart. The route winds down the chart, with one row for each chapter and the gate at the end. x is
 * in percent of the chart's width and y in rows, so that the chart fits every screen.
 */
import { LEVELS } from "../../core/tables";

const GATE = LEVELS.length;
const COLUMNS = 5;
export const ROWS = Math.ceil(GATE / COLUMNS);
const MARGIN = 12;
/** How far the route swings out where it turns into the next row. */
const BEND = 13;
/** The height of the route within its row. The heading is above it. */
const MIDDLE = 0.56;
/** The sectors are alternately this much above and below the middle. */
const WAVE = 0.045;

interface Cell {
  column: number;
  row: number;
}

function cellOf(sector: number): Cell {
  const row = Math.floor((sector - 1) / COLUMNS);
  const along = (sector - 1) % COLUMNS;
  if (sector === GATE) return { column: (COLUMNS - 1) / 2, row };
  return { column: row % 2 === 0 ? along : COLUMNS - 1 - along, row };
}

/** The sector in a neighbouring cell, or 0 at the edge of the chart. */
export function neighbourOf(sector: number, columns: number, rows: number): number {
  const { column, row } = cellOf(sector);
  const [wantedColumn, wantedRow] = [column + columns, row + rows];
  if (wantedRow === ROWS - 1 && rows > 0) return GATE;
  const isWanted = (cell: Cell) => cell.column === wantedColumn && cell.row === wantedRow;
  return Array.from({ length: GATE }, (_, i) => i + 1).find((other) => isWanted(cellOf(other))) ?? 0;
}

/** x in percent of the chart's width, y from 0 to 1 within the sector's row. */
export function positionOf(sector: number): { x: number; y: number } {
  const { column } = cellOf(sector);
  const x = MARGIN + (column * (100 - 2 * MARGIN)) / (COLUMNS - 1);
  if (sector === GATE) return { x, y: MIDDLE };
  return { x, y: MIDDLE + (column % 2 === 0 ? -WAVE : WAVE) };
}

/** The route from the first sector to another, as an SVG path. */
export function routeTo(last: number): string {
  let from = { ...positionOf(1), row: 0 };
  let path = `M${from.x} ${from.y}`;
  for (let sector = 2; sector <= last; sector++) {
    const { row } = cellOf(sector);
    const { x, y } = positionOf(sector);
    const to = { x, y: row + y, row };
    // The x of both control points: between the sectors, or outside of them where the route turns into the next row.
    const middle = (from.x + to.x) / 2;
    const outside = from.x + (from.x > 50 ? BEND : -BEND);
    const controlX = row === from.row ? middle : outside;
    path += `C${controlX} ${from.y} ${controlX} ${to.y} ${to.x} ${to.y}`;
    from = to;
  }
  return path;
}
