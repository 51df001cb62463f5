/** The looks of an event: a tint over the sky, lightning, and a cockpit chip with the time left. */
import { html, render } from "lit-html";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { flashScale } from "../../core/state/settings";
import { playNoiseBurst } from "../../engine/audio/plain-sounds";
import { holdScreenFlash } from "../../engine/effects/screen-flash";
import { lineIcon } from "../perks/line-icons";
import { eventState, isEventOn } from "./event-state";
import type { EventRow } from "./events.data";

let tint: HTMLElement | undefined;
let chip: HTMLElement | undefined;

on("ready", () => {
  tint = document.createElement("div");
  tint.id = "evOverlay";
  tint.ariaHidden = "true";
  document.body.append(tint);
  chip = document.createElement("span");
  chip.id = "evBar";
  chip.className = "cockpit-chip";
  chip.role = "status";
  chip.hidden = true;
  ops.placeInCockpit("effects", chip, 2);
});

/** Shows an event; null hides the last one. */
export function showEvent(event: EventRow | null): void {
  if (!tint || !chip) return;
  const tintsSky = event?.tintsSky === true;
  // The class stays after the event, so that the tint fades out in its own colour.
  if (tintsSky) tint.className = event.id;
  tint.classList.toggle("on", tintsSky);
  chip.hidden = !event;
  if (!event) return;
  chip.style.setProperty("--chip", event.color);
  render(html`<i>${lineIcon(event.icon)}</i><span>${event.name}</span>`, chip);
  showTimeLeft();
}

function showTimeLeft(): void {
  const fractionLeft = Math.max(0, eventState.until - runNow()) / eventState.total;
  chip?.style.setProperty("--left", `${Math.round(100 * fractionLeft)}%`);
}

on("hudUpdate", () => {
  if (eventState.id) showTimeLeft();
});

let nextBoltAt = 0;

on("runFrame", (now, frameScale) => {
  if (frameScale === 0 || now < nextBoltAt || !isEventOn("ion") || flashScale() === 0) return;
  nextBoltAt = now + 1800 + 2600 * Math.random();
  holdScreenFlash("evFlash", "#bfe6ff", 0.5, 90, 0);
  playNoiseBurst(0.18, 0.04, 2400, "highpass");
});
