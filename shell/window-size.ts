/** How large the window opens, and how small it may get. */

export interface Size {
  width: number;
  height: number;
}

export interface Area extends Size {
  left: number;
  top: number;
}

/** The screen without bars and docks, where nobody tells. */
export const USUAL_AREA: Area = { left: 0, top: 0, width: 1440, height: 900 };

/** A desk's screen, an upright phone and one lying down: the self-check looks at the page in each. */
export const CHECKED_SIZES: readonly Size[] = [
  { width: 1366, height: 768 },
  { width: 390, height: 844 },
  { width: 844, height: 390 },
];

const SHARE = 0.92;
const share = (whole: number, least: number, most: number) =>
  Math.max(least, Math.min(most, Math.round(whole * SHARE)));

/** On a small screen the window opens maximised, and its size is what it then goes back to. */
export function windowSize({ width, height }: Size): { start: Size; least: Size; isMaximised: boolean } {
  return {
    start: { width: share(width, 800, 1440), height: share(height, 500, 900) },
    least: { width: Math.min(960, width), height: Math.min(560, height) },
    isMaximised: width <= 1600 || height <= 900,
  };
}
