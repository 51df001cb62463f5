/** Checks the structure of `app/game/`: which folder may import which, and that a layer's name leads to its file. */
import { readdirSync, readFileSync } from "node:fs";
import { join, posix, sep } from "node:path";
import { fileURLToPath } from "node:url";
import { expect, test } from "vitest";
import { LAYERS } from "../app/game/core/layers.ts";

/** A folder imports from those before it in this list. */
const FOLDERS = ["core", "engine", "combat", "progression", "ui", "online", "platforms"];
/** The parts of the fight don't import each other; what they share lies here. */
const SHARED = "combat/threats";
const GAME = fileURLToPath(new URL("../app/game", import.meta.url));
const IMPORT = /\b(?:from|import|module)\s*\(?\s*["'`](\.[^"'`]+)/g;

function mayImport(file: string, target: string): boolean {
  if (file.endsWith(".page.test.ts")) return true; // it plays the whole game
  if (target.startsWith("../")) return !target.startsWith("../main");
  const [from = "", to = ""] = [file, target].map((path) => path.split("/")[0]);
  // The files beside the folders put the game together: they import all, and only tests import them.
  if (!file.includes("/")) return true;
  if (!target.includes("/")) return file.endsWith(".test.ts");
  if (from !== to) return FOLDERS.includes(to) && FOLDERS.indexOf(to) < FOLDERS.indexOf(from);
  const subfolder = (path: string) => path.split("/").slice(0, 2).join("/");
  return from !== "combat" || [subfolder(file), SHARED].includes(subfolder(target));
}

/** Says what is wrong with each import of a file; paths are relative to `app/game/`. */
function offences(file: string, text: string): string[] {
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
])("%s with %j: %s", (file, text, fine) => {
  expect(offences(file, text)).toHaveLength(fine ? 0 : 1);
});

const files = readdirSync(GAME, { recursive: true, encoding: "utf8" })
  .filter((name) => name.endsWith(".ts"))
  .map((name) => name.split(sep).join("/"));
const textOf = (file: string) => readFileSync(join(GAME, file), "utf8");

test("every file keeps to its floor", () => {
  expect(files.length).toBeGreaterThan(0);
  expect(files.flatMap((file) => offences(file, textOf(file)))).toEqual([]);
});

const LAYER = /\b(?:wrap|before|after)\(\s*[\w"]+,\s*"([\w-]+)"/g;

/** A layer has the name of its file or folder, or that of its file behind a folder's: `carrier-wounds`. */
function leadsTo(file: string, layer: string): boolean {
  const path = file.replace(".ts", "").split("/");
  const name = path.at(-1) ?? "";
  const isFolder = (start: string) => path.some((folder) => folder.startsWith(start));
  return path.includes(layer) || (layer.endsWith(`-${name}`) && isFolder(layer.slice(0, -name.length - 1)));
}

test("the name of a layer leads to its file, and each has one", () => {
  const layers = files
    .filter((file) => !file.endsWith(".test.ts"))
    .flatMap((file) => [...textOf(file).matchAll(LAYER)].map(([, layer = ""]) => [file, layer] as const));
  expect(layers.length).toBeGreaterThan(0);
  expect(layers.filter(([file, layer]) => !leadsTo(file, layer))).toEqual([]);
  const added = new Set(layers.map(([, layer]) => layer));
  expect(LAYERS.filter((layer) => !added.has(layer))).toEqual([]);
});
