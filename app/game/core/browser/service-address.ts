/** The addresses of the online service and of the game's website. */

/** Whether the build knows the game's website, which is set with `VITE_GAME_SITE`. */
const HAS_GAME_SITE = Boolean(import.meta.env?.VITE_GAME_SITE);
export const GAME_SITE: string = import.meta.env?.VITE_GAME_SITE || "https://kalvion.example/";

/** Where players can donate, set with `VITE_DONATION_PAGE`. Empty if there is no such page. */
export const DONATION_PAGE: string = import.meta.env?.VITE_DONATION_PAGE || "";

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
 * Whether other devices can reach this page's service. The desktop window's own service is only reachable from within
 * the window.
 */
export const hasPublicService = () => !globalThis.virizaShell || HAS_GAME_SITE;

/** Where others can play the game: its website, or else the address at which this page was opened. May be empty. */
export function publicAddress(): string {
  if (HAS_GAME_SITE) return GAME_SITE;
  return hasPublicService() && location.protocol.startsWith("http") ? location.origin : "";
}

/**
 * The base address of the service. Usually that is the server of this page, but storefronts and apps only host the
 * page, so there it is the game's website. The desktop window also uses that if it is known. An input field
 * `virizaOnlineServer` on the page overrides both.
 */
export function serviceRoot(): string {
  const field = document.getElementById("virizaOnlineServer") as HTMLInputElement | null;
  const isServedByService =
    location.origin.startsWith("http") && !isOnStorefront() && !(globalThis.virizaShell && HAS_GAME_SITE);
  const address = field?.value.trim() || (isServedByService ? location.origin : new URL(GAME_SITE).origin);
  return address.replace(/^wss:/i, "https:").replace(/^ws:/i, "http:").replace(/\/$/, "");
}

/** The address for WebSockets. */
export function socketAddress(): string {
  return serviceRoot().replace(/^http/i, "ws");
}
