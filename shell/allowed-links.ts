/** The websites whose links the game may open in the system's browser. */
import { GAME_SITE } from "../app/game/core/browser/service-address.ts";

/** Payment and store pages, and the game's own sites. Subdomains are included. */
const SITES = process.env.KALVION_LINK_SITES?.split(/[\s,]+/).filter(Boolean) ?? [
  "payments.example",
  "storefront.example",
  new URL(process.env.VITE_GAME_SITE || GAME_SITE).hostname.replace(/^www\./, ""),
  "kalvion.example",
  "drovanne.example",
  "viriza.example",
];

export function isAllowedExternalUrl(link: unknown, sites: readonly string[] = SITES): link is string {
  if (typeof link !== "string" || !URL.canParse(link)) return false;
  const { protocol, hostname } = new URL(link);
  return protocol === "https:" && sites.some((site) => hostname === site || hostname.endsWith(`.${site}`));
}
