/**
 * The chips of what acts on the run at present. Those that find no room lose their words; on a phone all are icons in
 * one row, and a number tells of the rest.
 */

import { on } from "../../core/moments";
import { cockpitLayout } from "./places";

/** How many chips have words, and how many are seen at all. */
const ROOM = { wide: [7, 40], upright: [0, 4], lying: [0, 3] } as const;

let place: HTMLElement | null = null;

function fitChips(): void {
  if (!place) return;
  const [withWords, most] = ROOM[cockpitLayout()];
  const chips = [...place.querySelectorAll(".cockpit-chip:not([hidden])")];
  for (const [index, chip] of chips.entries()) {
    chip.classList.toggle("icon", index >= withWords);
    chip.classList.toggle("no-room", index >= most);
  }
  place.dataset.more = chips.length > most ? `+${chips.length - most}` : "";
}

on("ready", () => {
  place = document.querySelector<HTMLElement>('#virizaV40Hud [data-place="effects"]');
  if (place) new MutationObserver(fitChips).observe(place, { childList: true, subtree: true });
});

on("layoutChanged", fitChips);
