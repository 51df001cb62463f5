/** What the page may load and whom it may ask: a text that slips into it as markup can fetch and send nothing. */
import type { Plugin } from "vite";
import { GAME_SITE } from "../app/game/core/browser/service-address.ts";
import { isPortal } from "./portal-page.ts";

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

/** A portal's kit brings ads from wherever it likes, and they bring scripts of their own. */
const SOURCES_IN_PORTALS = {
  "default-src": "'self' https: wss: data: blob: 'unsafe-inline' 'unsafe-eval'",
  "object-src": "'none'",
  "base-uri": "'none'",
};

const policyOf = (sources: Record<string, string>) =>
  Object.entries(sources)
    .map(([what, from]) => `${what} ${from}`)
    .join("; ");

/** A service on the player's own machine, which a field `virizaOnlineServer` on the page may name. */
const OWN_SERVICE = ["http://localhost:8787", "http://127.0.0.1:8787", "ws://127.0.0.1:8787"];

/** `site` is the game's website; its service answers there, for pages that stand elsewhere. */
function contentPolicy(site: string): string {
  const host = new URL(site).host.replace(/^www\./, "");
  const service = ["https", "wss"].flatMap((scheme) => [`${scheme}://${host}`, `${scheme}://www.${host}`]);
  return policyOf({ ...SOURCES, "connect-src": ["'self'", ...service, ...OWN_SERVICE].join(" ") });
}

export function declarePolicy(): Plugin {
  let policy = "";
  return {
    name: "kalvion:content-policy",
    configResolved({ env, mode }) {
      policy = isPortal(mode) ? policyOf(SOURCES_IN_PORTALS) : contentPolicy(env.VITE_GAME_SITE || GAME_SITE);
    },
    transformIndexHtml: () => [
      {
        tag: "meta",
        attrs: { "http-equiv": "Content-Security-Policy", content: policy },
        injectTo: "head-prepend",
      },
    ],
  };
}
