/** Draws a result as a picture to send: 1200 by 630, as messengers show it. */

import { GAME_SITE } from "../../core/browser/service-address";
import { getHero } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { formatScore, HEROES } from "../../core/tables";
import { titleLabel } from "../../progression/pilot/owned-rewards";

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
  /** The challenge's day; empty for a run. */
  day: string;
}

export interface ShareCard {
  canvas: HTMLCanvasElement;
  data: CardData;
}

/** Stands on the card, and is what its texts link to. */
export const SITE_NAME = new URL(GAME_SITE).host;

const [WIDTH, HEIGHT] = [1200, 630];
const DISPLAY = "Tektur";
const SYSTEM = "system-ui, sans-serif";
/** Words may become so wide, in px, before they reach the ship. */
const WORDS_WIDTH = 540;

function cardData(kind: CardKind): CardData {
  const isDaily = kind === "daily";
  return {
    kind,
    name: progress.playerName || "Pilot",
    title: titleLabel(progress.title ?? ""),
    score: isDaily ? progress.dailyChalScore || 0 : Math.round(run.score) || 0,
    sector: isDaily ? progress.dailyChalSector || 1 : run.levelIndex + 1,
    best: progress.bestSector || 1,
    hero: progress.hero || "scout",
    heroName: getHero().name,
    day: isDaily ? (progress.dailyChalId ?? "") : "",
  };
}

/** Waits for the display face; the system's own stands in for one that does not come. */
async function displayFont(): Promise<string> {
  try {
    const faces = await document.fonts.load(`700 40px ${DISPLAY}`);
    await document.fonts.ready;
    if (faces.length > 0) return `${DISPLAY}, ${SYSTEM}`;
  } catch (error) {
    console.warn("The card goes without its font:", error);
  }
  return SYSTEM;
}

async function shipPicture(hero: string): Promise<HTMLImageElement | undefined> {
  const picture = new Image();
  picture.src = (HEROES.find(({ id }) => id === hero) ?? HEROES[0])?.previewSprite ?? "";
  try {
    await picture.decode();
    return picture;
  } catch {
    return undefined; // the card goes without a ship
  }
}

export async function makeCard(kind: CardKind = "run"): Promise<ShareCard> {
  const data = cardData(kind);
  const [font, ship] = await Promise.all([displayFont(), shipPicture(data.hero)]);
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width: WIDTH, height: HEIGHT });
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("This browser draws no pictures.");
  drawSky(pen);
  if (ship) {
    const height = (560 * ship.naturalHeight) / ship.naturalWidth;
    pen.drawImage(ship, 610, 320 - height / 2, 560, height);
  }
  drawWords(pen, data, font);
  return { canvas, data };
}

/** A filled-in gradient: stops from 0 to 1. */
function shaded(gradient: CanvasGradient, ...stops: [at: number, color: string][]): CanvasGradient {
  for (const [at, color] of stops) gradient.addColorStop(at, color);
  return gradient;
}

function drawSky(pen: CanvasRenderingContext2D): void {
  const space = pen.createLinearGradient(0, 0, WIDTH, HEIGHT);
  pen.fillStyle = shaded(space, [0, "#050b18"], [0.6, "#0b1a33"], [1, "#1a0f2e"]);
  pen.fillRect(0, 0, WIDTH, HEIGHT);
  const glow = pen.createRadialGradient(860, 300, 20, 860, 300, 420);
  pen.fillStyle = shaded(glow, [0, "rgba(73,226,255,0.28)"], [1, "rgba(73,226,255,0)"]);
  pen.fillRect(0, 0, WIDTH, HEIGHT);

  // The same stars on every card.
  let seed = 7;
  const draw = () => {
    seed = (seed * 9301 + 49297) % 233280;
    return seed / 233280;
  };
  for (let star = 0; star < 140; star++) {
    pen.fillStyle = `rgba(255,255,255,${0.2 + 0.6 * draw()})`;
    const radius = 0.3 + 1.6 * draw();
    pen.beginPath();
    pen.arc(WIDTH * draw(), HEIGHT * draw(), radius, 0, 2 * Math.PI);
    pen.fill();
  }

  pen.lineWidth = 3;
  pen.lineCap = "round";
  for (const [x, y, toX, toY] of [
    [980, 40, 860, 210],
    [1130, 120, 1040, 250],
    [700, 20, 640, 110],
  ] as const) {
    const fire = pen.createLinearGradient(x, y, toX, toY);
    pen.strokeStyle = shaded(fire, [0, "rgba(255,170,60,0)"], [1, "rgba(255,200,120,0.9)"]);
    pen.beginPath();
    pen.moveTo(x, y);
    pen.lineTo(toX, toY);
    pen.stroke();
  }
}

function drawWords(pen: CanvasRenderingContext2D, data: CardData, display: string): void {
  const write = (text: string, font: string, color: string, x: number, y: number) => {
    pen.font = font;
    pen.fillStyle = color;
    pen.fillText(text, x, y);
    return pen.measureText(text).width;
  };
  /** A font in which a text is no wider than its room. */
  const fitting = (text: string, room: number, weight: number, size: number, face: string) => {
    pen.font = `${weight} ${size}px ${face}`;
    return `${weight} ${Math.min(size, (size * room) / pen.measureText(text).width)}px ${face}`;
  };
  const { kind, day, sector, best, name, title, heroName } = data;
  const isDaily = kind === "daily";
  write("KALVION", `700 54px ${display}`, "#e9f6ff", 64, 110);
  write(isDaily ? `DAILY CHALLENGE ${day}` : "CARRIER DEFENSE RUN", `600 22px ${display}`, "#ffd166", 66, 158);
  write("SCORE", `500 26px ${SYSTEM}`, "#93a3c0", 66, 250);
  const score = formatScore(data.score);
  write(score, fitting(score, WORDS_WIDTH, 700, 112, display), "#ffffff", 60, 360);
  const record = isDaily ? "" : `  ·  best sector ${Math.max(best, sector)}`;
  write(`Sector ${sector}${record}`, `600 32px ${display}`, "#cfe2f7", 66, 420);
  const label = title.toUpperCase();
  pen.font = `600 20px ${SYSTEM}`;
  const labelWidth = pen.measureText(label).width;
  const nameRoom = title ? WORDS_WIDTH - labelWidth - 40 : WORDS_WIDTH;
  const nameWidth = write(name, fitting(name, nameRoom, 600, 30, SYSTEM), "#ffffff", 66, 500);
  if (title) {
    write(label, `600 20px ${SYSTEM}`, "#ffd166", 66 + nameWidth + 28, 499);
    pen.strokeStyle = "rgba(255,209,102,0.7)";
    pen.lineWidth = 2;
    pen.beginPath();
    const box = [66 + nameWidth + 16, 476, labelWidth + 24, 32] as const;
    if ("roundRect" in pen) pen.roundRect(...box, 16);
    else (pen as CanvasRenderingContext2D).rect(...box);
    pen.stroke();
  }
  if (heroName) write(heroName, `500 22px ${SYSTEM}`, "#93a3c0", 66, 534);

  pen.fillStyle = "rgba(73,226,255,0.85)";
  pen.fillRect(0, 566, WIDTH, HEIGHT - 566);
  write(`Can you beat it?  ${SITE_NAME}`, `700 28px ${display}`, "#04121e", 66, 608);
}
