/** The cockpit chips that show the pilot's perks and their levels. */
import { html, render } from "lit-html";
import { ops } from "../../core/operations";
import { lineIcon } from "./line-icons";
import { perkLevel } from "./perk-levels";
import { PERKS, RARITY } from "./perks.data";

let chips: HTMLElement | undefined;

export function drawPerkChips(): void {
  const owned = PERKS.filter(({ id }) => perkLevel(id) > 0);
  if (!chips) {
    if (owned.length === 0) return;
    chips = document.createElement("div");
    chips.id = "prkChips";
    chips.role = "group";
    chips.ariaLabel = "Active perks";
    // Last, because perks stay for the whole run.
    ops.placeInCockpit("effects", chips, 4);
  }
  render(
    owned.map(
      ({ id, name, icon, rarity, max }) =>
        html`<span class="cockpit-chip" title=${name} style="--chip: ${RARITY[rarity].color}">
          <i>${lineIcon(icon)}${max > 1 ? perkLevel(id) : ""}</i>
        </span>`,
    ),
    chips,
  );
}
