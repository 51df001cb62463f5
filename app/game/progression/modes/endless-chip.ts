/** How many waves the endless run has held so far, as a chip in the cockpit. */
import { html, render } from "lit-html";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { endlessWaves } from "./endless-run";

let chip: HTMLElement | undefined;
let shown: number | null = null;

on("ready", () => {
  chip = document.createElement("span");
  Object.assign(chip, { id: "endHud", className: "cockpit-chip", hidden: true });
  ops.placeInCockpit("effects", chip);
});

on("hudUpdate", () => {
  const waves = endlessWaves();
  if (!chip || waves === shown) return;
  shown = waves;
  chip.hidden = waves === null;
  // Where there is no room for words, the number stays.
  render(
    html`<i aria-hidden="true"><small>∞</small>${waves}</i><span>ENDLESS · <b>${waves}</b> ${waves === 1 ? "wave" : "waves"}</span>`,
    chip,
  );
});
