/** Which of the game's homes this page is: its own website, a portal, or an app. */
import { isPortal } from "../core/browser/build-kind";
import { GAME_SITE, isOnGameSite } from "../core/browser/service-address";
import { platform } from "./counts/device";

/** Whether an address is the game's own website, or a copy of it on the developer's machine. */
export function isWebsite({ hostname, pathname }: Pick<Location, "hostname" | "pathname">, site = GAME_SITE): boolean {
  if (isOnGameSite(hostname, site)) return true;
  return /^(localhost|127\.0\.0\.1|\[::1\])$/.test(hostname) && pathname.startsWith("/play");
}

/** Whether the game has come by other ways than the website: in a portal, a desktop window or an app. */
export const isApp = () => isPortal() || ["windows", "android-app"].includes(platform());
