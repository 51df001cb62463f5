/**
 * Pops: short texts that rise next to the ship and show what the last move earned, such as "+7 XP". They follow the ship,
 * on the side where they cover the least.
 */
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { define } from "../../core/operations";
import { run } from "../../core/state/run";
import { clamp } from "../../core/values/math";
import {
  coversName,
  coversShip,
  createArea,
  overlap,
  ownShip,
  placeArea,
  popArea,
} from "../../engine/effects/label-areas";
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

/** The sides of the ship, then places beyond a boss next to it. The first free one is used. */
const SIDES = [
  { x: 0, y: 1 },
  { x: 1, y: 0 },
  { x: -1, y: 0 },
  { x: 0, y: -1 },
  { x: 0, y: 2 },
  { x: 0, y: -2 },
] as const;
type Side = (typeof SIDES)[number];
/** Distance between the ship and the pops, in pixels. */
const GAP = 10;

/** The part of the screen that is reserved for pops. */
const place = createArea();
let maxPops = MAX_POPS;
/** Half the size of the window in pixels of the cockpit, which can be zoomed. */
const halfWindow = { width: 1, height: 1 };
/** The side on which the pops are now. It is chosen again after a time without pops. */
let side: Side | null = null;
const threat = createArea();
let container: HTMLElement;

// Sizes are only measured when they change: doing it in each frame would force a layout during the fight.
on("ready", () => {
  container = document.getElementById("pops") as HTMLElement;
  new ResizeObserver(measurePlace).observe(container.parentElement as HTMLElement);
  new ResizeObserver(([entry]) => {
    const [box] = (entry as ResizeObserverEntry).borderBoxSize as [ResizeObserverSize];
    popArea.width = box.inlineSize / 2 / halfWindow.width;
    popArea.height = box.blockSize / 2 / halfWindow.height;
    follow();
  }).observe(container);
});

function measurePlace(): void {
  const element = container.parentElement as HTMLElement;
  const { left, top, width, height } = boxInWindow(element);
  const { innerWidth, innerHeight } = window;
  const zoom = width / element.offsetWidth || 1;
  halfWindow.width = innerWidth / 2 / zoom;
  halfWindow.height = innerHeight / 2 / zoom;
  place.x = (2 * left + width) / innerWidth - 1;
  place.y = 1 - (2 * top + height) / innerHeight;
  place.width = width / innerWidth;
  place.height = height / innerHeight;
  maxPops = Math.min(MAX_POPS, Math.max(1, Math.floor(height / zoom / ROW_HEIGHT)));
  removeExcess();
  follow();
}

/** Moves the pops to this side of the ship, as far as their place allows. */
function placeOn({ x, y }: Side): void {
  const { width, height } = popArea;
  const maxX = Math.max(0, place.width - width);
  const maxY = Math.max(0, place.height - height);
  const besideX = ownShip.x + x * (ownShip.width + width + GAP / halfWindow.width);
  const besideY = ownShip.y + y * (ownShip.height + height + GAP / halfWindow.height);
  popArea.x = clamp(besideX, place.x - maxX, place.x + maxX);
  popArea.y = clamp(besideY, place.y - maxY, place.y + maxY);
}

/** How much the pops would cover on this side. Ships count most. */
function coverageOn(candidate: Side): number {
  placeOn(candidate);
  let covered = (coversShip(popArea) ? 100 : 0) + (coversName(popArea) ? 2 : 0);
  for (const { mesh, radius } of [...run.enemies, ...run.obstacles]) {
    placeArea(threat, mesh.position, radius, radius);
    if (overlap(threat, popArea)) covered++;
  }
  return covered;
}

/** Keeps the pops beside the ship. They only change sides if they would cover a ship. */
function follow(): void {
  if (popArea.width === 0) {
    side = null;
    popArea.x = Number.POSITIVE_INFINITY;
    return;
  }
  if (!run.gameRunning) return;
  if (side) placeOn(side);
  if (!side || coversShip(popArea)) {
    const coverages = SIDES.map(coverageOn);
    side = SIDES[coverages.indexOf(Math.min(...coverages))] as Side;
    placeOn(side);
  }
  const x = Math.round((popArea.x - place.x) * halfWindow.width);
  const y = Math.round((place.y - popArea.y) * halfWindow.height);
  container.style.translate = `${x}px ${y}px`;
  // On a phone, a long text may find no free place between the ship and a boss.
  container.style.visibility = coversShip(popArea) ? "hidden" : "";
}

on("frame", follow);

/** Removes the oldest pops if there are too many. In a hidden tab their animations never finish. */
function removeExcess(): void {
  while (pops.length > maxPops) remove(pops[0] as Pop);
}

function remove(pop: Pop): void {
  const index = pops.indexOf(pop);
  if (index < 0) return;
  pops.splice(index, 1);
  pop.animation?.cancel();
  pop.element.remove();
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
    container.append(element);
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
