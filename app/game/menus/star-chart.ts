/**
 * The shape of the star chart: a road that winds inwards from the home world to the gate in the middle, with all
 * sectors at equal distances. Places are in pixels, from the chart's top left corner.
 */
import { LEVELS } from "../core/tables";

export const CHART = { width: 676, height: 632 } as const;

interface Point {
  x: number;
  y: number;
}

const GATE = LEVELS.length;
const CENTER: Point = { x: CHART.width / 2, y: CHART.height / 2 };
/** The road's distance from the gate at the first sector and at the last one before it. */
const OUTSIDE = 280;
const INSIDE = 86;
const TURNS = 2.62;
/** Where the first sector lies, in radians from the right, clockwise. */
const START = Math.PI * 0.78;
/** The chart is a little wider than high. */
const STRETCH = 1.06;
const SAMPLES = 900;

/** A point of the road at a share of its turns; `aside` moves it away from the gate. */
function at(share: number, aside = 0): Point {
  const angle = START + share * TURNS * 2 * Math.PI;
  const radius = OUTSIDE + share * (INSIDE - OUTSIDE) + aside;
  return { x: CENTER.x + Math.cos(angle) * radius * STRETCH, y: CENTER.y + Math.sin(angle) * radius };
}

/** Shares of the turns at which the sectors before the gate lie. */
const shares = spread(GATE - 1);

function spread(count: number): number[] {
  const lengths = [0];
  for (let i = 1; i <= SAMPLES; i++) {
    const [a, b] = [at((i - 1) / SAMPLES), at(i / SAMPLES)];
    lengths.push((lengths[i - 1] as number) + Math.hypot(b.x - a.x, b.y - a.y));
  }
  const step = (lengths[SAMPLES] as number) / (count - 1);
  return Array.from({ length: count }, (_, i) => lengths.findIndex((length) => length >= i * step - 1e-6) / SAMPLES);
}

const shareOf = (sector: number) => shares[Math.min(sector, GATE - 1) - 1] as number;

export function placeOf(sector: number): Point {
  return sector === GATE ? CENTER : at(shareOf(sector));
}

function line(from: number, to: number, aside = 0): string {
  const steps = Math.max(2, Math.ceil(Math.abs(to - from) * 220));
  return Array.from({ length: steps + 1 }, (_, i) => {
    const { x, y } = at(from + ((to - from) * i) / steps, aside);
    return `${i === 0 ? "M" : "L"}${x.toFixed(1)} ${y.toFixed(1)}`;
  }).join("");
}

/** The road from one sector to another, as an SVG path. */
export function road(from: number, to: number): string {
  const path = line(shareOf(from), shareOf(to));
  return to === GATE ? `${path}L${CENTER.x} ${CENTER.y}` : path;
}

/** A line beside the road for a chapter's title; it runs so that the title does not stand on its head. */
export function titleLine(from: number, to: number): string {
  const [a, b] = [shareOf(from), shareOf(to)];
  return at((a + b) / 2).y < CENTER.y ? line(a, b, 30) : line(b, a, 38);
}
