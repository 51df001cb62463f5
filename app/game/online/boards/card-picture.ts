/** Draws the picture of a result for sharing. 1200 × 630 is the size of link previews in messengers. */

import { publicAddress } from "../../core/browser/service-address";
import { getHero } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { formatScore } from "../../core/tables";
import { titleLabel } from "../../progression/pilot/owned-rewards";
import { ownShipPicture } from "../../ui/menus/ship-picture";

export type CardKind = "run" | "daily";

export interface CardData {
  kind: CardKind;
  name: string;
  title: string;
  score: number;
  /** From 1. */
  sector: number;
  best: number;
  hero: string;
  heroName: string;
  /** Day of the daily challenge; empty for a run. */
  day: string;
}

export interface ShareCard {
  canvas: HTMLCanvasElement;
  data: CardData;
}

const [WIDTH, HEIGHT] = [1200, 630];
const DISPLAY_FONT = "Tektur";
const SYSTEM_FONT = "system-ui, sans-serif";
/** Texts shrink to this width in px, to stay clear of the ship. */
const TEXT_WIDTH = 540;

/**
 * Daily figures come from the stored progress, run figures from the live run state. `|| 0` also
 * turns NaN into 0, so the score can be printed. `levelIndex` counts from 0: index 4 is shown as
 * sector 5.
 */
function cardData(kind: CardKind): CardData {
  const isDaily = kind === "daily";
  return {
    kind,
    name: progress.playerName || "Pilot",
    title: titleLabel(progress.title ?? ""),
    score: isDaily ? progress.dailyChalScore || 0 : Math.round(run.score) || 0,
    sector: isDaily ? progress.dailyChalSector || 1 : run.levelIndex + 1,
    best: progress.bestSector,
    hero: progress.hero || "scout",
    heroName: getHero().name,
    day: isDaily ? (progress.dailyChalId ?? "") : "",
  };
}

/** Loads the display font. If that fails, the system's font is used. */
async function loadDisplayFont(): Promise<string> {
  try {
    // A canvas draws with whatever font is ready at that moment and isn't redrawn later, so the
    // font must be loaded first. If no font face has this name, the promise still succeeds, but
    // with an empty list; hence the check of the length.
    const faces = await document.fonts.load(`700 40px ${DISPLAY_FONT}`);
    await document.fonts.ready;
    if (faces.length > 0) return `${DISPLAY_FONT}, ${SYSTEM_FONT}`;
  } catch (error) {
    console.warn("The card uses the system's font:", error);
  }
  return SYSTEM_FONT;
}

async function loadShipPicture(): Promise<HTMLImageElement | undefined> {
  const picture = new Image();
  picture.src = ownShipPicture();
  try {
    // `decode()` waits until the picture can be drawn and its natural size is known, and rejects
    // if it can't be loaded.
    await picture.decode();
    return picture;
  } catch {
    return undefined; // the card has no ship then
  }
}

/**
 * The figures are read before the first `await`, so a run that goes on while font and ship load
 * can't change them. Then the layers are painted from back to front: sky, ship, text.
 */
export async function makeCard(kind: CardKind = "run"): Promise<ShareCard> {
  const data = cardData(kind);
  const [font, ship] = await Promise.all([loadDisplayFont(), loadShipPicture()]);
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width: WIDTH, height: HEIGHT });
  const context = canvas.getContext("2d");
  if (!context) throw new Error("This browser can't draw on a canvas.");
  drawSky(context);
  if (ship) {
    // The ship is 560 px wide and keeps its proportions, with its middle at y = 320. A picture of
    // 800 × 400 becomes 280 px high and starts at y = 180. It begins at x = 610, just right of the
    // text column, which ends at 606.
    const height = (560 * ship.naturalHeight) / ship.naturalWidth;
    context.drawImage(ship, 610, 320 - height / 2, 560, height);
  }
  drawText(context, data, font);
  return { canvas, data };
}

/** Adds color stops to a gradient. */
function withStops(gradient: CanvasGradient, ...stops: [at: number, color: string][]): CanvasGradient {
  for (const [at, color] of stops) gradient.addColorStop(at, color);
  return gradient;
}

