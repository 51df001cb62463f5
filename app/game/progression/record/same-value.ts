/** Deep equality. The order of keys doesn't matter, and `undefined` counts as a missing field. */
export function sameValue(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== "object" || typeof b !== "object" || a === null || b === null) return false;
  if (Array.isArray(a) !== Array.isArray(b)) return false;
  const here = Object.entries(a).filter(([, value]) => value !== undefined);
  const there = Object.entries(b).filter(([, value]) => value !== undefined);
  const fields = b as Record<string, unknown>;
  return here.length === there.length && here.every(([key, value]) => sameValue(value, fields[key]));
}
