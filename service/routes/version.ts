/** Tells which build of the game is served, so that pages that are open learn of a newer one. */
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { Routes } from "../router.ts";

/** `folder` holds the built page; during development there is none, and no build to tell of. */
export function versionRoutes(folder?: string): Routes {
  return {
    "GET /api/version": async () => {
      const page = folder ? await readFile(join(folder, "index.html"), "utf8").catch(() => "") : "";
      return {
        version: /<meta name="viriza-version" content="([\d.]+)"/.exec(page)?.[1] ?? "",
        build: /game\/bundle-[0-9a-f]{10}\.js/.exec(page)?.[0] ?? "",
      };
    },
  };
}