function drawSky(context: CanvasRenderingContext2D): void {
  const space = context.createLinearGradient(0, 0, WIDTH, HEIGHT);
  context.fillStyle = withStops(space, [0, "#050b18"], [0.6, "#0b1a33"], [1, "#1a0f2e"]);
  context.fillRect(0, 0, WIDTH, HEIGHT);
  // The outer color is the same blue with no opacity. Beyond the radius of 420 px that last stop
  // continues, so filling the whole card leaves the rest of the sky as it was.
  const glow = context.createRadialGradient(860, 300, 20, 860, 300, 420);
  context.fillStyle = withStops(glow, [0, "rgba(73,226,255,0.28)"], [1, "rgba(73,226,255,0)"]);
  context.fillRect(0, 0, WIDTH, HEIGHT);

  // A fixed seed: every card has the same stars.
  let seed = 7;
  const random = () => {
    // The remainder keeps the seed below 233280, so the results run from 0 to just below 1. The
    // first step gives 7 × 9301 + 49297 = 114404, which is about 0.49.
    seed = (seed * 9301 + 49297) % 233280;
    return seed / 233280;
  };
  for (let star = 0; star < 140; star++) {
    // Each star takes four numbers in this order: opacity, radius, x, y. One more call of
    // `random`, or another order, moves the stars that follow.
    context.fillStyle = `rgba(255,255,255,${0.2 + 0.6 * random()})`;
    const radius = 0.3 + 1.6 * random();
    context.beginPath();
    context.arc(WIDTH * random(), HEIGHT * random(), radius, 0, 2 * Math.PI);
    context.fill();
  }

  context.lineWidth = 3;
  context.lineCap = "round";
  for (const [x, y, toX, toY] of [
    [980, 40, 860, 210],
    [1130, 120, 1040, 250],
    [700, 20, 640, 110],
  ] as const) {
    // The gradient runs along the streak itself, from invisible at the start to bright at the end,
    // so each streak needs its own.
    const trail = context.createLinearGradient(x, y, toX, toY);
    context.strokeStyle = withStops(trail, [0, "rgba(255,170,60,0)"], [1, "rgba(255,200,120,0.9)"]);
    context.beginPath();
    context.moveTo(x, y);
    context.lineTo(toX, toY);
    context.stroke();
  }
}

function drawText(context: CanvasRenderingContext2D, data: CardData, display: string): void {
  // Sets font and color on each call, so no text depends on what was drawn before it. `y` is the
  // baseline. The returned width places the title behind the name.
  const write = (text: string, font: string, color: string, x: number, y: number) => {
    context.font = font;
    context.fillStyle = color;
    context.fillText(text, x, y);
    return context.measureText(text).width;
  };
  /** Returns the font with its size reduced until the text fits into `maxWidth`. */
  const fittingFont = (text: string, maxWidth: number, weight: number, size: number, face: string) => {
    // Width grows in proportion to the font size, so one measurement is enough: a score 720 px
    // wide at 112 px gets 112 × 540 / 720 = 84 px. `Math.min` keeps short texts at full size.
    context.font = `${weight} ${size}px ${face}`;
    return `${weight} ${Math.min(size, (size * maxWidth) / context.measureText(text).width)}px ${face}`;
  };
  const { kind, day, sector, best, name, title, heroName } = data;
  const isDaily = kind === "daily";
  write("KALVION", `700 54px ${display}`, "#e9f6ff", 64, 110);
  write(isDaily ? `DAILY CHALLENGE ${day}` : "CARRIER DEFENSE RUN", `600 22px ${display}`, "#ffd166", 66, 158);
  write("SCORE", `500 26px ${SYSTEM_FONT}`, "#93a3c0", 66, 250);
  const score = formatScore(data.score);
  write(score, fittingFont(score, TEXT_WIDTH, 700, 112, display), "#ffffff", 60, 360);
  // The run's own sector counts as well: with a stored best of 4 and a run in sector 6, the card
  // says 6.
  const record = isDaily ? "" : `  ·  best sector ${Math.max(best, sector)}`;
  write(`Sector ${sector}${record}`, `600 32px ${display}`, "#cfe2f7", 66, 420);
  const label = title.toUpperCase();
  // Must be the font in which the label is written below, or the outline won't fit around it.
  context.font = `600 20px ${SYSTEM_FONT}`;
  const labelWidth = context.measureText(label).width;
  // The name gets what the title leaves over. The 40 px are 16 before the outline and 12 on either
  // side of the label: a label of 120 px leaves 380 px for the name.
  const nameWidthLimit = title ? TEXT_WIDTH - labelWidth - 40 : TEXT_WIDTH;
  const nameWidth = write(name, fittingFont(name, nameWidthLimit, 600, 30, SYSTEM_FONT), "#ffffff", 66, 500);
  if (title) {
    write(label, `600 20px ${SYSTEM_FONT}`, "#ffd166", 66 + nameWidth + 28, 499);
    context.strokeStyle = "rgba(255,209,102,0.7)";
    context.lineWidth = 2;
    context.beginPath();
    context.roundRect(66 + nameWidth + 16, 476, labelWidth + 24, 32, 16);
    context.stroke();
  }
  if (heroName) write(heroName, `500 22px ${SYSTEM_FONT}`, "#93a3c0", 66, 534);

  context.fillStyle = "rgba(73,226,255,0.85)";
  context.fillRect(0, 566, WIDTH, HEIGHT - 566);
  write(
    `Can you beat it?  ${publicAddress().replace(/^https?:\/\/|\/$/g, "")}`,
    `700 28px ${display}`,
    "#04121e",
    66,
    608,
  );
}
