/** The cockpit's places: a room hands its element to one, and the cockpit decides where on the screen that is. */

import { getViewportSize } from "../../core/browser/runtime-profile";
import { on } from "../../core/moments";
import { define } from "../../core/operations";
import { gameplay } from "../../core/state/settings";
import { type CockpitLayout, fitCockpit } from "./cockpit-fit";

/**
 * What belongs where:
 * - `target`: the one thing to watch in this wave, such as a mission's card. A boss's bar stands there by itself.
 * - `effects`: chips of what acts on the run at present. Give each an icon or a first word that is enough alone.
 * - `radio`: voices of the story. `squad`: the teammates. `side`: what a countdown sells.
 * - `chat`: the way to the other pilots, folded to its buttons.
 * - `offer`: choices in mid-flight. `coach`: what a newcomer is shown, beside the deck.
 * - `actions`: buttons of what the ship can do. `carrier`: what belongs to the carrier's ring.
 */
export type CockpitPlace =
  "target" | "effects" | "radio" | "squad" | "chat" | "side" | "offer" | "coach" | "actions" | "carrier";

declare module "../../core/operations" {
  interface Operations {
    /** Gives an element its place in the cockpit, where it stays. It is seen in flight and in countdowns, and hides itself when it has nothing to show. */
    placeInCockpit(place: CockpitPlace, element: HTMLElement): void;
  }
}

define("placeInCockpit", (place, element) => {
  document.querySelector(`#virizaV40Hud [data-place="${place}"]`)?.append(element);
});

let layout: CockpitLayout = "wide";

/** How the cockpit is laid out at present. */
export function cockpitLayout(): CockpitLayout {
  return layout;
}

/** Where something in the cockpit lies in the window: WebKit measures what is zoomed in pixels of its own. */
export function boxInWindow(element: Element): DOMRect {
  const { left, top, width, height } = element.getBoundingClientRect();
  const cockpit = document.getElementById("virizaV40Hud") as HTMLElement;
  const scale = window.innerWidth / (cockpit.getBoundingClientRect().width || window.innerWidth); // hidden, it has no width
  return new DOMRect(left * scale, top * scale, width * scale, height * scale);
}

/** What a phone's notch and its bar at the foot leave of the window. */
function freeSize(): { width: number; height: number } {
  const { width, height } = getViewportSize();
  const style = getComputedStyle(document.documentElement);
  const inset = (side: string) => Number.parseFloat(style.getPropertyValue(`--safe-${side}`)) || 0;
  return { width: width - inset("left") - inset("right"), height: height - inset("top") - inset("bottom") };
}

function layOut(): void {
  const { width, height } = freeSize();
  const fit = fitCockpit(width, height, gameplay.hudScale);
  layout = fit.layout;
  const cockpit = document.getElementById("virizaV40Hud") as HTMLElement;
  cockpit.dataset.layout = layout;
  cockpit.style.setProperty("--hud-zoom", String(fit.zoom));
}

on("ready", layOut);
on("layoutChanged", layOut);
on("layoutChanged", layOut);
