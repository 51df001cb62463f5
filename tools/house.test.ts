/**
 * Keeps the house in order: a room of `app/game/` imports from itself and from the floors below it, and a layer is named
 * for the file or the folder that adds it.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join, posix, sep } from "node:path";
import { fileURLToPath } from "node:url";
import { expect, test } from "vitest";
import { LAYERS } from "../app/game/core/layers.ts";

/**
 * The position of a row is its floor, so the order carries the rule: a room may import from rows
 * above its own in this list, but not from a neighbour in the same row. So `hud` (5) may use
 * `core` (0), while `scene` may not use `audio`, both being 1.
 */
const FLOORS = [
  ["core"],
  ["progress", "scene", "effects", "audio"],
  ["combat"],
  ["weapons", "abilities", "ships", "flight", "meteors", "bosses", "carrier"],
  ["run", "balance", "campaign", "twists", "modes", "pilot"],
  ["menus", "hud", "story", "online", "builds"],
];
const GAME = fileURLToPath(new URL("../app/game", import.meta.url));
/**
 * Only paths that begin with a dot are captured, so packages pass unseen. An import spread over
 * several lines is caught on the line that holds its `from`.
 */
const IMPORT = /\b(?:from|import|module)\s*\(?\s*["'`](\.[^"'`]+)/g;

/** Says what is wrong with each import of a file; paths are relative to `app/game/`. */
function offences(file: string, text: string): string[] {
  // A file directly in `app/game/` yields its own name as the room and is reported, which is why
  // `rooms.ts` is left out of `files`.
  const [room = ""] = file.split("/");
  const floorOf = (name: string) => FLOORS.findIndex((rooms) => rooms.includes(name));
  if (floorOf(room) < 0) return [`${file}: "${room}" is no room of the house`];

  return text.split("\n").flatMap((line, index) =>
    [...line.matchAll(IMPORT)].flatMap(([, path = ""]) => {
      // For `hud/score.ts`, `../core/run` becomes `core/run` and `../../styles/tokens.css` becomes
      // `../styles/tokens.css`, whose first part `..` means outside the game.
      const target = posix.join(posix.dirname(file), path);
      const [other = ""] = target.split("/");
      // These two load everything, so tests alone may import them. Without this case `../main`
      // would pass as a path outside the game.
      const isWholeGame = /^(\.\.\/main|rooms)(\.ts)?$/.test(target);
      const allowed = isWholeGame ? file.endsWith(".test.ts") : other === ".." || other === room;
      // An unknown room has floor -1, lower than every real one, so it must be ruled out before
      // the comparison.
      if (allowed || (!isWholeGame && floorOf(other) >= 0 && floorOf(other) < floorOf(room))) return [];
      return [`${file}:${index + 1} may not import ${target}`];
    }),
  );
}

test.each([
  ["hud/score.ts", 'import { run } from "../core/run";', true],
  ["hud/score.ts", 'import "./score.css";\nimport "../../styles/tokens.css";', true],
  ["hud/parts/score.ts", 'import { x } from "../digits";', true],
  ["combat/hits.page.test.ts", 'import "../rooms";', true],
  ["combat/hits.ts", 'import "../rooms";', false],
  ["combat/hits.ts", 'import {\n  x,\n} from "../weapons/heat";', false],
  ["weapons/heat.ts", 'import { x } from "../combat/hits";', true],
  ["core/run.ts", 'import type { Ship } from "../ships/ship";', false],
  ["core/run.ts", 'const menu = await import("../menus");', false],
  ["core/run.ts", 'let ship: import("../ships/ship").Ship;', false],
  ["attic/box.ts", "", false],
])("%s with %j: %s", (file, text, fine) => {
  expect(offences(file, text)).toHaveLength(fine ? 0 : 1);
});

/**
 * `offences` and `leadsTo` split at "/", so the separators of the platform are replaced first.
 */
const files = readdirSync(GAME, { recursive: true, encoding: "utf8" })
  .filter((name) => name.endsWith(".ts") && name !== "rooms.ts")
  .map((name) => name.split(sep).join("/"));
const textOf = (file: string) => readFileSync(join(GAME, file), "utf8");

test("every file keeps to its floor", () => {
  // With no files found, the next expectation would pass without checking anything.
  expect(files.length).toBeGreaterThan(0);
  expect(files.flatMap((file) => offences(file, textOf(file)))).toEqual([]);
});

const LAYER = /\b(?:wrap|before|after)\(\s*[\w"]+,\s*"([\w-]+)"/g;

/** Whether a layer leads to its file: by the names on the way there, or by the file's own behind that of its room. */
function leadsTo(file: string, layer: string): boolean {
  const way = file.replace(".ts", "").split("/");
  const [room = "", name = ""] = [way[0], way.at(-1)];
  // For `weapons/heat.ts` the names `weapons`, `heat` and `weapon-heat` all lead there: cutting
  // `-heat` off the last leaves `weapon`, with which the room's name starts.
  return way.includes(layer) || (layer.endsWith(`-${name}`) && room.startsWith(layer.slice(0, -name.length - 1)));
}

test("the name of a layer leads to its file, and each has one", () => {
  const layers = files
    .filter((file) => !file.endsWith(".test.ts"))
    .flatMap((file) => [...textOf(file).matchAll(LAYER)].map(([, layer = ""]) => [file, layer] as const));
  expect(layers.length).toBeGreaterThan(0);
  expect(layers.filter(([file, layer]) => !leadsTo(file, layer))).toEqual([]);
  // The other direction: a name in `LAYERS` that no file adds is reported too.
  const added = new Set(layers.map(([, layer]) => layer));
  expect(LAYERS.filter((layer) => !added.has(layer))).toEqual([]);
});
