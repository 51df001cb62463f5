/** Pops: short texts that rise next to the ship and show what the last move earned, such as "+7 XP". */
import { clock } from "../../core/loop/clock";
import { define } from "../../core/operations";
import { clamp } from "../../core/values/math";
import { shipOnScreen } from "../../engine/effects/ship-fade";
import { boxInWindow } from "./cockpit-layout";

declare module "../../core/operations" {
  interface Operations {
    /**
     * Shows a pop. If the same kind appears again within 650 ms, the amounts add up and `say` gets their sum. The colour
     * is the sector's accent by default.
     */
    showPop(kind: string, say: (sum: number) => string, amount?: number, color?: string): void;
  }
}

/** Amounts of the same kind add up within this time. */
const SUM_MS = 650;
const SHOWN_MS = 1000;
/** Amounts that follow within this time don't restart the animation, so a chain of explosions doesn't flicker. */
const NO_RESTART_MS = 100;
const MAX_POPS = 3;
/** Height of a pop with its gap, in pixels. */
const ROW_HEIGHT = 26;

interface Pop {
  kind: string;
  sum: number;
  shownAt: number;
  element: HTMLElement;
  animation?: Animation;
}

const MOTION: Keyframe[] = [
  { opacity: 0, transform: "translateY(4px) scale(0.7)" },
  { opacity: 1, transform: "scale(1.08)", offset: 0.12 },
  { opacity: 1, transform: "translateY(-4px)", offset: 0.6 },
  { opacity: 0, transform: "translateY(-20px)" },
];

const pops: Pop[] = [];

/** Distance from the ship to the middle of the pops, and half the size of the space that they need, in pixels. */
const DISTANCE = 74;
const HALF_WIDTH = 110;
const HALF_HEIGHT = 52;

/**
 * The area in which the pops follow the ship: its centre in window pixels, how far the pops may move from there in
 * cockpit pixels, and how many fit.
 */
const area = { x: 0, y: 0, maxX: 0, maxY: 0, zoom: 1, maxPops: MAX_POPS };
let place: HTMLElement | null = null;

/** The area is only measured when its size changes: doing it for each pop would force a layout during the fight. */
function findPlace(): HTMLElement | null {
  place = document.querySelector<HTMLElement>('#virizaV40Hud [data-place="pops"]');
  if (place) new ResizeObserver(measure).observe(place);
  return place;
}

function measure(): void {
  const { left, top, width, height } = boxInWindow(place as HTMLElement);
  area.zoom = width / (place as HTMLElement).offsetWidth || 1;
  area.x = left + width / 2;
  area.y = top + height / 2;
  area.maxX = Math.max(0, width / area.zoom / 2 - HALF_WIDTH);
  area.maxY = Math.max(0, height / area.zoom / 2 - HALF_HEIGHT);
  area.maxPops = Math.min(MAX_POPS, Math.max(1, Math.floor(height / area.zoom / ROW_HEIGHT)));
  removeExcess();
}

/** Removes the oldest pops if there are too many. In a hidden tab their animations never finish. */
function removeExcess(): void {
  while (pops.length > area.maxPops) remove(pops[0] as Pop);
}

function remove(pop: Pop): void {
  const index = pops.indexOf(pop);
  if (index < 0) return;
  pops.splice(index, 1);
  pop.animation?.cancel();
  pop.element.remove();
}

/** Moves the pops next to the ship: below it in the upper half of the area, above it in the lower half. */
function moveToShip({ style }: HTMLElement): void {
  const x = (shipOnScreen.x * window.innerWidth - area.x) / area.zoom;
  const y = (shipOnScreen.y * window.innerHeight - area.y) / area.zoom;
  style.setProperty("--ship-x", `${Math.round(clamp(x, -area.maxX, area.maxX))}px`);
  style.setProperty("--ship-y", `${Math.round(clamp(y + (y < 0 ? DISTANCE : -DISTANCE), -area.maxY, area.maxY))}px`);
}

define("showPop", (kind, say, amount = 0, color = "") => {
  const now = clock.now();
  let pop = pops.find((other) => other.kind === kind);
  if (pop && now - pop.shownAt >= SUM_MS) {
    // The new pop replaces the last one of its kind.
    remove(pop);
    pop = undefined;
  }
  if (!pop) {
    const element = document.createElement("b");
    element.className = "pop";
    element.dataset.kind = kind;
    element.style.color = color;
    pop = { kind, sum: 0, shownAt: now, element };
    pops.push(pop);
    const parent = place ?? findPlace();
    parent?.prepend(element);
    if (parent) moveToShip(parent);
    removeExcess();
  }
  pop.sum += amount;
  pop.element.textContent = say(pop.sum);
  if (pop.animation && now - pop.shownAt < NO_RESTART_MS) return;
  pop.shownAt = now;
  pop.animation?.cancel();
  pop.animation = pop.element.animate(MOTION, { duration: SHOWN_MS, easing: "ease-out" });
  pop.animation.onfinish = () => remove(pop);
});
