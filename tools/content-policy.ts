/** What the page may load and whom it may ask: a text that slips into it as markup can fetch and send nothing. */
import type { Plugin } from "vite";
import { GAME_SITE } from "../app/game/core/service-address.ts";

/** What has no row comes from the page's own origin. */
const SOURCES = {
  "default-src": "'self'",
  "script-src": "'self'",
  "style-src": "'self' 'unsafe-inline'",
  "img-src": "'self' data: blob:",
  "media-src": "'self' data: blob:",
  "font-src": "'self' data: blob:",
  "object-src": "'none'",
  "frame-src": "'none'",
  "base-uri": "'none'",
};

/** `site` is the game's website; its service answers there, for pages that stand elsewhere. */
function contentPolicy(site: string): string {
  const host = new URL(site).host.replace(/^www\./, "");
  const service = ["https", "wss"].flatMap((scheme) => [`${scheme}://${host}`, `${scheme}://www.${host}`]);
  const rows = Object.entries({ ...SOURCES, "connect-src": ["'self'", ...service].join(" ") });
  return rows.map(([what, from]) => `${what} ${from}`).join("; ");
}

export function declarePolicy(): Plugin {
  let site = GAME_SITE;
  return {
    name: "kalvion:content-policy",
    configResolved({ env }) {
      site = env.VITE_GAME_SITE || GAME_SITE;
    },
    transformIndexHtml: () => [
      {
        tag: "meta",
        attrs: { "http-equiv": "Content-Security-Policy", content: contentPolicy(site) },
        injectTo: "head-prepend",
      },
    ],
  };
}
