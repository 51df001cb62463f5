/** The page's part in the online service: who the pilot is there, which room they are in, and what it may be told. */

import { clock } from "../../core/loop/clock";
import { isRunGoing } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish, services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isSignedIn } from "../../core/state/signed-in";
import { stage } from "../../core/state/stage";
import { isTraining } from "../../core/state/training";
import { dayId } from "../../core/values/calendar";
import { expedition } from "../../progression/campaign/expedition-record";
import { sanitizePilotName } from "../../progression/record/pilot-name";
import { LOST } from "../account/invalidate";
import { account } from "../account/state";
import { setOnlineStatus } from "./online-status";
import { dropSocket, isOpen, listen, type OnlineMessage, openSocket, openSocketIn, say } from "./socket";

/** The ship tells of itself no more often. */
const INPUT_GAP_MS = 66;
const SIGNED_IN_ELSEWHERE =
  "Your pilot session ended: this account was signed in somewhere else (another device, browser tab or the website). Log in again to play here.";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The way back into the last room. It belongs to this device. */
    onlineReconnectToken?: string;
  }
}

declare module "../../core/services" {
  interface Services {
    virizaOnlineCoopV48: {
      version: string;
      /** Opens a fresh socket; with `joinRoom` it also joins the room that `wantedRoom` tells of. */
      connect(joinRoom?: boolean): void;
      /** Leaves the room. The chat is back within five seconds, while a pilot is signed in. */
      disconnect(showStatus?: boolean): void;
      chooseRoute(route: string, event?: string): void;
      /** False when the line is down, or when the room does not know yet that this pilot flies. */
      send(message: OnlineMessage): boolean;
      /** The room's code, empty outside of one. */
      getRoom(): string;
      getPlayerId(): string;
      isOpen(): boolean;
    };
  }
}

/** A pilot of the room, as `room-state` tells of them. */
export interface RoomPilot {
  id: string;
  name?: string;
  hero?: string;
  ready?: boolean;
  wave?: number;
  position?: { x?: number; y?: number; z?: number };
}

/** The next room: a code leads into one that is there, an empty one opens another. */
export const wantedRoom = { code: "", isWeekly: false, seed: "" };

let room = "";
let playerId = "";
/** A socket that opens also joins the room. */
let wantsRoom = false;
/** The room has said that this pilot flies; until then messages of the run wait. */
let isRunReady = false;
let announced = "";
let lastInputAt = 0;

const OF_THE_RUN = new Set(["input", "support", "operation-hit", "expedition-choice", "complete-wave"]);

export const inRoom = () => room !== "";

/** The room that a line leads back to when it is there again; empty for who is in none. */
export const roomToKeep = () => (wantsRoom ? wantedRoom.code : "");

const mayFly = () => services.virizaOnlineProfile?.canPlay() ?? false;

/** Whether this run is flown with the room. What is ranked or taught is flown alone. */
export function fliesWithSquad(): boolean {
  return run.gameRunning && run.mode === "" && !isTraining();
}

export function connect(joinRoom = false): void {
  if (!isSignedIn()) {
    disconnect();
    return;
  }
  wantsRoom ||= joinRoom;
  leaveRoom();
  openSocket();
}

export function disconnect(showStatus = true): void {
  if (showStatus) wantsRoom = false;
  dropSocket();
  openSocketIn();
  leaveRoom();
  if (showStatus) setOnlineStatus("Offline mode.");
}

/** Nobody is there any more, as far as this page knows. */
function leaveRoom(): void {
  room = playerId = "";
  tell({ type: "room-state", players: [], expedition: {} });
}

export function send(message: OnlineMessage): boolean {
  if (OF_THE_RUN.has(message.type) && !(isRunReady && run.gameRunning && mayFly())) return false;
  return say(message);
}

/** Tells the room whether this pilot flies, and whether alone. Its answer opens the way for the messages of the run. */
function sendReady(isFlying: boolean): void {
  isRunReady = false;
  if (!room) return;
  const ready = isFlying && fliesWithSquad() && mayFly();
  say({ type: "ready", ready, alone: isFlying && !ready, ...services.virizaOnlineProfile?.session() });
}

