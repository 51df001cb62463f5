/**
 * Fits the chips of active effects into their place. Chips that don't fit lose their text. On phones all chips are icons
 * in one row, followed by the number of hidden ones.
 */

import { on } from "../../core/moments";
import { cockpitLayout } from "./cockpit-layout";

/** How many chips have text, and how many are visible at all. */
const LIMITS = { wide: [7, 40], upright: [0, 4], lying: [0, 3] } as const;

let place: HTMLElement | null = null;

function fitChips(): void {
  if (!place) return;
  const [maxWithText, maxVisible] = LIMITS[cockpitLayout()];
  const chips = [...place.querySelectorAll(".cockpit-chip:not([hidden])")];
  for (const [index, chip] of chips.entries()) {
    chip.classList.toggle("icon", index >= maxWithText);
    chip.classList.toggle("no-room", index >= maxVisible);
  }
  place.dataset.more = chips.length > maxVisible ? `+${chips.length - maxVisible}` : "";
}

on("ready", () => {
  place = document.querySelector<HTMLElement>('#virizaV40Hud [data-place="effects"]');
  if (place)
    new MutationObserver(fitChips).observe(place, { childList: true, subtree: true, attributeFilter: ["hidden"] });
});

on("layoutChanged", fitChips);
