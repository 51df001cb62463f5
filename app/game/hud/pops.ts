/** Words that rise beside the ship: what the pilot's last move was worth. */
import { clock } from "../core/clock";
import { define } from "../core/operations";
import { shipInWindow } from "../effects/clear-view";

declare module "../core/operations" {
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
/** More would climb over the stage. */
const MOST = 4;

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

let pops: Pop[] = [];

/** From the ship to the middle of the column, and from there to its ends, in pixels. */
const ASIDE = 74;
const REACH = { x: 110, y: 52 };

/** Moves the column to the ship, on the side where the place has more room, and never out of the place. */
function bringToShip(place: HTMLElement): void {
  const { left, top, width, height } = place.getBoundingClientRect();
  const zoom = width / place.offsetWidth || 1;
  const x = (shipInWindow.x * window.innerWidth - left - width / 2) / zoom;
  const y = (shipInWindow.y * window.innerHeight - top - height / 2) / zoom;
  const within = (way: number, room: number) => Math.max(-room, Math.min(room, way));
  const roomX = Math.max(0, width / zoom / 2 - REACH.x);
  const roomY = Math.max(0, height / zoom / 2 - REACH.y);
  place.style.setProperty("--ship-x", `${Math.round(within(x, roomX))}px`);
  place.style.setProperty("--ship-y", `${Math.round(within(y + (y < 0 ? ASIDE : -ASIDE), roomY))}px`);
}

define("showPop", (kind, say, amount = 0, color = "") => {
  const now = clock.now();
  let pop = pops.find((known) => known.kind === kind && now - known.at < SUM_WITHIN);
  if (!pop) {
    const element = document.createElement("b");
    element.className = "pop";
    element.dataset.kind = kind;
    element.style.color = color;
    pop = { kind, sum: 0, at: now, element };
    pops.push(pop);
    const place = document.querySelector<HTMLElement>('#virizaV40Hud [data-place="pops"]');
    place?.prepend(element);
    if (place) bringToShip(place);
    if (pops.length > MOST) pops[0]?.motion?.finish();
  }
  pop.sum += amount;
  pop.element.textContent = say(pop.sum);
  // A chain of blasts is one flash.
  if (pop.motion && now - pop.at < FLASH_MS) return;
  pop.at = now;
  pop.motion?.cancel();
  pop.motion = pop.element.animate(MOTION, { duration: SHOWN_MS, easing: "ease-out" });
  pop.motion.onfinish = () => {
    pop.element.remove();
    pops = pops.filter((other) => other !== pop);
  };
});
