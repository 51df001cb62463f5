/** Where the online service is: every address of it comes from here. */

/** The game's public site. */
export const GAME_SITE = "https://kalvion.example/";

/** The service's root: the page's own origin, unless a field `virizaOnlineServer` on the page names another. */
export function serviceRoot(): string {
  const field = document.getElementById("virizaOnlineServer") as HTMLInputElement | null;
  return (field?.value.trim() || location.origin).replace(/^ws/i, "http").replace(/\/$/, "");
}
