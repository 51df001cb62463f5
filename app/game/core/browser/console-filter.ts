/** Keeps the console readable by dropping repeated warnings and "… active" messages of modules. */
import { clock } from "../loop/clock";

const announcement = /Drovanne .* active:/i;

function textOf(value: unknown): string {
  if (typeof value === "string") return value;
  try {
    const message = (value as { message?: unknown } | null)?.message;
    if (typeof message === "string") return message;
    return JSON.stringify(value) ?? "";
  } catch {
    return String(value);
  }
}

function isAnnouncement(parts: readonly unknown[]): boolean {
  return announcement.test(parts.map(textOf).join(" "));
}

/** The same warning is shown at most once in this time. Only its first characters are compared. */
const REPEAT_MS = 2500;
const COMPARED_LENGTH = 180;
const MAX_REMEMBERED = 200;

/** When each warning was last shown. */
const shownAt = new Map<string, number>();

function isRepeated(parts: readonly unknown[]): boolean {
  const key = parts.map(textOf).join(" ").slice(0, COMPARED_LENGTH);
  const now = clock.now();
  if (now - (shownAt.get(key) ?? Number.NEGATIVE_INFINITY) < REPEAT_MS) return true;
  if (shownAt.size > MAX_REMEMBERED) shownAt.clear();
  shownAt.set(key, now);
  return false;
}

/** Filters `console.info` and `console.warn`. */
export function installConsoleFilter(target: Pick<Console, "info" | "warn"> = console): void {
  for (const output of ["info", "warn"] as const) {
    const original = target[output];
    target[output] = (...parts: unknown[]): void => {
      if (isAnnouncement(parts) || (output === "warn" && isRepeated(parts))) return;
      original.apply(target, parts);
    };
  }
}
