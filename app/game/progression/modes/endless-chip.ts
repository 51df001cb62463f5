/** The cockpit chip with the number of waves cleared in an endless run. */
import { html, render } from "lit-html";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { endlessWaves } from "./endless-run";

let chip: HTMLElement | undefined;
let shown: number | null = null;

on("ready", () => {
  chip = document.createElement("span");
  Object.assign(chip, { id: "endHud", className: "cockpit-chip", hidden: true });
  ops.placeInCockpit("effects", chip, 1);
});

on("hudUpdate", () => {
  const waves = endlessWaves();
  if (!chip || waves === shown) return;
  shown = waves;
  chip.hidden = waves === null;
  // On small screens only the part in <i> is shown.
  render(
    html`<i aria-hidden="true"><small>∞</small>${waves}</i><span>ENDLESS · <b>${waves}</b> ${waves === 1 ? "wave" : "waves"}</span>`,
    chip,
  );
});
