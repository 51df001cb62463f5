/** Checks the structure of `app/game/`: which folder may import which, and that layers are named after their files. */
import { readdirSync, readFileSync } from "node:fs";
import { join, posix, sep } from "node:path";
import { fileURLToPath } from "node:url";
import { expect, test } from "vitest";
import { LAYERS } from "../app/game/core/layers.ts";

/** A folder may only import from the folders before it in this list. */
const FOLDERS = ["core", "engine", "combat", "progression", "ui", "online", "platforms"];
/** The subfolders of `combat` don't import from each other, only from this one. */
const SHARED = "combat/threats";
const GAME = fileURLToPath(new URL("../app/game", import.meta.url));
const IMPORT = /\b(?:from|import|module)\s*\(?\s*["'`](\.[^"'`]+)/g;

function mayImport(file: string, target: string): boolean {
  if (file.endsWith(".page.test.ts")) return true; // page tests run the whole game
  if (target.startsWith("../")) return !target.startsWith("../main");
  const [from = "", to = ""] = [file, target].map((path) => path.split("/")[0]);
  // The files directly in `app/game/` put the game together: they import everything, and only tests import them.
  if (!file.includes("/")) return true;
  if (!target.includes("/")) return file.endsWith(".test.ts");
  if (from !== to) return FOLDERS.includes(to) && FOLDERS.indexOf(to) < FOLDERS.indexOf(from);
  const subfolder = (path: string) => path.split("/").slice(0, 2).join("/");
  return from !== "combat" || [subfolder(file), SHARED].includes(subfolder(target));
}

/** Describes each forbidden import of a file. Paths are relative to `app/game/`. */
function violations(file: string, text: string): string[] {
  const [folder = ""] = file.split("/");
  if (file.includes("/") && !FOLDERS.includes(folder)) return [`${file}: "${folder}" is not in the list of folders`];
  return text.split("\n").flatMap((line, index) =>
    [...line.matchAll(IMPORT)].flatMap(([, path = ""]) => {
      const target = posix.join(posix.dirname(file), path);
      return mayImport(file, target) ? [] : [`${file}:${index + 1} may not import ${target}`];
    }),
  );
}

test.each([
  ["ui/hud/score.ts", 'import { run } from "../../core/state/run";', true],
  ["ui/hud/score.ts", 'import "./score.css";\nimport "../../../styles/tokens.css";', true],
  ["ui/hud/parts/score.ts", 'import { x } from "../digits";', true],
  ["ui/hud/score.ts", 'import { x } from "../menus/shop-page";', true],
  ["combat/threats/hits.page.test.ts", 'import "../../all-files";', true],
  ["combat/threats/hits.ts", 'import "../../all-files";', false],
  ["combat/threats/hits.ts", 'import {\n  x,\n} from "../weapons/heat";', false],
  ["combat/weapons/heat.ts", 'import { x } from "../threats/hits";', true],
  ["combat/weapons/heat.ts", 'import { x } from "../bosses/rigs";', false],
  ["core/state/run.ts", 'import type { Ship } from "../../combat/ships/ship";', false],
  ["core/state/run.ts", 'const menu = await import("../../ui/menus/menu");', false],
  ["core/state/run.ts", 'let ship: import("../../combat/ships/ship").Ship;', false],
  ["start-up.ts", 'import { x } from "./ui/menus/menu";', true],
  ["attic/box.ts", "", false],
])("%s with %j: allowed = %s", (file, text, isAllowed) => {
  expect(violations(file, text)).toHaveLength(isAllowed ? 0 : 1);
});

const files = readdirSync(GAME, { recursive: true, encoding: "utf8" })
  .filter((name) => name.endsWith(".ts"))
  .map((name) => name.split(sep).join("/"));
const textOf = (file: string) => readFileSync(join(GAME, file), "utf8");

test("no file imports from a folder above it", () => {
  expect(files.length).toBeGreaterThan(0);
  expect(files.flatMap((file) => violations(file, textOf(file)))).toEqual([]);
});

/** Finds where layers are added, except for examples in comments. */
const LAYER = /^(?! *\*).*\b(?:wrap|before|after)\(\s*[\w"]+,\s*"([\w-]+)"/gm;

/** A layer is named after its file or folder, or after both: `carrier-upgrades` is in `carrier/upgrades.ts`. */
function isNamedAfter(file: string, layer: string): boolean {
  const path = file.replace(".ts", "").split("/");
  const name = path.at(-1) ?? "";
  const isFolder = (start: string) => path.some((folder) => folder.startsWith(start));
  return path.includes(layer) || (layer.endsWith(`-${name}`) && isFolder(layer.slice(0, -name.length - 1)));
}

test("each layer in the list exists and is named after its file", () => {
  const layers = files
    .filter((file) => !file.endsWith(".test.ts"))
    .flatMap((file) => [...textOf(file).matchAll(LAYER)].map(([, layer = ""]) => [file, layer] as const));
  expect(layers.length).toBeGreaterThan(0);
  expect(layers.filter(([file, layer]) => !isNamedAfter(file, layer))).toEqual([]);
  const added = new Set(layers.map(([, layer]) => layer));
  expect(LAYERS.filter((layer) => !added.has(layer))).toEqual([]);
});
