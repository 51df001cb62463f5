/** Cards of the menu's online page: how many pilots are online, the open rooms, and the state of the pilot's own room. */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { askService } from "../../core/browser/ask-service";
import { on } from "../../core/moments";
import type { Expedition, RoomPilot } from "../../core/online-messages";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { chooseRole, currentRole, FLEET_ROLES } from "./fleet-roles";
import { inRoom, wantedRoom } from "./online-client";
import { onlineStatus } from "./online-status";
import { receive } from "./receive";
import { roomState } from "./room-state";
import { fetchOperation, weeklyCard } from "./weekly-card";

/** How often each part is fetched again. */
const ROOMS_MS = 5000;
const COUNT_MS = 10_000;
const OPERATION_MS = 60_000;

/**
 * One row of `/api/rooms`. The optional fields may be missing, so `roomRows` falls back to
 * "standard" and wave 1. Only a room with an `operation` is listed as weekly.
 */
interface OpenRoom {
  code: string;
  players: number;
  maxPlayers: number;
  difficulty?: string;
  wave?: number;
  operation?: { boss?: string };
}

/** Pilots online; null if the request has failed, undefined before the first one. */
let count: number | null | undefined;
/**
 * Has the same three states as `count`: undefined before the first answer, null after a failed
 * request. An empty array is a proper answer and gets its own line in `roomRows`.
 */
let openRooms: OpenRoom[] | null | undefined;

// A room's state changes ten times a second while others fly. So these are drawn on their own, without the rest of the menu.
let head: HTMLElement | undefined;
/** The selects for the kind of room and the pilot's role. */
let choices: HTMLElement | undefined;
/**
 * Holds the pilot's own room, the weekly card and the open rooms. Like `head` and `choices` it
 * exists only from `ready` on; until then `draw` does nothing.
 */
let panel: HTMLElement | undefined;

async function fetchCount(): Promise<void> {
  const before = count;
  try {
    const { onlinePlayers } = await askService<{ onlinePlayers?: number }>("/api/online");
    // A missing or non-numeric count becomes 0, and a negative one is raised to 0. Only a failed
    // request leads to null.
    count = Math.max(0, Number(onlinePlayers) || 0);
  } catch {
    count = null;
  }
  // The count also stands in the menu's page note, so a change redraws the whole menu. Stopping
  // here spares that work when a poll brings the same number.
  if (count === before) return;
  draw();
  ops.renderMenus();
}

async function fetchRooms(): Promise<void> {
  try {
    const { rooms } = await askService<{ rooms?: OpenRoom[] }>("/api/rooms");
    // An answer without a list counts as "no open rooms", not as a failure.
    openRooms = Array.isArray(rooms) ? rooms : [];
  } catch {
    openRooms = null;
  }
  draw();
}

/**
 * The code is reduced to capitals and digits, so "AB-12" is joined as "AB12". Joining itself is
 * left to `virizaCoopV2`.
 */
function joinRoom(code: string): void {
  services.virizaCoopV2?.join({ code: code.replace(/[^A-Z0-9]/g, "") });
  ops.openMenuPage("online"); // scrolls to its top, where the Ready button is
}

/**
 * The choice is only stored here. It reaches the service with the next `join` message, where
 * `isWeekly` turns the difficulty into "weekly".
 */
function pickMode(event: Event): void {
  wantedRoom.isWeekly = (event.target as HTMLSelectElement).value === "weekly";
  fetchOperation();
}

/**
 * Nothing is drawn while the menu is closed, although room states keep arriving. `refreshAll` ends
 * with a call of this function, which catches up when the menu opens.
 */
function draw(): void {
  if (!head || !choices || !panel || !run.menuOpen) return;
  render(headView(), head);
  render(choicesView(), choices);
  render(panelView(), panel);
}

const headView = () => html`<h2>Online Co-op</h2>
  <p id="virizaOnlineCount">${countText()}</p>
  <p id="virizaOnlineStatus" role="status" data-tone=${onlineStatus.tone}>${onlineStatus.message}</p>`;

function countText(): string {
  if (count === undefined) return "Checking who is online...";
  if (count === null) return "Nombre de joueurs indisponible";
  return `${count} pilot${count === 1 ? "" : "s"} en ligne`;
}

/**
 * `live` compares with what the select really shows, so a pilot's own pick is put right even if
 * the rendered value hasn't changed. The role options are rendered after `.value` is set; on the
 * first drawing it is `?selected` that picks the right one.
 */
function choicesView(): TemplateResult {
  const role = currentRole();
  // Inside a room its own difficulty counts: the pilot may have joined someone else's weekly room
  // while their own choice was still "standard".
  const isWeekly = inRoom() ? roomState.expedition.difficulty === "weekly" : wantedRoom.isWeekly;
  return html`<label class="dv-row">
      Mode
      <select
        id="virizaOnlineMode"
        .value=${live(isWeekly ? "weekly" : "standard")}
        ?disabled=${inRoom()}
        @change=${pickMode}
      >
        <option value="standard">Open Expedition</option>
        <option value="weekly">Weekly Deep Orbit</option>
      </select>
    </label>
    <label class="dv-row">
      Role
      <select id="virizaOnlineRole" .value=${live(role)} @change=${chooseRole}>
        ${FLEET_ROLES.map(
          ([id, { name, duty }]) => html`<option value=${id} ?selected=${id === role}>${name}: ${duty}</option>`,
        )}
      </select>
    </label>`;
}

