import { exposeToConsole } from "../../core/console-names";
import { randomBetween } from "../../core/values/random";
import { plainText } from "./plain-values";

/**
 * Removes all characters but Latin letters, digits, space and `_.-`, and cuts after 18. If none is left, makes up a
 * name.
 */
export function sanitizePilotName(name: unknown): string {
  const usable = plainText(name)
    .replace(/[^a-z0-9 _.-]/gi, "")
    .trim();
  return usable.slice(0, 18) || `Pilot-${Math.floor(randomBetween(1000, 10_000))}`;
}

exposeToConsole({ sanitizePilotName });
