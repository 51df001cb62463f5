/** The card of the present mission, at the place of what the pilot has to watch in a wave. */
import { html, render } from "lit-html";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import type { Mission } from "./mission";
import { MISSIONS } from "./missions.data";

const KICKERS = { active: "Mission", done: "Mission complete", failed: "Mission failed" };

let card: HTMLElement | undefined;

on("ready", () => {
  card = document.createElement("div");
  card.id = "msnCard";
  card.role = "status";
  card.hidden = true;
  ops.placeInCockpit("target", card);
});

export function drawMissionCard(mission: Mission | null): void {
  if (!card) return;
  if (card.hidden === Boolean(mission)) card.hidden = !mission;
  if (!mission) return;
  if (card.dataset.state !== mission.state) card.dataset.state = mission.state;
  const share = Math.round(100 * Math.min(1, mission.share()));
  render(
    html`<div style="--tone: ${MISSIONS[mission.id].color}">
      <span>${KICKERS[mission.state]}</span><b>${mission.title}</b><span>${mission.progress()}</span>
      <i class="hud-bar"><i style="width: ${share}%"></i></i>
    </div>`,
    card,
  );
}
