/** The page's side of the online service: signs the pilot in, joins rooms, and reports the pilot's run to the room. */

import { PAGE_ID } from "../../core/browser/page-id";
import { clock } from "../../core/loop/clock";
import { isCombatActive, isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { type Achievements, type PageMessage, type ServiceMessage, SQUAD_MODES } from "../../core/online-messages";
import { ops } from "../../core/operations";
import { publish, services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { isBetweenWaves, run } from "../../core/state/run";
import { isSignedIn } from "../../core/state/signed-in";
import { stage } from "../../core/state/stage";
import { isTraining } from "../../core/state/training";
import { roundTo } from "../../core/tables";
import { expedition } from "../../progression/campaign/expedition-record";
import { invalidateAccount } from "../account/invalidate";
import { canPlay, lease } from "../account/lease";
import { account } from "../account/state";
import { endRunWithoutLease } from "../account/stop-unauthorized-run";
import { currentRole } from "./fleet-roles";
import { setOnlineStatus } from "./online-status";
import { dispatch, receive } from "./receive";
import { NO_ROOM, roomState } from "./room-state";
import { closeSocket, isOpen, openSocket, openSocketIn, sendMessage, setSocketListener } from "./socket";

/** The shortest time between two `input` messages. */
const INPUT_INTERVAL_MS = 66;
/** The time between two `rest` messages. They also show the room that the connection still works. */
const REST_INTERVAL_MS = 1000;
/** If the room's state still contradicts a report after this time, the report may have been lost. */
const REPORT_AGAIN_MS = 2000;
/** After this long a silent connection counts as lost. In flight the service sends the room's state ten times a second. */
const LONGEST_SILENCE_MS = { flying: 4000, joining: 6000, lobby: 9000 };
const SIGNED_IN_ELSEWHERE =
  "Your pilot session ended: this account was signed in somewhere else (another device, browser tab or the website). Log in again to play here.";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** From the room that this device was last in. */
    onlineReconnectToken?: string;
  }
}

declare module "../../core/services" {
  interface Services {
    virizaOnlineCoopV48: {
      version: string;
      /** Opens a new socket. With `joinRoom` it also joins the room described by `wantedRoom`. */
      connect(joinRoom?: boolean): void;
      /** Leaves the room. If a pilot is signed in, the socket for the chat opens again within five seconds. */
      disconnect(showStatus?: boolean): void;
      chooseRoute(route: string, event?: string): void;
      /** Returns false if the socket is closed, or if the room hasn't confirmed yet that this pilot is in a run. */
      send(message: PageMessage): boolean;
      /** Returns the room's code, or an empty text outside a room. */
      getRoom(): string;
      getPlayerId(): string;
      isOpen(): boolean;
    };
  }
}

/** The room to join next. An empty code creates a new one. */
export const wantedRoom = { code: "", isWeekly: false };

let room = "";
let playerId = "";
/** Each new socket joins the room as well. */
let joinsRoom = false;
/** The account of the pilot who has asked for the room. */
let joiningAccount = "";
/** The room in which the pilot has launched; empty if they weren't in one. */
let launchRoom = "";
/** The room has confirmed that this pilot is in a run with the squad. */
let isRunConfirmed = false;
let runReportedAt = 0;
/** What the room has counted for this pilot since the start of the run. */
let achieved: Achievements = { kills: 0, damage: 0, revives: 0 };
/** The pilot's role and ship, as they were last sent to the room. */
let sentProfile = "";
let isPauseSent = false;
let inputSentAt = 0;
let restSentAt = 0;

/** These are only sent once the run is confirmed. */
const RUN_MESSAGES: ReadonlySet<PageMessage["type"]> = new Set([
  "input",
  "support",
  "operation-hit",
  "expedition-choice",
  "complete-wave",
]);

export const inRoom = () => room !== "";

/** The room that a lost connection or a reload leads back to; empty if there is none. */
export const roomToRejoin = () => (joinsRoom ? wantedRoom.code : "");

/** Whether the pilot was already flying when they came into this room. */
const isOlderRun = () => run.gameRunning && launchRoom !== room;

/** The pilot has asked for a room, or has lost the connection to it. */
export const isJoining = () => joinsRoom && room === "";