function sendJoin(): void {
  const { quick, mode, private: isPrivate } = services.virizaCoopV2?.joinOptions() ?? {};
  const { code, isWeekly, seed } = wantedRoom;
  say({
    type: "join",
    room: quick ? "" : code,
    quick,
    mode,
    private: isPrivate,
    ...identity(),
    hero: progress.hero,
    role: progress.shipRole,
    difficulty: isWeekly ? "weekly" : expedition().difficulty,
    seed: isWeekly ? seed : dayId(),
    reconnectToken: progress.onlineReconnectToken ?? "",
    ...services.virizaOnlineProfile?.session(),
  });
}

function identity() {
  return { name: progress.playerName, accountId: progress.accountId, accountToken: account.token };
}

/** Tells the room a changed name or role. */
function announcePilot(): void {
  const { shipRole: role, accountId } = progress;
  const name = sanitizePilotName(progress.playerName) || "Pilot";
  if (!room || announced === name + role) return;
  announced = name + role;
  say({ type: "profile", name, role, accountId });
}

function sendInput(): void {
  const ship = stage.player;
  if (!isRunReady || !ship || !isRunGoing()) return;
  const now = clock.now();
  if (now - lastInputAt < INPUT_GAP_MS) return;
  lastInputAt = now;
  const { x, y, z } = ship.position;
  const { yaw = ship.rotation.y, roll = 0 } = ship.userData.flight ?? {};
  send({
    type: "input",
    position: { x, y, z },
    health: run.playerHealth,
    wave: run.waveIndex,
    score: run.score,
    yaw,
    roll,
  });
}

type Hearer = (message: never) => void;
const hearers = new Map<string, Hearer[]>();

/** Follows a kind of message from the service. */
export function hear<Message extends object>(type: string, act: (message: Message) => void): void {
  hearers.set(type, [...(hearers.get(type) ?? []), act]);
}

function take(message: OnlineMessage): void {
  if (message.type === "hello") return;
  try {
    if (services.virizaCoopV2?.onMessage(message)) return;
  } catch (error) {
    console.warn("Co-op v2 message failed:", error);
  }
  tell(message);
}

function tell(message: OnlineMessage): void {
  for (const act of hearers.get(message.type) ?? []) act(message as never);
}

hear("chat-connected", ({ accountId, name }: { accountId?: string; name?: string }) => {
  playerId ||= accountId ?? "";
  setOnlineStatus(`Global chat online as ${name || progress.playerName || "Pilot"}.`, "good");
});

hear("joined", (joined: { room: string; id: string; reconnectToken?: string }) => {
  room = wantedRoom.code = joined.room;
  playerId = joined.id;
  progress.onlineReconnectToken = joined.reconnectToken || progress.onlineReconnectToken || "";
  announced = "";
  ops.saveProgress();
  setOnlineStatus(`Room ${room} connected.`, "good");
  sendReady(run.gameRunning);
});

hear("room-state", ({ players }: { players?: RoomPilot[] }) => {
  isRunReady = players?.find(({ id }) => id === playerId)?.ready ?? false;
});

hear("error", ({ code, message }: { code?: string; message?: string }) => {
  setOnlineStatus(message || "Online connection error.", "error");
  if (code === "authentication-required" || code === "game-session-lost" || code === "account-already-playing") {
    const isElsewhere = code === "authentication-required" && isSignedIn();
    services.virizaOnlineProfile?.stop(isElsewhere ? SIGNED_IN_ELSEWHERE : message || LOST);
  } else if (code === "joined-elsewhere" || !room) {
    wantsRoom = false; // another page speaks for the pilot there, or the room lets nobody in
    leaveRoom();
  }
});

listen({
  opened() {
    say({ type: "chat-connect", ...identity() });
    if (wantsRoom) sendJoin();
  },
  heard: take,
  closed: leaveRoom,
});

on("progressSaved", announcePilot);
on("runStep", sendInput);
on("runStarted", () => sendReady(true));
on("runEnding", () => sendReady(false));

on("ready", () => {
  window.addEventListener("viriza-account-changed", () => {
    // A guest who has just got a name and a password stays in the squad.
    const isSamePilot = room !== "" && playerId === progress.accountId;
    disconnect();
    connect(isSamePilot);
  });
  // A page with a line is not kept for Back and Forward.
  window.addEventListener("pagehide", dropSocket);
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
  chooseRoute: (route, event = "") => send({ type: "expedition-choice", route, event }),
});
