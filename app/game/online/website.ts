/** Whether this page is on the game's own website, on a portal, or in an app. */
import { isPortal } from "../core/browser/build-kind";
import { GAME_SITE, isOnGameSite } from "../core/browser/service-address";
import { platform } from "./statistics/device";

/** Whether an address belongs to the game's own website, or to a copy of it on the developer's machine. */
export function isWebsite({ hostname, pathname }: Pick<Location, "hostname" | "pathname">, site = GAME_SITE): boolean {
  if (isOnGameSite(hostname, site)) return true;
  return /^(localhost|127\.0\.0\.1|\[::1\])$/.test(hostname) && pathname.startsWith("/play");
}

/** Whether the game runs on a portal, in the desktop window or in an app, and not on its website. */
export const isApp = () => isPortal() || ["windows", "android-app"].includes(platform());
