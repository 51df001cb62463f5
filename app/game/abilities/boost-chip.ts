/** The chip that tells which auto-cast strengthens the ship at present. */
import { html, render } from "lit-html";
import { clock } from "../core/clock";
import { after, ops } from "../core/operations";
import { setHudText } from "../core/page-elements";

/**
 * Stays undefined until an init that reports ready, so a HUD update before then has nothing to
 * change.
 */
let chip: HTMLElement | undefined;

after("init", "boost-chip", (isReady) => {
  if (!isReady) return;
  chip = document.createElement("span");
  chip.className = "cockpit-chip";
  chip.hidden = true;
  render(html`<i>▲</i><span></span>`, chip);
  ops.placeInCockpit("effects", chip);
});

after("updateHud", "boost-chip", () => {
  const { activeUntil, activeName } = ops.ensureShipAbilityState();
  const isRunning = clock.now() < activeUntil;
  if (!chip) return;
  // Equal flags mean the chip is wrong: hidden during a boost, or still shown after one. In the
  // other cases the attribute is left alone.
  if (chip.hidden === isRunning) chip.hidden = !isRunning;
  if (isRunning) setHudText(chip.querySelector("span"), activeName);
});
