/** The perks that the pilot holds, as chips in the cockpit. */
import { html, render } from "lit-html";
import { ops } from "../../core/operations";
import { lineIcon } from "./line-icons";
import { levelOf } from "./perk-levels";
import { PERKS, RARITY } from "./perks.data";

let chips: HTMLElement | undefined;

export function drawPerkChips(): void {
  const held = PERKS.filter(({ id }) => levelOf(id) > 0);
  if (!chips) {
    if (held.length === 0) return;
    chips = document.createElement("div");
    chips.id = "prkChips";
    chips.role = "group";
    chips.ariaLabel = "Active perks";
    // Its place comes with the first perk: what passes sooner stands before what stays.
    ops.placeInCockpit("effects", chips);
  }
  render(
    held.map(
      ({ id, name, icon, rarity, max }) =>
        html`<span class="cockpit-chip" title=${name} style="--chip: ${RARITY[rarity].color}">
          <i>${lineIcon(icon)}${max > 1 ? levelOf(id) : ""}</i>
        </span>`,
    ),
    chips,
  );
}
