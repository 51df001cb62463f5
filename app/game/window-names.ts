/**
 * Puts the game's state, tables and functions on the window under their own names, so that the console can read and
 * change them: `levelIndex`, `enemies`, `startGame()`, `advance(60)`. The desktop window's self-check and the browser
 * tests use them, too. Game code doesn't.
 */

import { consoleNames } from "./core/console-names";
import { advance, simulationSteps } from "./core/loop/frame-loop";
import { operationNames, ops } from "./core/operations";
import { progress } from "./core/state/progress";
import { run } from "./core/state/run";
import { stage } from "./core/state/stage";
import * as tables from "./core/tables";
import * as constants from "./core/tables/constants";

/** Names that the browser's window already uses. */
const reserved = new Set(["frame", "name", "top", "self", "status"]);

/** Other names under which the console finds some operations. */
const CONSOLE_ALIASES: Record<string, keyof typeof ops> = {
  deckCards: "menuCards",
  deckFrame: "menuFrame",
  deckPageNote: "menuPageNote",
  deckTools: "menuTools",
  openDeckPage: "openMenuPage",
  isGuest: "isSquadClient",
  isInCompany: "isFlyingWithSquad",
};

export function publishNamesOnWindow(): void {
  const target = window;
  mirror(target, run);
  mirror(target, stage);
  for (const name of operationNames()) {
    if (!reserved.has(name)) mirrorKey(target, ops, name);
  }
  for (const [name, operation] of Object.entries(CONSOLE_ALIASES)) {
    Object.defineProperty(target, name, { configurable: true, get: () => ops[operation] });
  }
  for (const [name, value] of Object.entries(consoleNames)) {
    if (!reserved.has(name)) Object.defineProperty(target, name, { value, configurable: true, writable: true });
  }
  for (const [name, value] of Object.entries({ ...constants, ...tables })) {
    if (/^[A-Z]/.test(name)) Object.defineProperty(target, name, { value, configurable: true, writable: true });
  }
  Object.defineProperty(target, "progress", { value: progress, configurable: true });
  Object.defineProperty(target, "advance", { value: advance, configurable: true });
  Object.defineProperty(target, "simulationSteps", { get: simulationSteps, configurable: true });
}

function mirror(target: object, source: object): void {
  for (const key of Object.keys(source)) mirrorKey(target, source, key);
}

function mirrorKey(target: object, source: object, key: string): void {
  const owner = source as Record<string, unknown>;
  Object.defineProperty(target, key, {
    configurable: true,
    get: () => owner[key],
    set: (value) => {
      owner[key] = value;
    },
  });
}
