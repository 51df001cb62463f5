/** Joining and leaving a squad: by quick play, a new private room, a room code, an invite link, or after a reload. */

import { emit, on } from "../../core/moments";
import type { SquadMode } from "../../core/online-messages";
import { ops } from "../../core/operations";
import { isSignedIn } from "../../core/state/signed-in";
import { connect, disconnect, inRoom, isJoining, roomToRejoin, wantedRoom } from "../rooms/online-client";
import { receive } from "../rooms/receive";
import { isReconnecting } from "../rooms/socket";
import { forgetInvite, hasInvite, invitedRoom, inviteToLastRoom, rememberRoom } from "./invite";
import { stopCountdown } from "./launch-countdown";

/** How to join the next room. */
export const joinOptions = { quick: false, mode: "coop" as SquadMode, private: false };

export interface JoinRequest {
  quick?: boolean;
  private?: boolean;
  code?: string;
}

/** After leaving a room, the page connects again for the chat. */
const RECONNECT_MS = 300;
/** The menu opens on the online page once the other screens that follow a sign-in have opened. */
const AFTER_SIGN_IN_MS = 300;

let status = "Not in a squad.";
let attempt = "";
/** The pilot had to sign in again. So the menu opens on the online page, where the room is. */
let opensLobby = false;

/** What the lobby shows while the pilot isn't in a room. */
export function lobbyStatus(): string {
  if (!isJoining()) return status;
  return isReconnecting() ? `Connection lost. ${attempt}` : attempt;
}

export function setLobbyStatus(text: string): void {
  status = text;
  emit("onlineChanged");
}

export function join({ quick = false, private: isPrivate = false, code = "" }: JoinRequest = {}): void {
  Object.assign(joinOptions, { quick, private: isPrivate });
  wantedRoom.code = code;
  attempt = quick ? "Looking for a squad..." : code ? `Joining ${code}...` : "Creating a private room...";
  setLobbyStatus("Not in a squad.");
  connect(true);
}

export function handleJoined(room: string): void {
  joinOptions.quick = false; // after a lost connection, the page rejoins this room by its code
  attempt = `Rejoining ${room}...`;
  if (opensLobby || hasInvite()) setTimeout(() => ops.openMenuPage("online"), AFTER_SIGN_IN_MS);
  opensLobby = false;
  forgetInvite();
}

export function handleJoinError(message = "Cannot join that room."): void {
  forgetInvite();
  setLobbyStatus(message);
}

export function leave(): void {
  stopCountdown();
  disconnect();
  setTimeout(connect, RECONNECT_MS);
  setLobbyStatus("Not in a squad.");
}

/** An invite is followed once per sign-in. If the connection is lost meanwhile, the client rejoins by itself. */
let hasFollowedInvite = false;

on("ready", () => {
  inviteToLastRoom();
  document.addEventListener("visibilitychange", () => rememberRoom(document.hidden ? roomToRejoin() : ""));
  // The room may have changed since the page was hidden.
  window.addEventListener("pagehide", () => rememberRoom(roomToRejoin()));
  window.addEventListener("viriza-account-changed", () => {
    hasFollowedInvite = false;
    opensLobby = roomToRejoin() !== "" && (opensLobby || !isSignedIn());
  });
});

receive("chat-connected", () => {
  if (hasFollowedInvite || !hasInvite() || inRoom()) return;
  hasFollowedInvite = true;
  ops.openMenuPage("online");
  join({ code: invitedRoom(location.search) });
});
