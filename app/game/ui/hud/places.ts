/** The places of the cockpit. Other folders put their elements into them; CSS decides where each place is on screen. */

import { define } from "../../core/operations";

/**
 * - `target`: the most important goal of this wave, such as a mission. The boss's health bar is also here.
 * - `effects`: chips for active effects. Give each an icon, because small screens show only that.
 * - `radio`: messages of the story. `squad`: the teammates. `chat`: the chat, collapsed to its buttons.
 * - `side`: what can be bought during a countdown.
 * - `offer`: choices during the fight. `coach`: the tutorial, next to the carrier's deck.
 * - `actions`: buttons for the ship. `carrier`: what belongs to the carrier's gauge.
 */
type CockpitPlace =
  "target" | "effects" | "radio" | "squad" | "chat" | "side" | "offer" | "coach" | "actions" | "carrier";

declare module "../../core/operations" {
  interface Operations {
    /**
     * Adds an element to the cockpit for good. It is visible during fights and countdowns; set `hidden` while it has
     * nothing to show. The elements of a place are sorted by `order`, which is 0 by default.
     */
    placeInCockpit(place: CockpitPlace, element: HTMLElement, order?: number): void;
  }
}

const orders = new WeakMap<Element, number>();

define("placeInCockpit", (place, element, order = 0) => {
  const parent = document.querySelector(`#virizaV40Hud [data-place="${place}"]`);
  if (!parent) return;
  orders.set(element, order);
  const next = [...parent.children].find((other) => (orders.get(other) ?? 0) > order);
  parent.insertBefore(element, next ?? null);
});
