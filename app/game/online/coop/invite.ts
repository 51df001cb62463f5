/** Invite links, which open the game and join a room. The code stays in the page's address until the pilot has joined. */
import { serviceRoot } from "../../core/browser/service-address";
import { tabStorageGet, tabStorageSet } from "../../core/browser/storage";
import { progress } from "../../core/state/progress";

const CODE_LENGTH = 6;

/** The room code in an address's query; empty if there is none. */
export function invitedRoom(search: string): string {
  const code = new URLSearchParams(search).get("room") ?? "";
  return code
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, "")
    .slice(0, CODE_LENGTH);
}

/** The portal that sets `__virizaPortal` has no co-op, and may use the parameter for something else. */
export const hasInvite = () => !("__virizaPortal" in window) && invitedRoom(location.search) !== "";

function setInvite(code: string): void {
  const address = new URL(location.href);
  if (code) address.searchParams.set("room", code);
  else address.searchParams.delete("room");
  history.replaceState(history.state, "", address);
}

/** Call it once the invite has been followed, so that reloading the page doesn't follow it again. */
export function forgetInvite(): void {
  if (hasInvite()) setInvite("");
}

const LAST_ROOM_KEY = "kalvionRoom";
/** After a longer absence the pilot isn't led back to the last room. */
const LAST_ROOM_MS = 600_000;

/** Stores the room in the tab while the page is hidden, because it may be reloading, or a phone may discard it. */
export function rememberRoom(code: string): void {
  tabStorageSet(LAST_ROOM_KEY, code && `${code} ${Date.now()} ${progress.accountId}`);
}

/** After a reload, invites the pilot to the room that the page was in. Another pilot who has signed in since isn't invited. */
export function inviteToLastRoom(): void {
  const [code, storedAt, pilot] = (tabStorageGet(LAST_ROOM_KEY) ?? "").split(" ");
  rememberRoom(""); // a duplicated tab must not take the pilot's place in the room
  if (code && pilot && pilot === progress.accountId && !hasInvite() && Date.now() - Number(storedAt) < LAST_ROOM_MS)
    setInvite(code);
}

/** The link for a friend. It leads to the service that has the room, which serves the game as well. */
export const inviteLink = (code: string) => `${serviceRoot()}/play/?room=${encodeURIComponent(code)}`;
