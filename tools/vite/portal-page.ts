/**
 * Adds the portal's SDK and the address of the online service to the page of a portal build, which is hosted by the
 * portal. `npm run build crazygames` and `npm run build y8` make such builds.
 */
import type { Plugin } from "vite";
import { GAME_SITE } from "../../app/game/core/browser/service-address.ts";

const PORTALS = ["crazygames", "y8"];

/** Whether a Vite mode is that of a portal build. */
export const isPortal = (mode: string) => PORTALS.includes(mode);

export function portalPage(): Plugin {
  let kit = "";
  let service = "";
  return {
    name: "kalvion:portal-page",
    apply: (_, { command, mode }) => command === "build" && isPortal(mode),
    configResolved({ env, mode }) {
      // The portal's SDK. Builds for upload must set its address.
      kit = env.VITE_PORTAL_KIT || `https://kit.${mode}.example/kit.js`;
      service = new URL(env.VITE_GAME_SITE || GAME_SITE).origin;
      for (const address of [kit, service]) {
        if (!address.startsWith("https://"))
          throw new Error(`Portal pages can only load from https addresses, not from ${address}.`);
      }
    },
    transformIndexHtml: (html) => ({
      html: html.replace("<body>", `<body>\n    <input id="virizaOnlineServer" type="hidden" value="${service}" />`),
      // Async: it may load late or never, and the game doesn't wait for it.
      tags: [{ tag: "script", attrs: { id: "portalKit", src: kit, async: true }, injectTo: "head" }],
    }),
  };
}
