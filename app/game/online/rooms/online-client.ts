/** The page's side of the online service: signs the pilot in, joins rooms, and reports the pilot's run to the room. */

import { PAGE_ID } from "../../core/browser/page-id";
import { clock } from "../../core/loop/clock";
import { isCombatActive } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { type PageMessage, type ServiceMessage, SQUAD_MODES } from "../../core/online-messages";
import { ops } from "../../core/operations";
import { publish, services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isSignedIn } from "../../core/state/signed-in";
import { stage } from "../../core/state/stage";
import { isTraining } from "../../core/state/training";
import { expedition } from "../../progression/campaign/expedition-record";
import { AUTHORIZATION_LOST, invalidateAccount } from "../account/invalidate";
import { canPlay, lease } from "../account/lease";
import { account } from "../account/state";
import { currentRole } from "./fleet-roles";
import { setOnlineStatus } from "./online-status";
import { dispatch, receive } from "./receive";
import { NO_ROOM, roomState } from "./room-state";
import { closeSocket, isOpen, openSocket, openSocketIn, sendMessage, setSocketListener } from "./socket";

/** The shortest time between two `input` messages. */
const INPUT_INTERVAL_MS = 66;
/** If the room's state still contradicts a report after this time, the report may have been lost. */
const REPORT_AGAIN_MS = 2000;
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
/** The room has confirmed that this pilot is in a run with the squad. */
let isRunConfirmed = false;
let runReportedAt = 0;
let sentRole = "";
let inputSentAt = 0;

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

/** Only campaign runs are shared with the room. Ranked runs and the training are flown alone. */
export function isCampaignRun(): boolean {
  return run.gameRunning && run.mode === "" && !isTraining();
}

export function connect(joinRoom = false): void {
  if (!isSignedIn()) {
    disconnect();
    return;
  }
  joinsRoom ||= joinRoom;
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

function clearRoom(): void {
  room = playerId = "";
  dispatch(NO_ROOM);
}

export function send(message: PageMessage): boolean {
  if (RUN_MESSAGES.has(message.type) && !(isRunConfirmed && run.gameRunning && canPlay())) return false;
  return sendMessage(message);
}

const fliesWithSquad = () => isCampaignRun() && canPlay();

/** Reports whether the pilot is in a run, and whether it is the squad's. The room confirms it with its next state. */
function reportRun(): void {
  isRunConfirmed = false;
  if (!room) return;
  runReportedAt = clock.now();
  const ready = fliesWithSquad();
  sendMessage({
    type: "ready",
    ready,
    alone: run.gameRunning && !ready,
    gameSessionId: PAGE_ID,
    gameSessionToken: lease.token,
  });
}

/**
 * Reports the run again if the room has it wrong. That happens if a run changes without a new start, as at the end of the
 * training, if it ends without `gameOver`, or if a report was lost.
 */
function correctRoom(now: number): void {
  const me = room && roomState.players.find(({ id }) => id === playerId);
  if (!me || now - runReportedAt < REPORT_AGAIN_MS) return;
  const ready = fliesWithSquad();
  if (me.ready !== ready || me.alone !== (run.gameRunning && !ready)) reportRun();
}

function sendJoin(): void {
  const {
    quick = false,
    mode = SQUAD_MODES[0],
    private: isPrivate = false,
  } = services.virizaCoopV2?.joinOptions() ?? {};
  const role = currentRole();
  sentRole = role;
  sendMessage({
    type: "join",
    room: quick ? "" : wantedRoom.code,
    quick,
    mode,
    private: isPrivate,
    hero: progress.hero,
    role,
    difficulty: wantedRoom.isWeekly ? "weekly" : expedition().difficulty,
    reconnectToken: progress.onlineReconnectToken ?? "",
  });
}

function sendChangedRole(): void {
  const role = currentRole();
  if (!room || sentRole === role) return;
  sentRole = role;
  sendMessage({ type: "profile", role });
}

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
    position: { x, y, z },
    health: run.playerHealth,
    sector: run.levelIndex + 1,
    wave: run.waveIndex,
    score: run.score,
    yaw,
    roll,
  });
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
  sendChangedRole();
  reportRun();
});

receive("room-state", ({ players }) => {
  isRunConfirmed = players.find(({ id }) => id === playerId)?.ready ?? false;
});

receive("error", ({ code, message }) => {
  setOnlineStatus(message || "Online connection error.", "error");
  if (code === "authentication-required" || code === "game-session-lost" || code === "account-already-playing") {
    const isElsewhere = code === "authentication-required" && isSignedIn();
    invalidateAccount(isElsewhere ? SIGNED_IN_ELSEWHERE : message || AUTHORIZATION_LOST);
  } else if (code === "joined-elsewhere" || !room) {
    joinsRoom = false; // don't try again: another page of this pilot is in a room, or the room didn't let them in
    clearRoom();
  }
});

setSocketListener({
  opened() {
    sendMessage({ type: "chat-connect", accountToken: account.token });
    if (joinsRoom) sendJoin();
  },
  received: handleMessage,
  closed: clearRoom,
});

on("progressSaved", sendChangedRole);
on("runStep", sendInput);
on("runStarted", reportRun);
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
    // If a guest has just saved the progress under a name, they stay in the squad.
    const isSamePilot = room !== "" && playerId === progress.accountId;
    disconnect();
    connect(isSamePilot);
  });
  // A page with an open socket isn't kept by the browser for Back and Forward.
  window.addEventListener("pagehide", closeSocket);
  window.addEventListener("pageshow", ({ persisted }) => persisted && connect());
});

publish("virizaOnlineCoopV48", {
  version: "v48-online-coop-client",
  connect,
  disconnect,
  send,
  getRoom: () => room,
  getPlayerId: () => playerId,
  isOpen,
  chooseRoute,
});
