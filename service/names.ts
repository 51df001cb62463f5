/** The rules for pilot names. */

/** Removes characters that pilot names can't have. Both signing up and signing in use this. */
export function cleanName(name: unknown): string {
  const text = typeof name === "string" ? name : "";
  return text
    .replace(/[^a-z0-9 _.-]/gi, "")
    .replace(/ +/g, " ")
    .trim()
    .slice(0, 18)
    .trim();
}

/** Whether a clean name has at least two letters or digits. */
export function isReadable(name: string): boolean {
  return name.replace(/[ _.-]/g, "").length >= 2;
}

/**
 * SQL for what a name looks like at a glance: "Ace", "ACE." and "A-ce" look the same, and so do I, l and 1, or O and 0.
 * The table `accounts` has an index on exactly this expression.
 */
export const looksOf = (name: string) =>
  `lower(${[..." _.-"].reduce(
    (sql, mark) => `replace(${sql}, '${mark}', '')`,
    `replace(replace(replace(${name}, 'I', 'l'), '1', 'l'), '0', 'O')`,
  )})`;
