/** The squad beside the battle: who flies, how their hulls are, and what each has shot down. */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { cssColour } from "../../core/browser/css-colour";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { formatSeconds } from "../../core/tables";
import { fliesWithSquad, inRoom } from "../rooms/online-client";
import { modeLabel } from "./modes.data";
import { hullColor } from "./name-plate";
import { type SquadPilot, serviceNow, squad } from "./squad";
import { coinBonus } from "./squad-rules";
import { colorOf } from "./teammates";

const REDRAWN_MS = 250;

let panel: HTMLElement | undefined;
let drawnAt = 0;

on("ready", () => {
  panel = document.createElement("div");
  panel.id = "coopSquad";
  panel.hidden = true;
  ops.placeInCockpit("squad", panel);
});

on("hudUpdate", () => {
  if (!panel) return;
  const isShown = inRoom() && fliesWithSquad() && squad.players.length > 0;
  if (panel.hidden === isShown) panel.hidden = !isShown;
  const now = clock.now();
  if (!isShown || now - drawnAt < REDRAWN_MS) return;
  drawnAt = now;
  render([head(), squad.players.map(line), foot()], panel);
});

function head(): TemplateResult {
  const left = Math.ceil((squad.raceEndsAt - serviceNow()) / 1000);
  const isRacing = squad.mode === "race" && left > 0;
  return html`<p class=${classMap({ "squad-head": true, racing: isRacing })}>
    <span>${modeLabel(squad.mode)}</span> <b>${isRacing ? formatSeconds(left) : `${squad.players.length}/4`}</b>
  </p>`;
}

function line(pilot: SquadPilot): TemplateResult {
  const isMe = pilot === squad.me;
  const isDown = isMe ? run.isDown : pilot.downed;
  const hull = Math.min(
    100,
    Math.max(0, isMe ? Math.round((100 * run.playerHealth) / ops.getMaxHealth()) : (pilot.health ?? 100)),
  );
  const tag = isDown ? "DOWN" : pilot.runEnded ? "out" : "";
  return html`<p
    class=${classMap({ "squad-pilot": true, me: isMe, down: Boolean(isDown), out: tag === "out" })}
    style="--c: ${cssColour(colorOf(pilot.hero))}; --hull: ${hull}%; --state: ${hullColor(hull)}"
  >
    <i></i><b>${pilot.name || "Pilot"}</b> ${tag ? html`<em>${tag}</em>` : nothing}<span>${pilot.kills ?? 0}</span><u></u>
  </p>`;
}

function foot(): TemplateResult {
  const parts = [squad.ping > 0 && `${squad.ping} ms`, ops.isInCompany() && `+${coinBonus()}% coins`].filter(Boolean);
  return html`<p class="squad-foot">${parts.join(" · ")}</p>`;
}
