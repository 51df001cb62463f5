/** The version of the game that is served, so that open pages notice a newer one. */
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { Routes } from "../router.ts";

/** `folder` contains the built page. During development there is none, and the version is empty. */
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
