/** The ways into a squad and out of it: any open one, a new private one, one by its code, an invite link, and a reload. */

import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { connect, disconnect, hear, inRoom, roomToKeep, wantedRoom } from "../rooms/online-client";
import { showOnline } from "../rooms/online-status";
import { forgetInvite, hasInvite, inviteBack, invitedRoom, keepRoom } from "./invite";
import { stopCountdown } from "./launch-countdown";
import type { SquadMode } from "./modes.data";

/** What the next room is to be. */
export const wish = { quick: false, mode: "coop" as SquadMode, private: false };

export interface JoinRequest {
  quick?: boolean;
  private?: boolean;
  code?: string;
}

/** Milliseconds until the line is back that the chat needs. */
const CHAT_AGAIN_MS = 300;

let status = "Not in a squad.";
export const lobbyStatus = () => status;

export function setLobbyStatus(text: string): void {
  status = text;
  showOnline();
}

export function join({ quick = false, private: isPrivate = false, code = "" }: JoinRequest = {}): void {
  Object.assign(wish, { quick, private: isPrivate });
  wantedRoom.code = code;
  setLobbyStatus(quick ? "Looking for a squad..." : code ? `Joining ${code}...` : "Creating a private room...");
  connect(true);
}

/** Milliseconds until whatever else a sign-in opens has done so. */
const SETTLED_MS = 300;

/** The room has answered: a line that breaks leads back to this one. */
export function hasJoined(): void {
  wish.quick = false;
  if (hasInvite()) setTimeout(() => ops.openMenuPage("online"), SETTLED_MS);
  forgetInvite();
}

export function isRefused(message = "Cannot join that room."): void {
  forgetInvite();
  setLobbyStatus(message);
}

export function leave(): void {
  stopCountdown();
  disconnect();
  setTimeout(connect, CHAT_AGAIN_MS);
  setLobbyStatus("Not in a squad.");
}

/** Each pilot who signs in follows the invitation once; a line that breaks meanwhile leads on by itself. */
let isFollowing = false;

on("ready", () => {
  inviteBack();
  document.addEventListener("visibilitychange", () => keepRoom(document.hidden ? roomToKeep() : ""));
  // A page that reloads unseen may have lost its room meanwhile.
  window.addEventListener("pagehide", () => keepRoom(roomToKeep()));
  window.addEventListener("viriza-account-changed", () => {
    isFollowing = false;
  });
});

hear("chat-connected", () => {
  if (isFollowing || !hasInvite() || inRoom()) return;
  isFollowing = true;
  ops.openMenuPage("online");
  join({ code: invitedRoom(location.search) });
});
