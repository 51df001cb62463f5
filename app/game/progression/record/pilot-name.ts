/** The rule for pilot names: Latin letters, digits, space, underscore, period and hyphen, at most 18. */

import { exposeToConsole } from "../../core/console-names";
import { randomBetween } from "../../core/values/random";
import { plainText } from "./plain-values";

/** The pilot-name rule; an empty name gets a number. */
export function sanitizePilotName(name: unknown): string {
  const usable = plainText(name)
    .replace(/[^a-z0-9 _.-]/gi, "")
    .trim();
  return usable.slice(0, 18) || `Pilot-${Math.floor(randomBetween(1000, 10_000))}`;
}

exposeToConsole({ sanitizePilotName });
