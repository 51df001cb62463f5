/** Invite links: they open the game and lead into a room. The code stays in the page's address until the room has answered. */
import { isPortal } from "../../core/browser/build-kind";
import { GAME_SITE } from "../../core/browser/service-address";
import { tabStorageGet, tabStorageSet } from "../../core/browser/storage";
import { progress } from "../../core/state/progress";

const LONGEST = 6;

/** The room that an address leads into; empty for any other address. */
export function invitedRoom(search: string): string {
  const code = new URLSearchParams(search).get("room") ?? "";
  return code
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, "")
    .slice(0, LONGEST);
}

/** One portal has no co-op, and may mean something else by it. */
export const hasInvite = () => !("__virizaPortal" in window) && invitedRoom(location.search) !== "";

function setInvite(code: string): void {
  const address = new URL(location.href);
  if (code) address.searchParams.set("room", code);
  else address.searchParams.delete("room");
  history.replaceState(history.state, "", address);
}

/** From now on reloading the page is no invitation. */
export function forgetInvite(): void {
  if (hasInvite()) setInvite("");
}

const KEPT_KEY = "kalvionRoom";
/** Whoever opens the page again after so many ms begins a new evening. */
const KEPT_MS = 600_000;

/** The tab remembers the room of a page that nobody sees: it may be reloading, or a phone may put it aside. */
export function keepRoom(code: string): void {
  tabStorageSet(KEPT_KEY, code && `${code} ${Date.now()} ${progress.accountId}`);
}

/** A pilot whose page was in a room a moment ago is invited there again; whoever has signed in here since then is not. */
export function inviteBack(): void {
  const [code, keptAt, pilot] = (tabStorageGet(KEPT_KEY) ?? "").split(" ");
  keepRoom(""); // a copy of this tab would take the pilot's place
  if (code && pilot === progress.accountId && !hasInvite() && Date.now() - Number(keptAt) < KEPT_MS) setInvite(code);
}

/** The link that leads a friend here: to the site that this page comes from, or to the game's own if nobody else gets there. */
export function inviteLink(code: string): string {
  const { protocol, origin } = location;
  const isApp = "virizaShell" in window || isPortal();
  const site = /^https?:$/.test(protocol) && !isApp ? origin : GAME_SITE;
  return new URL(`play/?room=${encodeURIComponent(code)}`, site).href;
}
