/** Shows a chip with the remaining time for each active power-up. */
import { html, render } from "lit-html";
import { cssColour } from "../../../core/browser/css-colour";
import { on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import { timeLeft } from "./active";
import { POWER_UPS, powerUpColor } from "./power-ups.data";

let host: HTMLElement | undefined;
/** What the chips show now. They are only rendered again when this changes. */
let shown = "";

// The host element exists only from this moment on. HUD updates that come earlier return without
// rendering.
on("ready", () => {
  host = document.createElement("div");
  host.id = "dvPowerups";
  host.ariaLive = "polite";
  ops.placeInCockpit("effects", host, 3);
});

on("hudUpdate", () => {
  // Seconds are rounded up, so a chip shows 1s until its time is really over, and only then is it
  // filtered out.
  const active = POWER_UPS.map((row) => ({
    ...row,
    color: powerUpColor(row),
    seconds: Math.ceil(timeLeft(row.id) / 1000),
  })).filter(({ seconds }) => seconds > 0);
  const signature = active.map(({ id, seconds }) => `${id} ${seconds}`).join();
  // The signature is stored only once the host exists, so nothing counts as shown before it was
  // rendered.
  if (!host || signature === shown) return;
  shown = signature;
  // The bar's width is the remaining share of the full duration: 6 seconds of 12000 ms give 50%. A
  // row's own `left` text replaces the seconds.
  render(
    active.map(
      ({ name, color, icon, left, seconds, duration }) =>
        html`<span
          class="cockpit-chip"
          style="--chip: ${cssColour(color)}; --left: ${Math.round((1e5 * seconds) / duration)}%"
          ><i>${icon}</i><span>${name}</span><b>${left ?? `${seconds}s`}</b></span
        >`,
    ),
    host,
  );
});
