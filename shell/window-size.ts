/** The window's initial and minimum size. */

export interface Size {
  width: number;
  height: number;
}

export interface Area extends Size {
  left: number;
  top: number;
}

/** The usable part of the screen, if the system doesn't report it. */
export const DEFAULT_AREA: Area = { left: 0, top: 0, width: 1440, height: 900 };

/** A desktop screen and a phone in both orientations. The self-check measures the page at each. */
export const CHECKED_SIZES: readonly Size[] = [
  { width: 1366, height: 768 },
  { width: 390, height: 844 },
  { width: 844, height: 390 },
];

const SCREEN_SHARE = 0.92;
const scaled = (whole: number, minSize: number, max: number) =>
  Math.max(minSize, Math.min(max, Math.round(whole * SCREEN_SHARE)));

/** On small screens the window opens maximized. `start` is then its size after it is restored. */
export function windowSize({ width, height }: Size): { start: Size; minSize: Size; isMaximized: boolean } {
  return {
    start: { width: scaled(width, 800, 1440), height: scaled(height, 500, 900) },
    minSize: { width: Math.min(960, width), height: Math.min(560, height) },
    isMaximized: width <= 1600 || height <= 900,
  };
}
