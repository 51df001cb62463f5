/** Keeps the console readable: modules that only say that they are there stay out, and so does a warning that repeats itself. */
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

/** Whether a message is only a module saying that it is there. */
function isAnnouncement(parts: readonly unknown[]): boolean {
  return announcement.test(parts.map(textOf).join(" "));
}

/** The same warning passes once in so many ms; only its beginning is compared. */
const REPEAT_MS = 2500;
const COMPARED = 180;
const MOST_KNOWN = 200;

/** When each warning passed last. */
const passedAt = new Map<string, number>();

function isRepeated(parts: readonly unknown[]): boolean {
  const key = parts.map(textOf).join(" ").slice(0, COMPARED);
  const now = clock.now();
  if (now - (passedAt.get(key) ?? Number.NEGATIVE_INFINITY) < REPEAT_MS) return true;
  if (passedAt.size > MOST_KNOWN) passedAt.clear();
  passedAt.set(key, now);
  return false;
}

const marked = new WeakSet<object>();

/** Installs the filter once on the informational and the warning output. */
export function installConsoleFilter(target: Pick<Console, "info" | "warn"> = console): void {
  for (const output of ["info", "warn"] as const) {
    const kept = target[output];
    if (typeof kept !== "function" || marked.has(kept)) continue;
    const filtered = (...parts: unknown[]): void => {
      if (isAnnouncement(parts) || (output === "warn" && isRepeated(parts))) return;
      kept.apply(target, parts);
    };
    marked.add(filtered);
    target[output] = filtered;
  }
}
