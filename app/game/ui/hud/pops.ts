/** Words that rise beside the ship: what the pilot's last move was worth. */
import { clock } from "../../core/loop/clock";
import { define } from "../../core/operations";
import { clamp } from "../../core/values/rounding";
import { shipInWindow } from "../../engine/effects/clear-view";
import { boxInWindow } from "./places";

declare module "../../core/operations" {
  interface Operations {
    /**
     * Lets a word rise beside the ship. Amounts of the same kind within 650 ms add up, and `say` gets their sum.
     * The colour is the sector's own without one.
     */
    showPop(kind: string, say: (sum: number) => string, amount?: number, color?: string): void;
  }
}

const SUM_WITHIN = 650;
const SHOWN_MS = 1000;
/** Further amounts within this time rise with the first. */
const FLASH_MS = 100;
/** Most words at once, where there is room for them, and a word's height with its gap in pixels. */
const MOST = 3;
const ROW = 26;

interface Pop {
  kind: string;
  sum: number;
  at: number;
  element: HTMLElement;
  motion?: Animation;
}

const MOTION: Keyframe[] = [
  { opacity: 0, transform: "translateY(4px) scale(0.7)" },
  { opacity: 1, transform: "scale(1.08)", offset: 0.12 },
  { opacity: 1, transform: "translateY(-4px)", offset: 0.6 },
  { opacity: 0, transform: "translateY(-20px)" },
];

const pops: Pop[] = [];

/** From the ship to the middle of the column, and from there to its ends, in pixels. */
const ASIDE = 74;
const REACH = { x: 110, y: 52 };

/** The column's place in the window: its middle in pixels, how far the column may move in it, the cockpit's zoom, and how many words fit. */
const room = { x: 0, y: 0, reachX: 0, reachY: 0, zoom: 1, words: MOST };
let place: HTMLElement | null = null;

/** Asked for in a fight, the place's size would cost a whole layout: it is taken when it has changed. */
function findPlace(): HTMLElement | null {
  place = document.querySelector<HTMLElement>('#virizaV40Hud [data-place="pops"]');
  if (place) new ResizeObserver(measure).observe(place);
  return place;
}

function measure(): void {
  const { left, top, width, height } = boxInWindow(place as HTMLElement);
  room.zoom = width / (place as HTMLElement).offsetWidth || 1;
  room.x = left + width / 2;
  room.y = top + height / 2;
  room.reachX = Math.max(0, width / room.zoom / 2 - REACH.x);
  room.reachY = Math.max(0, height / room.zoom / 2 - REACH.y);
  room.words = Math.min(MOST, Math.max(1, Math.floor(height / room.zoom / ROW)));
  makeRoom();
}

/** The oldest words go first. */
function makeRoom(): void {
  while (pops.length > room.words) end(pops[0] as Pop);
}

/** At once, not with the next frame: a page that draws none would gather them. */
function end(pop: Pop): void {
  const at = pops.indexOf(pop);
  if (at < 0) return;
  pops.splice(at, 1);
  pop.motion?.cancel();
  pop.element.remove();
}

/** Moves the column to the ship, on the side where the place has more room, and never out of the place. */
function bringToShip({ style }: HTMLElement): void {
  const x = (shipInWindow.x * window.innerWidth - room.x) / room.zoom;
  const y = (shipInWindow.y * window.innerHeight - room.y) / room.zoom;
  style.setProperty("--ship-x", `${Math.round(clamp(x, -room.reachX, room.reachX))}px`);
  style.setProperty("--ship-y", `${Math.round(clamp(y + (y < 0 ? ASIDE : -ASIDE), -room.reachY, room.reachY))}px`);
}

define("showPop", (kind, say, amount = 0, color = "") => {
  const now = clock.now();
  let pop = pops.find((known) => known.kind === kind);
  if (pop && now - pop.at >= SUM_WITHIN) {
    // Of one kind only the newest is read.
    end(pop);
    pop = undefined;
  }
  if (!pop) {
    const element = document.createElement("b");
    element.className = "pop";
    element.dataset.kind = kind;
    element.style.color = color;
    pop = { kind, sum: 0, at: now, element };
    pops.push(pop);
    const column = place ?? findPlace();
    column?.prepend(element);
    if (column) bringToShip(column);
    makeRoom();
  }
  pop.sum += amount;
  pop.element.textContent = say(pop.sum);
  // A chain of blasts is one flash.
  if (pop.motion && now - pop.at < FLASH_MS) return;
  pop.at = now;
  pop.motion?.cancel();
  pop.motion = pop.element.animate(MOTION, { duration: SHOWN_MS, easing: "ease-out" });
  pop.motion.onfinish = () => end(pop);
});
