/** Where the online service is: every address of it comes from here. */

/** The game's public site; a build for another one is told by `VITE_GAME_SITE`. */
export const GAME_SITE: string = import.meta.env?.VITE_GAME_SITE || "https://kalvion.example/";

/** The service's root: the page's own origin, unless a field `virizaOnlineServer` on the page names another. */
export function serviceRoot(): string {
  const field = document.getElementById("virizaOnlineServer") as HTMLInputElement | null;
  return (field?.value.trim() || location.origin).replace(/^ws/i, "http").replace(/\/$/, "");
}

/** Where the service's socket is. */
export function socketAddress(): string {
  return serviceRoot().replace(/^http/i, "ws");
}
