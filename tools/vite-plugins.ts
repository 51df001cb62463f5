/** What the game adds to Vite: the online service in its servers, and the files beside the bundle in a build. */
import { cpSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, gzip } from "node:zlib";
import type { Plugin } from "vite";
import { createService, pathInGame } from "../service/service.ts";
import { isPortal } from "./portal-page.ts";

/** Answers `/api/` in Vite's own servers, as the real server does. Without a folder its data last as long as the process. */
export function onlineService(folder?: string, database?: string): Plugin {
  return {
    name: "kalvion:online-service",
    async configureServer({ httpServer, middlewares }) {
      if (!httpServer) return; // a server without a port, which no page asks
      const dataDir = folder ?? mkdtempSync(join(tmpdir(), "kalvion-data-"));
      if (!folder) process.once("exit", () => rmSync(dataDir, { recursive: true, force: true }));
      const service = await createService({ dataDir, database });
      service.attach(httpServer as import("node:http").Server);
      middlewares.use((request, response, next) => {
        request.url = pathInGame(request.url);
        service.handle(request, response).then((answered) => answered || next(), next);
      });
      httpServer.once("close", () => service.close());
    },
  };
}

/** What the page soon asks for is fetched at once: the letters of its title, and the game itself, which its way in starts. */
export function fetchEarly(): Plugin {
  const wanted = [
    { name: /\/start-[^/]+\.js$/, attrs: { rel: "modulepreload" } },
    { name: /\/tektur-latin-700-normal-[^/]+\.woff2$/, attrs: { rel: "preload", as: "font", type: "font/woff2" } },
  ];
  return {
    name: "kalvion:fetch-early",
    apply: "build",
    transformIndexHtml: {
      order: "post",
      handler: (_html, { path, bundle = {} }) =>
        (path === "/index.html" ? wanted : []).map(({ name, attrs }) => {
          const file = Object.keys(bundle).find((known) => name.test(`/${known}`));
          if (!file) throw new Error(`The build has no file like ${name}.`);
          return { tag: "link", attrs: { ...attrs, crossorigin: true, href: `./${file}` }, injectTo: "head" };
        }),
    },
  };
}

const TEXTS = /\.(html|js|css|svg|json|txt|glb|dae|obj)$/;

/**
 * Copies `assets/` into the build as it is, and leaves compressed copies beside each text for our server to send.
 * Browsers take the smaller one, `.br`, only over a secure line. Portals compress for themselves.
 */
export function besideTheBundle(): Plugin {
  let from = "";
  let to = "";
  let isOurs = true;
  return {
    name: "kalvion:beside-the-bundle",
    apply: "build",
    configResolved({ root, build, mode }) {
      isOurs = !isPortal(mode);
      from = join(root, "assets");
      to = join(root, build.outDir);
    },
    async closeBundle() {
      if (existsSync(from)) cpSync(from, join(to, "assets"), { recursive: true });
      if (!isOurs) return;
      const texts = readdirSync(to, { recursive: true, encoding: "utf8" }).filter((name) => TEXTS.test(name));
      await Promise.all(
        texts.map(async (name) => {
          const text = readFileSync(join(to, name));
          writeFileSync(join(to, `${name}.gz`), await promisify(gzip)(text, { level: 9 }));
          writeFileSync(join(to, `${name}.br`), await promisify(brotliCompress)(text));
        }),
      );
    },
  };
}
