/** Tells the pilot what the friends in the squad do, wherever the lobby doesn't already show it. */
import { html } from "lit-html";
import { setHudText } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import type { RoomPilot } from "../../core/online-messages";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { isCampaignRun } from "../rooms/online-client";
import { isLobbyVisible, waitingText } from "./lobby";
import { myId, squad } from "./squad";

/** In a menu there is no fight that a notice could cover. */
const MENU_NOTICE_MS = 5000;
/** The runs of pilots who launch together don't start at exactly the same time. */
const LAUNCH_MS = 5000;

/** The squad as the pilot last heard of it. */
let known = squad.players;
/** Says who is waiting for this pilot. */
let waiting = "";
/** The last other news since this pilot's run. */
let latest = "";
/** When this pilot was last ready to launch. */
let readyAt = Number.NEGATIVE_INFINITY;

/** The defeat screen covers the notices, so the news is a line of that screen. */
let defeatLine: HTMLElement | undefined;

/** Call it in each frame. A hidden tab has none, so its pilot is told after coming back. */
export function tellNews(now: number): void {
  if (squad.players !== known) {
    const before = known;
    known = squad.players;
    if (before.some(({ id, lobbyReady }) => lobbyReady && id === myId())) readyAt = now;
    if (known.length === 0) latest = "";
    else if (before.length > 0 && !run.isDown) tellChanges(before, now - readyAt < LAUNCH_MS);
  }
  const text = run.menuOpen && !squad.me?.lobbyReady ? waitingText() : "";
  if (text !== waiting) {
    waiting = text;
    if (text) notify(text);
  }
  setHudText(defeatLine, waiting || latest);
}

function tellChanges(before: readonly RoomPilot[], isLaunching: boolean): void {
  for (const { id, name, ready } of squad.mates) {
    const last = before.find((pilot) => pilot.id === id);
    if (!last) tell(`${name} has joined the squad.`);
    else if (last.ready && !ready && isCampaignRun()) tell(`${name} has left the run.`);
    else if (!last.ready && ready && run.menuOpen && !isCampaignRun() && !isLaunching)
      tell(`${name} has launched without you.`);
  }
  for (const { id, name, ready } of before) {
    if (id === myId() || known.some((pilot) => pilot.id === id)) continue;
    tell(`${name} has ${ready && squad.awaitsShip ? "lost the connection" : "left the squad"}.`);
  }
}

function tell(text: string): void {
  if (!run.gameRunning) latest = text;
  notify(text);
}

function notify(text: string): void {
  if (isLobbyVisible() || defeatLine?.checkVisibility()) return;
  ops.showMegaToast(text, "", run.menuOpen ? { ms: MENU_NOTICE_MS } : {});
}

on("runStarting", () => {
  latest = "";
});

on("ready", () => {
  defeatLine = document.createElement("p");
  defeatLine.className = "dv-death-squad";
  defeatLine.setAttribute("role", "status");
});

wrap("defeatParts", "coop", (next) => (place) => {
  return place === "rows" && defeatLine ? [html`${defeatLine}`, ...next(place)] : next(place);
});
