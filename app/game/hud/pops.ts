/** Words that rise beside the ship: what the pilot's last move was worth. */
import { clock } from "../core/clock";
import { define } from "../core/operations";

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
  { opacity: 0, transform: "translateY(8px) scale(0.7)" },
  { opacity: 1, transform: "scale(1.08)", offset: 0.12 },
  { opacity: 1, transform: "translateY(-4px)", offset: 0.6 },
  { opacity: 0, transform: "translateY(-20px)" },
];

let pops: Pop[] = [];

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
    document.querySelector('#virizaV40Hud [data-place="pops"]')?.prepend(element);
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
