/** The deck's online page: how many pilots are there, which rooms are open, and what goes on in the pilot's own. */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { askService } from "../../core/browser/ask-service";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { chooseRole, currentRole, FLEET_ROLES } from "./fleet-roles";
import { hear, inRoom, type RoomPilot, wantedRoom } from "./online-client";
import { onlineStatus } from "./online-status";
import { type Expedition, roomState } from "./room-state";
import { fetchOperation, weeklyCard } from "./weekly-card";

const ROOMS_MS = 5000;
const COUNT_MS = 10_000;
const OPERATION_MS = 60_000;

interface OpenRoom {
  code: string;
  players: number;
  maxPlayers: number;
  difficulty?: string;
  wave?: number;
  operation?: { boss?: string };
}

/** Pilots online; null when the service does not say, undefined until it is asked. */
let count: number | null | undefined;
let openRooms: OpenRoom[] | null | undefined;

/** The room changes ten times a second while others fly: these are drawn without the rest of the deck. */
let head: HTMLElement | undefined;
/** What a room and the pilot's part in it are to be: it stands before the ways into one. */
let choices: HTMLElement | undefined;
let panel: HTMLElement | undefined;

async function fetchCount(): Promise<void> {
  const before = count;
  try {
    const { onlinePlayers } = await askService<{ onlinePlayers?: number }>("/api/online");
    count = Math.max(0, Number(onlinePlayers) || 0);
  } catch {
    count = null;
  }
  if (count === before) return;
  draw();
  ops.renderMenus();
}

async function fetchRooms(): Promise<void> {
  try {
    const { rooms } = await askService<{ rooms?: OpenRoom[] }>("/api/rooms");
    openRooms = Array.isArray(rooms) ? rooms : [];
  } catch {
    openRooms = null;
  }
  draw();
}

function joinRoom(code: string): void {
  services.virizaCoopV2?.join({ code: code.replace(/[^A-Z0-9]/g, "") });
  ops.openMenuPage("online"); // from its top, where the squad gets ready
}

function pickMode(event: Event): void {
  wantedRoom.isWeekly = (event.target as HTMLSelectElement).value === "weekly";
  fetchOperation();
}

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

function choicesView(): TemplateResult {
  const role = currentRole();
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
  <b>${name || "Pilot"}</b>
  <span>${ready ? "Ready" : "Connected"} | Wave ${wave || 1}</span>
</li>`;

function briefing({ difficulty, route, wave, phase, event, operation }: Expedition): string {
  const parts = [`Expedition ${difficulty || "standard"}`, `Route: ${route || "safe"}`, `Wave ${wave || 1}`];
  parts.push(phase || "briefing");
  if (event) parts.push(`Event: ${event}`);
  if (operation) {
    const { boss, objectiveLabel, progress = 0 } = operation;
    parts.push(
      `WEEKLY: ${boss || "Sector boss"}`,
      `${objectiveLabel || "Shared objective"} (${Math.round(progress)}%)`,
    );
  }
  return parts.join(" | ");
}

on("onlineChanged", draw);

wrap("menuCards", "online-panel", (next) => (page) => {
  return page === "online" && head && choices && panel ? [head, choices, panel, ...next(page)] : next(page);
});

wrap("menuPageNote", "online-panel", (next) => (page) => {
  return page === "online" && Number.isFinite(count) ? `(${count})` : next(page);
});

/** Asks only for what somebody can see, and only for a pilot who is signed in. */
const whileSeen = (act: () => void, isSeen: () => boolean) => () => {
  if (run.menuOpen && !document.hidden && services.virizaOnlineProfile?.authenticated() && isSeen()) act();
};
const isOnDeck = () => true;
const isPageOpen = () => panel?.checkVisibility() ?? false;
const followCount = whileSeen(fetchCount, isOnDeck);
const followRooms = whileSeen(fetchRooms, isPageOpen);
const followOperation = whileSeen(fetchOperation, isPageOpen);

function lookAround(): void {
  followCount();
  followRooms();
  followOperation();
  draw();
}

on("ready", () => {
  head = document.createElement("header");
  head.className = "dv-page-head";
  choices = document.createElement("section");
  choices.className = "dv-card online-choices";
  panel = document.createElement("section");
  panel.id = "virizaOnlinePanel";
  setInterval(followCount, COUNT_MS);
  setInterval(followRooms, ROOMS_MS);
  setInterval(followOperation, OPERATION_MS);
});
hear("chat-connected", followCount);
hear("joined", followRooms);
on("menuOpened", lookAround);
on("menuPageOpened", lookAround);
