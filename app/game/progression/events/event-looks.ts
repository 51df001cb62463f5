/** What is seen of an event besides its meteors: a tint over the sky, lightning, and a chip that empties with its time. */
import { html, render } from "lit-html";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { flashScale } from "../../core/state/settings";
import { playNoiseBurst } from "../../engine/audio/plain-sounds";
import { flashScreen } from "../../engine/effects/screen-flash";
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
  ops.placeInCockpit("effects", chip);
});

/** Shows an event, or the end of one. */
export function showEvent(event: EventRow | null): void {
  if (!tint || !chip) return;
  // What tints the sky fades out in its own colour.
  const isTint = event?.id === "ion" || event?.id === "golden";
  if (isTint) tint.className = event.id;
  tint.classList.toggle("on", isTint);
  chip.hidden = !event;
  if (!event) return;
  chip.style.setProperty("--chip", event.color);
  render(html`<i>${lineIcon(event.icon)}</i><span>${event.name}</span>`, chip);
  emptyChip();
}

function emptyChip(): void {
  const left = Math.max(0, eventState.until - runNow()) / eventState.total;
  chip?.style.setProperty("--left", `${Math.round(100 * left)}%`);
}

on("hudUpdate", () => {
  if (eventState.id) emptyChip();
});

let nextBoltAt = 0;

on("runFrame", (now, frameScale) => {
  if (frameScale === 0 || now < nextBoltAt || !isEventOn("ion") || flashScale() === 0) return;
  nextBoltAt = now + 1800 + 2600 * Math.random();
  flashScreen("evFlash", "#bfe6ff", 0.5, 90, 0);
  playNoiseBurst(0.18, 0.04, 2400, "highpass");
});