/**
 * Only campaign runs are shared with the room. Ranked runs and the training are flown alone. So is an older run in a
 * score race, which would end it after three minutes.
 */
export function isCampaignRun(): boolean {
  return run.gameRunning && run.mode === "" && !isTraining() && !(isOlderRun() && roomState.mode === "race");
}

export function connect(joinRoom = false): void {
  if (!isSignedIn()) {
    disconnect();
    return;
  }
  if (joinRoom) {
    joinsRoom = true;
    joiningAccount = progress.accountId;
    forgetAchievements(); // those were in another room
  }
  clearRoom();
  openSocket();
}

export function disconnect(showStatus = true): void {
  if (showStatus) joinsRoom = false;
  closeSocket();
  openSocketIn();
  clearRoom();
  if (showStatus) setOnlineStatus("Offline mode.");
}

function forgetAchievements(): void {
  achieved = { kills: 0, damage: 0, revives: 0 };
}

function clearRoom(): void {
  room = playerId = "";
  dispatch(NO_ROOM);
}

export function send(message: PageMessage): boolean {
  if (RUN_MESSAGES.has(message.type) && !(isRunConfirmed && run.gameRunning && canPlay())) return false;
  return sendMessage(message);
}

const isSharedRun = () => isCampaignRun() && canPlay();

/** Reports whether the pilot is in a run, and whether it is the squad's. The room confirms it with its next state. */
function reportRun(): void {
  isRunConfirmed = false;
  if (!room) return;
  runReportedAt = clock.now();
  const ready = isSharedRun();
  sendMessage({
    type: "ready",
    ready,
    alone: run.gameRunning && !ready,
    gameSessionId: PAGE_ID,
    gameSessionToken: lease.token,
    ...achieved,
  });
}

/**
 * Reports the run again if the room has it wrong. That happens if a run changes without a new start, as at the end of the
 * training, if it ends without `gameOver`, or if a report was lost.
 */
function correctRoom(now: number): void {
  const me = room && roomState.players.find(({ id }) => id === playerId);
  if (!me || now - runReportedAt < REPORT_AGAIN_MS) return;
  const ready = isSharedRun();
  if (me.ready !== ready || me.alone !== (run.gameRunning && !ready)) reportRun();
}

function sendJoin(): void {
  const {
    quick = false,
    mode = SQUAD_MODES[0],
    private: isPrivate = false,
  } = services.virizaCoopV2?.joinOptions() ?? {};
  const profile = currentProfile();
  sentProfile = JSON.stringify(profile);
  sendMessage({
    type: "join",
    room: quick ? "" : wantedRoom.code,
    quick,
    mode,
    private: isPrivate,
    ...profile,
    difficulty: wantedRoom.isWeekly ? "weekly" : expedition().difficulty,
    reconnectToken: progress.onlineReconnectToken ?? "",
  });
}

const currentProfile = () => ({ role: currentRole(), hero: progress.hero });

function sendChangedProfile(): void {
  const profile = currentProfile();
  if (!room || sentProfile === JSON.stringify(profile)) return;
  sentProfile = JSON.stringify(profile);
  sendMessage({ type: "profile", ...profile });
}

/** Call it with each state of the room, which also arrives while the page is hidden. */
function sendChangedPause(): void {
  const paused = isRunConfirmed && (!isPlaying() || document.hidden);
  if (paused === isPauseSent) return;
  isPauseSent = paused;
  sendMessage({ type: "pause", paused });
}

/** To two decimals, which keeps the messages short. */
const rounded = (value: number) => roundTo(value, 2);

function sendInput(): void {
  const ship = stage.player;
  if (!isRunConfirmed || !ship || !isCombatActive()) return;
  const now = clock.now();
  if (now - inputSentAt < INPUT_INTERVAL_MS) return;
  inputSentAt = now;
  const { x, y, z } = ship.position;
  const { yaw = ship.rotation.y, roll = 0 } = ship.userData.flight ?? {};
  send({
    type: "input",
    position: { x: rounded(x), y: rounded(y), z: rounded(z) },
    health: run.playerHealth,
    sector: run.levelIndex + 1,
    wave: run.waveIndex,
    score: run.score,
    yaw: rounded(yaw),
    roll: rounded(roll),
  });
}

