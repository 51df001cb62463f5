/** Where the online service is: every address of it comes from here. */

/** The game's public site; a build for another one is told by `VITE_GAME_SITE`. */
export const GAME_SITE: string = import.meta.env?.VITE_GAME_SITE || "https://kalvion.example/";

/** Where players may support the game, at its storefront; another page is told by `VITE_DONATION_PAGE`. */
export const DONATION_PAGE: string = import.meta.env?.VITE_DONATION_PAGE || "https://storefront.example/kalvion/donate";

/** Whether a host is the game's public site, or lies under it. */
export function isOnGameSite(host = location.hostname, site = GAME_SITE): boolean {
  return `.${host}`.endsWith(`.${new URL(site).hostname}`);
}

/** The service's root: the page's own origin, unless a field `virizaOnlineServer` on the page names another. */
export function serviceRoot(): string {
  const field = document.getElementById("virizaOnlineServer") as HTMLInputElement | null;
  return (field?.value.trim() || location.origin).replace(/^ws/i, "http").replace(/\/$/, "");
}

/** Where the service's socket is. */
export function socketAddress(): string {
  return serviceRoot().replace(/^http/i, "ws");
}