function panelView(): TemplateResult {
  return html`${inRoom() ? ownRoom() : nothing} ${weeklyCard()}
    <section class="dv-card">
      <div class="online-rooms-head">
        <h3>Open Rooms</h3>
        <button id="virizaOnlineRefreshRooms" type="button" class="dv-link" @click=${fetchRooms}>Refresh</button>
      </div>
      <ul id="virizaOnlineRoomList" class="online-rows">
        ${roomRows()}
      </ul>
    </section>`;
}

function roomRows() {
  if (openRooms === undefined) return html`<li>Loading rooms...</li>`;
  if (openRooms === null) return html`<li>Room browser unavailable. You can still create a room.</li>`;
  if (openRooms.length === 0) return html`<li>No open rooms yet. Create the first one.</li>`;
  // Outside a room this is an empty text, which matches no room's code, so no Join button is
  // disabled.
  const own = services.virizaOnlineCoopV48?.getRoom();
  return openRooms.map(({ code, players, maxPlayers, difficulty, wave, operation }) => {
    const kind = operation ? `Weekly: ${operation.boss}` : difficulty || "standard";
    return html`<li>
      <b>Room ${code}</b>
      <span>${players}/${maxPlayers} pilots | ${kind} | Wave ${wave || 1}</span>
      <button type="button" class="dv-btn" ?disabled=${code === own} @click=${() => joinRoom(code)}>Join</button>
    </li>`;
  });
}

/**
 * Right after `joined` the code is known but `roomState` is still `NO_ROOM`. Until the first state
 * arrives, the card shows no pilots and "Expedition standard | Route: safe | Wave 1 | briefing".
 */
function ownRoom(): TemplateResult {
  const { players, expedition } = roomState;
  return html`<section class="dv-card">
    <h3>Room ${services.virizaOnlineCoopV48?.getRoom()}</h3>
    <p id="virizaOnlineExpeditionState">${briefing(expedition)}</p>
    <ul id="virizaOnlineRoster" class="online-rows">
      ${players.length > 0 ? players.map(pilotRow) : html`<li>No pilots connected.</li>`}
    </ul>
  </section>`;
}

const pilotRow = ({ name, ready, wave }: RoomPilot) => html`<li>
  <b>${name}</b>
  <span>${ready ? "Ready" : "Connected"} | Wave ${wave}</span>
</li>`;

/**
 * An empty `event` is left out. For a weekly operation the boss and the objective follow, with
 * progress as a whole number: 41.6 is shown as "(42%)".
 */
function briefing({ difficulty, route, wave, phase, event, operation }: Expedition): string {
  const parts = [`Expedition ${difficulty}`, `Route: ${route}`, `Wave ${wave}`, phase];
  if (event) parts.push(`Event: ${event}`);
  if (operation) {
    const { boss, objectiveLabel, progress } = operation;
    parts.push(`WEEKLY: ${boss}`, `${objectiveLabel} (${Math.round(progress)}%)`);
  }
  return parts.join(" | ");
}

on("onlineChanged", draw);

// Hands out the same three elements each time, so `draw` can go on updating them in place. Other
// pages get only the cards of the next function.
wrap("menuCards", "online-panel", (next) => (page) => {
  return page === "online" && head && choices && panel ? [head, choices, panel, ...next(page)] : next(page);
});

wrap("menuPageNote", "online-panel", (next) => (page) => {
  // `isFinite` is false for null and undefined, so there is no note until a count is known. A
  // count of 0 is shown as "(0)".
  return page === "online" && Number.isFinite(count) ? `(${count})` : next(page);
});

/** The menu's navigation shows the count, so it is needed on every page of the menu. */
const isMenuVisible = () =>
  run.menuOpen && !document.hidden && (services.virizaOnlineProfile?.authenticated() ?? false);
/**
 * `checkVisibility` is false for an element that isn't rendered, so rooms and the operation are
 * not fetched while another page of the menu is open.
 */
const isPanelVisible = () => isMenuVisible() && (panel?.checkVisibility() ?? false);

const refreshCount = () => isMenuVisible() && fetchCount();
const refreshRooms = () => isPanelVisible() && fetchRooms();
const refreshOperation = () => isPanelVisible() && fetchOperation();

function refreshAll(): void {
  refreshCount();
  refreshRooms();
  refreshOperation();
  // Shows what is already known without waiting for the requests above, which draw again when they
  // are answered.
  draw();
}

on("ready", () => {
  head = document.createElement("header");
  head.className = "dv-page-head";
  choices = document.createElement("section");
  choices.className = "dv-card online-choices";
  panel = document.createElement("section");
  panel.id = "virizaOnlinePanel";
  // The timers run as long as the page does. Each tick checks the visibility anew, so a hidden
  // menu causes no requests.
  setInterval(refreshCount, COUNT_MS);
  setInterval(refreshRooms, ROOMS_MS);
  setInterval(refreshOperation, OPERATION_MS);
});
// Without these two, the count and the rooms would be up to ten and five seconds old after
// connecting or joining.
receive("chat-connected", refreshCount);
receive("joined", refreshRooms);
on("menuOpened", refreshAll);
on("menuPageOpened", refreshAll);