function sendRest(): void {
  const now = clock.now();
  if (!isRunConfirmed || !isBetweenWaves() || now - restSentAt < REST_INTERVAL_MS) return;
  restSentAt = now;
  send({ type: "rest" });
}

function chooseRoute(route: string, event = ""): void {
  send({ type: "expedition-choice", route, event });
}

function handleMessage(message: ServiceMessage): void {
  try {
    if (services.virizaCoopV2?.onMessage(message)) return;
  } catch (error) {
    console.warn("Co-op v2 message failed:", error);
  }
  dispatch(message);
}

receive("chat-connected", ({ accountId, name }) => {
  playerId ||= accountId;
  setOnlineStatus(`Global chat online as ${name}.`, "good");
});

receive("joined", ({ room: code, id, reconnectToken }) => {
  room = wantedRoom.code = code;
  playerId = id;
  progress.onlineReconnectToken = reconnectToken;
  ops.saveProgress();
  setOnlineStatus(`Room ${room} connected.`, "good");
  sendChangedProfile();
  if (!isOlderRun()) reportRun(); // otherwise `correctRoom` does it, once the room's mode is known
});

receive("room-state", ({ players }) => {
  const me = players.find(({ id }) => id === playerId);
  isRunConfirmed = me?.ready ?? false;
  if (me?.ready) achieved = { kills: me.kills, damage: me.damage, revives: me.revives };
  sendChangedPause();
});

receive("error", ({ code, message }) => {
  setOnlineStatus(message || "Online connection error.", "error");
  if (code === "authentication-required") {
    invalidateAccount(isSignedIn() ? SIGNED_IN_ELSEWHERE : message);
  } else if (code === "game-session-lost" || code === "account-already-playing") {
    endRunWithoutLease(message);
  } else if (code === "joined-elsewhere" || !room) {
    joinsRoom = false; // don't try again: another page of this pilot is in a room, or the room didn't let them in
    clearRoom();
  }
});

setSocketListener({
  opened() {
    sendMessage({ type: "chat-connect", accountToken: account.token, gameSessionId: PAGE_ID });
    if (joinsRoom) sendJoin();
  },
  received: handleMessage,
  closed: clearRoom,
  longestSilence() {
    if (room) return isRunConfirmed ? LONGEST_SILENCE_MS.flying : LONGEST_SILENCE_MS.lobby;
    return joinsRoom ? LONGEST_SILENCE_MS.joining : Number.POSITIVE_INFINITY;
  },
});

on("progressSaved", sendChangedProfile);
on("runStep", sendInput);
on("runStep", sendRest);
on("runStarted", () => {
  launchRoom = roomToRejoin();
  forgetAchievements();
  reportRun();
});
on("runEnded", reportRun);
on("frame", correctRoom);
// The first sector of a run starts quietly. Every later one means that the sector before it has been cleared.
on("sectorShown", (_index, isQuiet) => {
  if (!isQuiet) send({ type: "complete-wave" });
});
on("checkpointDrawn", () => {
  if (run.selectedRouteId) chooseRoute(run.selectedRouteId);
});

on("ready", () => {
  window.addEventListener("viriza-account-changed", () => {
    // A guest who saves the progress under a name stays in the squad. So does a pilot who has to sign in again.
    const returns = joinsRoom && (!isSignedIn() || joiningAccount === progress.accountId);
    disconnect();
    joinsRoom = returns;
    if (isSignedIn()) connect();
  });
  // A page with an open socket isn't kept by the browser for Back and Forward.
  window.addEventListener("pagehide", () => closeSocket());
  window.addEventListener("pageshow", ({ persisted }) => persisted && connect());
});

const VERSION = "v48-online-coop-client";
// The desktop window's self-check reports this flag.
Object.assign(globalThis, { __virizaV48OnlineCoop: VERSION });

publish("virizaOnlineCoopV48", {
  version: VERSION,
  connect,
  disconnect,
  send,
  getRoom: () => room,
  getPlayerId: () => playerId,
  isOpen,
  chooseRoute,
});
