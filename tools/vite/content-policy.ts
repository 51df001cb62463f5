/** The page's content security policy: even if text were injected as markup, it couldn't load or send anything. */
import { createHash } from "node:crypto";
import type { Plugin } from "vite";
import { GAME_SITE } from "../../app/game/core/browser/service-address.ts";
import { isPortal } from "./portal-page.ts";

/** Anything without its own row may only come from the page's origin. */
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

/** A portal's SDK loads ads from any host, and these have scripts of their own. */
const SOURCES_IN_PORTALS = {
  "default-src": "'self' https: wss: data: blob: 'unsafe-inline' 'unsafe-eval'",
  "object-src": "'none'",
  "base-uri": "'none'",
};

const policyOf = (sources: Record<string, string>) =>
  Object.entries(sources)
    .map(([what, from]) => `${what} ${from}`)
    .join("; ");

/** An online service on the player's own machine, which the page's field `virizaOnlineServer` can select. */
const OWN_SERVICE = ["http://localhost:8787", "http://127.0.0.1:8787", "ws://127.0.0.1:8787"];

/** The sources that allow a page's inline scripts, and no others. */
const inlineScripts = (html: string) =>
  [...html.matchAll(/<script>(.*?)<\/script>/gs)].map(
    ([, script = ""]) => ` 'sha256-${createHash("sha256").update(script).digest("base64")}'`,
  );

/** `site` is the game's website, which also hosts the online service for pages on other hosts. */
function contentPolicy(site: string, html: string): string {
  const host = new URL(site).host.replace(/^www\./, "");
  const service = ["https", "wss"].flatMap((scheme) => [`${scheme}://${host}`, `${scheme}://www.${host}`]);
  const scripts = SOURCES["script-src"] + inlineScripts(html).join("");
  return policyOf({
    ...SOURCES,
    "script-src": scripts,
    "connect-src": ["'self'", ...service, ...OWN_SERVICE].join(" "),
  });
}

export function declarePolicy(): Plugin {
  let policyFor: (html: string) => string;
  return {
    name: "kalvion:content-policy",
    configResolved({ env, mode }) {
      const site = env.VITE_GAME_SITE || GAME_SITE;
      if (!/^https?:\/\//.test(site)) throw new Error(`VITE_GAME_SITE must begin with "https://", not "${site}".`);
      policyFor = (html) => (isPortal(mode) ? policyOf(SOURCES_IN_PORTALS) : contentPolicy(site, html));
    },
    transformIndexHtml: (html) => [
      {
        tag: "meta",
        attrs: { "http-equiv": "Content-Security-Policy", content: policyFor(html) },
        injectTo: "head-prepend",
      },
    ],
  };
}
