/** The squad's lobby on the menu's online page: mode, joining, invite link, and who is ready. */
import { html, nothing, render, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { cssColour } from "../../core/browser/css-colour";
import { on } from "../../core/moments";
import { LOBBY_WAIT_MS, type RoomPilot, SQUAD_MODES, type SquadMode } from "../../core/online-messages";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { isTraining } from "../../core/state/training";
import { HEROES } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { copyText } from "../../ui/menus/copy-text";
import { ownShipPicture } from "../../ui/menus/ship-picture";
import { inRoom, isCampaignRun, isJoining, send } from "../rooms/online-client";
import { roomState } from "../rooms/room-state";
import { isReconnecting } from "../rooms/socket";
import { inviteLink } from "./invite";
import { join, joinOptions, leave, lobbyStatus, setLobbyStatus } from "./joining";
import { stopCountdown } from "./launch-countdown";
import { MODES, modeLabel } from "./modes.data";
import { serviceNow, squad } from "./squad";
import { loadTeamBoard, teamBoard } from "./team-board";
import { colorOf } from "./teammates";

/**
 * Sets how many places the lobby draws and the total in its status line; it turns nobody away.
 */
const SEATS = 4;
const BOARD_MS = 30_000;
/**
 * Shown for a teammate whose ship isn't in `HEROES` or has no preview there.
 */
const DEFAULT_PICTURE = "assets/ships-hd/preview-falcon.png";

/**
 * Undefined until the "ready" moment has built it, so whatever uses it must allow for that.
 */
let card: HTMLElement | undefined;

// Puts the lobby ahead of the online page's other cards. Other pages get their cards unchanged,
// and so does the online page before the card exists.
wrap("menuCards", "coop", (next) => (page) => (page === "online" && card ? [card, ...next(page)] : next(page)));

/** The defeat screen hides the menu behind it. */
export const isLobbyVisible = () => card?.checkVisibility({ visibilityProperty: true }) ?? false;

/**
 * In a room the squad's mode counts; outside, it is the one picked for the next room.
 */
const currentMode = () => (inRoom() ? squad.mode : joinOptions.mode);

/**
 * Falls back to the joining status while the squad's list doesn't have this pilot yet, even in a
 * room. A running countdown goes before the counts. With three pilots of whom two are ready, the
 * line ends in "3/4 pilots · 2 ready".
 */
function statusText(): string {
  if (!inRoom() || !squad.me) return lobbyStatus();
  if (squad.countdownAt > serviceNow()) return "Launching...";
  const ready = squad.players.filter(({ lobbyReady }) => lobbyReady).length;
  const operation = roomState.expedition.difficulty === "weekly" ? "Weekly Deep Orbit · " : "";
  return `${operation}${modeLabel(squad.mode)} · ${squad.players.length}/${SEATS} pilots · ${ready} ready`;
}

/**
 * The choice has to be stored before drawing, because the buttons read it through `currentMode`.
 * It outlasts later joins, since `join` overwrites only the other two options.
 */
function pickMode(mode: SquadMode): void {
  joinOptions.mode = mode;
  playUiSound("select");
  loadTeamBoard(mode);
  draw();
}

/**
 * Locked in a room: a pick changes only `joinOptions`, which `currentMode` ignores there.
 */
const modeButton = (mode: SquadMode) => html`<button
  type="button"
  class="coop-mode"
  role="radio"
  data-mode=${mode}
  aria-checked=${mode === currentMode()}
  ?disabled=${inRoom()}
  @click=${() => pickMode(mode)}
>
  <b>${MODES[mode].label}</b><span>${MODES[mode].text}</span>
</button>`;

/**
 * Without `preventDefault` the browser would submit the form and load the page anew. An empty code
 * is dropped here, because `join` takes a request without a code as one for a new private room.
 */
function joinByCode(event: Event): void {
  event.preventDefault();
  const code = (document.getElementById("coopCode") as HTMLInputElement).value.trim().toUpperCase();
  if (code) join({ code });
}

/**
 * Cancel appears only while a lost connection is being restored, and `leave` then ends the
 * attempt.
 */
const joinActions = () => html`<div id="coopActionsOut">
  ${isJoining() && isReconnecting() ? html`<button type="button" class="dv-btn" @click=${leave}>Cancel</button>` : nothing}
  <button id="coopQuick" type="button" class="dv-btn primary big" @click=${() => join({ quick: true })}>Quick play</button>
  <button id="coopPrivate" type="button" class="dv-btn" @click=${() => join({ private: true })}>Create private room</button>
  <form class="coop-code" @submit=${joinByCode}>
    <input
      id="coopCode"
      maxlength="6"
      placeholder="CODE"
      aria-label="Room code"
      spellcheck="false"
      autocomplete="off"
      autocapitalize="characters"
    />
    <button id="coopJoin" class="dv-btn">Join</button>
  </form>
</div>`;

const roomBox = () => html`<div id="coopRoomBox">
  <span>Room</span> <b id="coopRoomCode">${services.virizaOnlineCoopV48?.getRoom() || "------"}</b>
  <button id="coopCopyInvite" type="button" class="dv-btn" @click=${copyInvite}>Copy invite link</button>
</div>`;

/**
 * This pilot's own seat is found by identity, so `squad.me` has to be the very object that is in
 * `squad.players`, not a copy of it.
 */
function seat(pilot: RoomPilot): TemplateResult {
  const ship = HEROES.find(({ id }) => id === pilot.hero);
  const picture = pilot === squad.me ? ownShipPicture(ship) : (ship?.previewSprite ?? DEFAULT_PICTURE);
  // `lobbyReady` is readiness in the lobby, whereas `ready` or `alone` marks a pilot who is flying
  // already. The sector is told only for `ready` pilots, and not while it is 0. Conditions that
  // fail leave false values, which the filter removes.
  const tags = [
    pilot.isLeader && "Leader",
    pilot.lobbyReady && "Ready",
    (pilot.ready || pilot.alone) && "In run",
    pilot.ready && pilot.sector > 0 && `Sector ${pilot.sector}`,
  ].filter(Boolean);
  return html`<li
    class=${classMap({ "coop-seat": true, me: pilot === squad.me, ready: pilot.lobbyReady || pilot.ready })}
    style="--c: ${cssColour(colorOf(pilot.hero))}"
  >
    <img src=${picture} alt="" />
    <b>${pilot.name}</b>
    <span>${ship?.name ?? pilot.hero} · ${pilot.role}</span>
    <small>${tags.map((tag) => html`<i>${tag}</i>`)} ${pilot.ping ? `${pilot.ping} ms` : nothing}</small>
  </li>`;
}

const openSeat = () => html`<li class="coop-seat open">
  <b>Open slot</b><span>Invite a friend with the link</span>
</li>`;

/**
 * Three pilots leave one open slot; four or more leave none.
 */
function seats(): TemplateResult {
  const open = Math.max(0, SEATS - squad.players.length);
  return html`<ul id="coopCards">
    ${squad.players.map(seat)} ${Array.from({ length: open }, openSeat)}
  </ul>`;
}

const sharedSky = () =>
  html`<p class="coop-note">
    <span>${MODES[squad.mode]?.text}</span> One sky and one carrier for all. Each pilot flies their own sector.
  </p>`;

function readyButton(): TemplateResult {
  const isReady = Boolean(squad.me?.lobbyReady);
  const isFlying = isCampaignRun();
  // The click works with the readiness that was drawn. It changes nothing in the squad here, but
  // sends the opposite to the service.
  const toggle = async () => {
    if (isReady)
      stopCountdown(); // the others launch without this pilot
    // The launch ends a run alone. The training can be repeated, but the result of a daily or endless run would be lost.
    else if (!isTraining() && !(await ops.mayLeaveRun("Launch with your squad?"))) return;
    // Reached when readiness is withdrawn, in training, or once the pilot has agreed to leave the
    // run.
    send({ type: "lobby-ready", ready: !isReady });
  };
  return html`<button
    id="coopReady"
    type="button"
    class=${classMap({ "dv-btn": true, primary: true, big: true, "is-ready": isReady })}
    ?disabled=${isFlying}
    @click=${toggle}
  >
    ${isFlying ? "In the run" : isReady ? "Not ready" : "Ready"}
  </button>`;
}

/** Says who is waiting for whom. */
export function waitingText(): string {
  const { mates, me, countdownAt } = squad;
  const isReady = Boolean(me?.lobbyReady);
  // Leaves out teammates who are in the run. One who flies alone counts only after saying ready in
  // the lobby.
  const lobby = mates.filter(({ ready, alone, lobbyReady }) => !ready && (!alone || lobbyReady));
  // Keeps those whose readiness differs from this pilot's. If this pilot is ready, they are the
  // ones being waited for; if not, they are the ones waiting. With two ready teammates and this
  // pilot not ready, the text is "2 pilots are waiting for you."
  const names = lobby.filter(({ lobbyReady }) => lobbyReady !== isReady).map(({ name }) => name);
  if (isCampaignRun() || countdownAt > serviceNow() || names.length === 0) return "";
  // Several names would take so many lines on a phone that they cover the squad's list.
  const who = names.length > 1 ? `${names.length} pilots` : names[0];
  if (!isReady) return `${who} ${names.length > 1 ? "are" : "is"} waiting for you.`;
  return `Waiting for ${who}. After ${LOBBY_WAIT_MS / 1000} s you launch without them.`;
}

const roomActions = () => html`<div id="coopActionsIn">
  ${waitingText() ? html`<p id="coopWaiting" role="status">${waitingText()}</p>` : nothing} ${readyButton()}
  <button id="coopLeave" type="button" class="dv-btn" @click=${leave}>Leave squad</button>
</div>`;

/**
 * Safe to call at any time and as often as needed: lit-html updates only what has changed in the
 * card, so a half-typed room code stays in its field while the joining form is shown.
 */
function draw(): void {
  if (!card) return;
  const isIn = inRoom();
  // The class still tells what was drawn last, so this has to be read before the toggle below. It
  // is true only for the first drawing in a room, and later ones don't scroll the page.
  const hasJoined = isIn && !card.classList.contains("in-room");
  card.classList.toggle("in-room", isIn);
  render(
    html`<header>
        <p class="dv-kicker">SQUAD</p>
        <h2 id="coopLobbyTitle">Online co-op</h2>
        <p id="coopLobbyStatus" role="status">${statusText()}</p>
      </header>
      ${isIn ? roomBox() : nothing}
      <div class="coop-modes" role="radiogroup" aria-label="Mode">${SQUAD_MODES.map(modeButton)}</div>
      ${isIn ? [seats(), roomActions(), sharedSky()] : joinActions()} ${teamBoard()}`,
    card,
  );
  // On a phone, the buttons for joining are so far down that the squad would appear out of sight.
  if (hasJoined) card.querySelector("header")?.scrollIntoView({ block: "nearest" });
}

/**
 * Nothing is announced if copying didn't succeed. In a room the card's status line describes the
 * squad instead of this message, so the toast shows it too.
 */
async function copyInvite(): Promise<void> {
  const link = inviteLink(services.virizaOnlineCoopV48?.getRoom() ?? "");
  if (!(await copyText(link, "Invite link"))) return;
  setLobbyStatus("Invite link copied: send it to a friend.");
  ops.showMegaToast(lobbyStatus());
}

// Changes that come while the card is out of sight aren't drawn; opening the online page draws the
// current state.
on("onlineChanged", () => {
  if (card?.checkVisibility()) draw();
});

on("menuPageOpened", (page) => {
  if (page !== "online") return;
  loadTeamBoard(currentMode());
  draw();
});

// The card is built once and kept, and the wrapped `menuCards` hands out this same element each
// time.
on("ready", () => {
  card = document.createElement("section");
  card.id = "coopLobby";
  card.className = "dv-card coop-lobby";
  card.setAttribute("aria-labelledby", "coopLobbyTitle");
  draw();
  // The mode is read anew at each turn, so the board follows a change of mode, and nothing is
  // loaded while the card is hidden.
  setInterval(() => card?.checkVisibility() && loadTeamBoard(currentMode()), BOARD_MS);
});
