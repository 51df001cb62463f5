/** The squad's list in the cockpit: each pilot's hull, kills and state. */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { cssColour } from "../../core/browser/css-colour";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import type { RoomPilot } from "../../core/online-messages";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { formatSeconds } from "../../core/tables";
import { inRoom, isCampaignRun } from "../rooms/online-client";
import { modeLabel } from "./modes.data";
import { hullColor } from "./name-tag";
import { serviceNow, squad } from "./squad";
import { coinBonus } from "./squad-rules";
import { colorOf } from "./teammates";

const REDRAW_MS = 250;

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
  const isShown = inRoom() && isCampaignRun() && squad.players.length > 0;
  if (panel.hidden === isShown) panel.hidden = !isShown;
  const now = clock.now();
  if (!isShown || now - drawnAt < REDRAW_MS) return;
  drawnAt = now;
  render([head(), squad.players.map(row), foot()], panel);
});

function head(): TemplateResult {
  const left = Math.ceil((squad.raceEndsAt - serviceNow()) / 1000);
  const isRacing = squad.mode === "race" && left > 0;
  return html`<p class=${classMap({ "squad-head": true, racing: isRacing })}>
    <span>${modeLabel(squad.mode)}</span> <b>${isRacing ? formatSeconds(left) : `${squad.players.length}/4`}</b>
  </p>`;
}

function row(pilot: RoomPilot): TemplateResult {
  const isMe = pilot === squad.me;
  const isDown = isMe ? run.isDown : pilot.downed;
  const health = isMe ? Math.round((100 * run.playerHealth) / ops.getMaxHealth()) : pilot.health;
  const hull = Math.min(100, Math.max(0, health));
  const tag = isDown ? "DOWN" : pilot.runEnded ? "out" : "";
  return html`<p
    class=${classMap({ "squad-pilot": true, me: isMe, down: isDown, out: tag === "out" })}
    style="--c: ${cssColour(colorOf(pilot.hero))}; --hull: ${hull}%; --state: ${hullColor(hull)}"
  >
    <i></i><b>${pilot.name}</b> ${tag ? html`<em>${tag}</em>` : nothing}<span>${pilot.kills}</span><u></u>
  </p>`;
}

function foot(): TemplateResult {
  const parts = [squad.ping > 0 && `${squad.ping} ms`, ops.isInCompany() && `+${coinBonus()}% coins`].filter(Boolean);
  return html`<p class="squad-foot">${parts.join(" · ")}</p>`;
}
