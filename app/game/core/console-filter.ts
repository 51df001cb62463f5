/** Keeps start-up announcements of single modules out of the console; warnings, errors and logs pass. */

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
export function isAnnouncement(parts: readonly unknown[]): boolean {
  return announcement.test(parts.map(textOf).join(" "));
}

const marked = new WeakSet<object>();

/** Installs the filter once on the informational and the warning output. */
export function installConsoleFilter(target: Pick<Console, "info" | "warn"> = console): void {
  for (const output of ["info", "warn"] as const) {
    const kept = target[output];
    if (typeof kept !== "function" || marked.has(kept)) continue;
    const filtered = (...parts: unknown[]): void => {
      if (!isAnnouncement(parts)) kept.apply(target, parts);
    };
    marked.add(filtered);
    target[output] = filtered;
  }
}
