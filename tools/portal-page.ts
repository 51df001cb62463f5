/**
 * What the page has in a portal's build alone: the portal's own kit in its head, and the way to the online service, since
 * the page stands on the portal's host. Such a build is made by `npm run build crazygames` or `npm run build y8`.
 */
import type { Plugin } from "vite";
import { GAME_SITE } from "../app/game/core/browser/service-address.ts";

const PORTALS = ["crazygames", "y8"];

/** Whether a build's mode is that of a portal. */
export const isPortal = (mode: string) => PORTALS.includes(mode);

/** The kit's address belongs to the portal; a build for uploading is told it by `VITE_PORTAL_KIT`. */
const kitAddress = (portal: string, address?: string) => address || `https://kit.${portal}.example/kit.js`;

export function portalPage(): Plugin {
  let kit = "";
  let service = "";
  return {
    name: "kalvion:portal-page",
    apply: (_, { command, mode }) => command === "build" && isPortal(mode),
    configResolved({ env, mode }) {
      kit = kitAddress(mode, env.VITE_PORTAL_KIT);
      service = new URL(env.VITE_GAME_SITE || GAME_SITE).origin;
      for (const address of [kit, service]) {
        if (!address.startsWith("https://")) throw new Error(`A portal's page loads by https alone, not ${address}.`);
      }
    },
    transformIndexHtml: (html) => ({
      html: html.replace("<body>", `<body>\n    <input id="virizaOnlineServer" type="hidden" value="${service}" />`),
      // It may come late or never: the game does not wait for it.
      tags: [{ tag: "script", attrs: { id: "portalKit", src: kit, async: true }, injectTo: "head" }],
    }),
  };
}
