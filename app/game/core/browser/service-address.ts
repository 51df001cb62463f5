/** Where the online service is: every address of it comes from here. */

/** The game's public site; a build for another one is told by `VITE_GAME_SITE`. */
export const GAME_SITE: string = import.meta.env?.VITE_GAME_SITE || "https://kalvion.example/";

/** Where players may support the game, at its storefront; another page is told by `VITE_DONATION_PAGE`. */
export const DONATION_PAGE: string = import.meta.env?.VITE_DONATION_PAGE || "https://storefront.example/kalvion/donate";

/** The hosts on which the storefront shows the game; others are told by `VITE_STOREFRONT_HOSTS`. */
const STOREFRONT_HOSTS: string = import.meta.env?.VITE_STOREFRONT_HOSTS || "storefront.example";

const isUnder = (host: string, site: string) => `.${host}`.endsWith(`.${site}`);

/** Whether a host is the game's public site, or lies under it. */
export function isOnGameSite(host = location.hostname, site = GAME_SITE): boolean {
  return isUnder(host, new URL(site).hostname);
}

export function isOnStorefront(): boolean {
  return STOREFRONT_HOSTS.split(/[\s,]+/).some((site) => isUnder(location.hostname, site));
}

/**
 * The service's root, unless a field `virizaOnlineServer` on the page names another: whoever serves the page. A storefront
 * or an app only keeps it, and the service is that of the game's site.
 */
export function serviceRoot(): string {
  const field = document.getElementById("virizaOnlineServer") as HTMLInputElement | null;
  const isServed = location.origin.startsWith("http") && !isOnStorefront();
  const usual = isServed ? location.origin : new URL(GAME_SITE).origin;
  const address = field?.value.trim() || usual;
  return address.replace(/^wss:/i, "https:").replace(/^ws:/i, "http:").replace(/\/$/, "");
}

/** Where the service's socket is. */
export function socketAddress(): string {
  return serviceRoot().replace(/^http/i, "ws");
}
