/** Vite plugins: the online service in the dev server, and the assets, preloads and compressed copies in a build. */
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, gzip } from "node:zlib";
import type { Plugin } from "vite";
import { createService, pathInGame } from "../../service/service.ts";
import { isPortal } from "./portal-page.ts";

/** Runs the online service inside Vite's server. Without a `folder`, its data is deleted when the process ends. */
export function onlineService(folder?: string, database?: string): Plugin {
  return {
    name: "kalvion:online-service",
    async configureServer({ httpServer, middlewares }) {
      if (!httpServer) return; // Vite runs in middleware mode, without a port
      const dataDir = folder ?? mkdtempSync(join(tmpdir(), "kalvion-data-"));
      if (!folder) process.once("exit", () => rmSync(dataDir, { recursive: true, force: true }));
      const service = await createService({ dataDir, database });
      service.attach(httpServer as import("node:http").Server);
      middlewares.use((request, response, next) => {
        request.url = pathInGame(request.url);
        if (!service.handle(request, response)) next();
      });
      httpServer.once("close", () => service.close());
    },
  };
}

/** Preloads what the page needs soon: the title's font, and the game's main script, which is imported dynamically. */
export function fetchEarly(): Plugin {
  const preloads = [
    { name: /\/start-[^/]+\.js$/, attrs: { rel: "modulepreload" } },
    { name: /\/tektur-latin-700-normal-[^/]+\.woff2$/, attrs: { rel: "preload", as: "font", type: "font/woff2" } },
  ];
  return {
    name: "kalvion:fetch-early",
    apply: "build",
    transformIndexHtml: {
      order: "post",
      handler: (_html, { path, bundle = {} }) =>
        (path === "/index.html" ? preloads : []).map(({ name, attrs }) => {
          const file = Object.keys(bundle).find((known) => name.test(`/${known}`));
          if (!file) throw new Error(`The build has no file like ${name}.`);
          return { tag: "link", attrs: { ...attrs, crossorigin: true, href: `./${file}` }, injectTo: "head" };
        }),
    },
  };
}

const TEXTS = /\.(html|js|css|svg|json|txt|glb|dae|obj)$/;

/**
 * Copies `assets/` into the build, and adds compressed copies of all text files for our server. Browsers only accept
 * the smaller one, `.br`, over https. Portals compress files themselves.
 */
export function copyAssets(): Plugin {
  let from = "";
  let to = "";
  let isOurs = true;
  return {
    name: "kalvion:copy-assets",
    apply: "build",
    configResolved({ root, build, mode }) {
      isOurs = !isPortal(mode);
      from = join(root, "assets");
      to = join(root, build.outDir);
    },
    async closeBundle() {
      cpSync(from, join(to, "assets"), { recursive: true });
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
