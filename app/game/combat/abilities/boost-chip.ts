/** The chip that tells which auto-cast strengthens the ship at present. */
import { html, render } from "lit-html";
import { setHudText } from "../../core/browser/page-elements";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { ensureShipAbilityState } from "./auto-cast-boost";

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
  const isRunning = clock.now() < activeUntil;
  if (!chip) return;
  if (chip.hidden === isRunning) chip.hidden = !isRunning;
  if (isRunning) setHudText(chip.querySelector("span"), activeName);
});
