/** The addresses of the online service and of the game's website. */

/** The game's website. Set `VITE_GAME_SITE` to build for another one. */
export const GAME_SITE: string = import.meta.env?.VITE_GAME_SITE || "https://kalvion.example/";

/** Where players can donate. Set `VITE_DONATION_PAGE` for another page. */
export const DONATION_PAGE: string = import.meta.env?.VITE_DONATION_PAGE || "https://storefront.example/kalvion/donate";

/** Hosts of a storefront that embeds the game. Set `VITE_STOREFRONT_HOSTS` for others. */
const STOREFRONT_HOSTS: string = import.meta.env?.VITE_STOREFRONT_HOSTS || "storefront.example";

const isUnder = (host: string, site: string) => `.${host}`.endsWith(`.${site}`);

/** Whether a host is the game's website or one of its subdomains. */
export function isOnGameSite(host = location.hostname, site = GAME_SITE): boolean {
  return isUnder(host, new URL(site).hostname);
}

export function isOnStorefront(): boolean {
  return STOREFRONT_HOSTS.split(/[\s,]+/).some((site) => isUnder(location.hostname, site));
}

/**
 * The base address of the service. Usually that is the server of this page, but storefronts and apps only host the
 * page, so there it is the game's website. An input field `virizaOnlineServer` on the page overrides both.
 */
export function serviceRoot(): string {
  const field = document.getElementById("virizaOnlineServer") as HTMLInputElement | null;
  const isServedByService = location.origin.startsWith("http") && !isOnStorefront();
  const address = field?.value.trim() || (isServedByService ? location.origin : new URL(GAME_SITE).origin);
  return address.replace(/^wss:/i, "https:").replace(/^ws:/i, "http:").replace(/\/$/, "");
}

/** The address for WebSockets. */
export function socketAddress(): string {
  return serviceRoot().replace(/^http/i, "ws");
}
