/** The squad's list in the cockpit: each pilot's hull, kills and state. */
import { html, render, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { cssColour } from "../../core/browser/css-colour";
import { setHidden } from "../../core/browser/page-elements";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import type { RoomPilot } from "../../core/online-messages";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { formatSeconds } from "../../core/tables";
import { inRoom, isCampaignRun, roomToRejoin } from "../rooms/online-client";
import { modeLabel } from "./modes.data";
import { hullColor } from "./name-tag";
import { idleReason, serviceNow, squad } from "./squad";
import { coinBonus } from "./squad-rules";
import { colorOf } from "./teammates";

/**
 * The panel is redrawn at most once in this time, however often `hudUpdate` comes.
 */
const REDRAW_MS = 250;

/**
 * Missing until `ready` has run; updates before that are ignored.
 */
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
  // A room to rejoin is enough, so that the notice about reconnecting can show even while the list
  // of players is empty.
  const isShown = isCampaignRun() && (squad.players.length > 0 || roomToRejoin() !== "");
  setHidden(panel, !isShown);
  const now = clock.now();
  // Checked after `setHidden`, so that the panel appears and disappears at once and only the
  // drawing waits.
  if (!isShown || now - drawnAt < REDRAW_MS) return;
  drawnAt = now;
  render(inRoom() ? [head(), squad.players.map(row), foot()] : offline(), panel);
  // Looks for the class that `head` has just rendered, so it has to come after `render`.
  panel.classList.toggle("race", panel.querySelector(".racing") !== null);
});

/** Without the connection this page makes its own meteors. */
const offline = () => html`<p class="squad-lost">Reconnecting... <small>You fly alone until then.</small></p>`;

function head(): TemplateResult {
  // Rounded up: with 400 ms left it still shows one second. At 0 or below, the number of pilots
  // takes the place of the countdown.
  const left = Math.ceil((squad.raceEndsAt - serviceNow()) / 1000);
  const isRacing = squad.mode === "race" && left > 0;
  return html`<p class=${classMap({ "squad-head": true, racing: isRacing })}>
    <span>${modeLabel(squad.mode)}</span> <b>${isRacing ? formatSeconds(left) : `${squad.players.length}/4`}</b>
  </p>`;
}

function row(pilot: RoomPilot): TemplateResult {
  const isMe = pilot === squad.me;
  const isDown = isMe ? run.isDown : pilot.downed;
  // This pilot's own hull and downed state come from the run on this page, the others' from the
  // room. A hull of 45 out of 150 gives 30.
  const health = isMe ? Math.round((100 * run.playerHealth) / ops.getMaxHealth()) : pilot.health;
  // Kept within 0 to 100, because it is also used as a percentage in the style.
  const hull = Math.min(100, Math.max(0, health));
  const away = pilot.runEnded ? "out" : isMe ? "" : idleReason(pilot);
  // Only one tag fits: being down comes before being out or idle, and that before another sector.
  const tag = isDown ? "DOWN" : away || otherSector(pilot);
  return html`<p
    class=${classMap({ "squad-pilot": true, me: isMe, down: isDown, out: away !== "" && !isDown })}
    style="--c: ${cssColour(colorOf(pilot.hero))}; --hull: ${hull}%; --state: ${hullColor(hull)}"
  >
    <i></i><b>${pilot.name}</b> <em>${tag}</em><span>${pilot.kills}</span><u></u>
  </p>`;
}

/** Each pilot flies their own sector. */
function otherSector(pilot: RoomPilot): string {
  const { ready, sector } = pilot;
  // `sector` counts from 1 and `levelIndex` from 0. At `levelIndex` 2, a teammate in sector 3 gets
  // no tag, but one in sector 4 does.
  const isOther = pilot !== squad.me && ready && sector > 0 && sector !== run.levelIndex + 1;
  return isOther ? `sector ${sector}` : "";
}

function foot(): TemplateResult {
  // A part that doesn't apply is `false` and is filtered out, so no separator is left over. A ping
  // of 0 isn't shown.
  const parts = [squad.ping > 0 && `${squad.ping} ms`, ops.isFlyingWithSquad() && `+${coinBonus()}% coins`].filter(
    Boolean,
  );
  return html`<p class="squad-foot">${parts.join(" · ")}</p>`;
}
