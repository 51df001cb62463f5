/** The cockpit chip that names the active auto-cast boost. */
import { html, render } from "lit-html";
import { setHidden, setHudText } from "../../core/browser/page-elements";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { ensureShipAbilityState } from "./auto-cast-boost";

/**
 * Builds a hidden chip when the page is ready, then shows or hides it on each HUD update by
 * comparing the clock with the boost's end.
 */
let chip: HTMLElement | undefined;

on("ready", () => {
  chip = document.createElement("span");
  chip.className = "cockpit-chip";
  chip.hidden = true;
  render(html`<i>▲</i><span></span>`, chip);
  ops.placeInCockpit("effects", chip);
});

on("hudUpdate", () => {
  const { activeUntil, activeName } = ensureShipAbilityState();
  const isActive = clock.now() < activeUntil;
  if (!chip) return;
  setHidden(chip, !isActive);
  // Written just while a boost runs; afterwards the old name stays in the hidden chip.
  if (isActive) setHudText(chip.querySelector("span"), activeName);
});
