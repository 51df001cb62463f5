/** The cockpit card with the current mission and its progress. */
import { html, render } from "lit-html";
import { setHidden } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import type { Mission } from "./mission";
import { MISSIONS } from "./missions.data";

/**
 * The keys are the values of `Mission.state`; a new state needs a text here.
 */
const KICKERS = { active: "Mission", done: "Mission complete", failed: "Mission failed" };

let card: HTMLElement | undefined;

on("ready", () => {
  card = document.createElement("div");
  card.id = "msnCard";
  card.role = "status";
  card.hidden = true;
  ops.placeInCockpit("target", card);
});

/**
 * Does nothing until "ready" has created the card. With null it only hides the card and leaves the
 * old content in it.
 */
export function drawMissionCard(mission: Mission | null): void {
  if (!card) return;
  setHidden(card, !mission);
  if (!mission) return;
  // Written only on a change, to spare the page a needless attribute update.
  if (card.dataset.state !== mission.state) card.dataset.state = mission.state;
  // The cap keeps the bar inside its frame: a fraction of 1.33 still gives 100%.
  const percent = Math.round(100 * Math.min(1, mission.fraction()));
  render(
    html`<div style="--tone: ${MISSIONS[mission.id].color}">
      <span>${KICKERS[mission.state]}</span><b>${mission.title}</b><span>${mission.progress()}</span>
      <i class="hud-bar"><i style="width: ${percent}%"></i></i>
    </div>`,
    card,
  );
}
