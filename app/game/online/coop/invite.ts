/** Invite links: they open the game and lead into a room. The code stays in the page's address until the room has answered. */
import { isPortal } from "../../core/build-kind";
import { GAME_SITE } from "../../core/service-address";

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

/** From now on reloading the page is no invitation. */
export function forgetInvite(): void {
  if (hasInvite()) history.replaceState(history.state, "", location.pathname + location.hash);
}

/** The link that leads a friend here: to the site that this page comes from, or to the game's own if nobody else gets there. */
export function inviteLink(code: string, { protocol, origin }: Location = location): string {
  const isApp = "virizaShell" in window || isPortal();
  const site = /^https?:$/.test(protocol) && !isApp ? origin : GAME_SITE;
  return new URL(`play/?room=${encodeURIComponent(code)}`, site).href;
}
