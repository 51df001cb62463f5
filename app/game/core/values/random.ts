/** Random numbers. The game uses these instead of `Math.random`, so that tests can seed them. */

let source: () => number = Math.random;

/** A number from 0 up to but not including 1. */
export function random(): number {
  return source();
}

/** A number from `low` up to but not including `high`. */
export function randomBetween(low: number, high: number): number {
  return low + source() * (high - low);
}

/** A number between −width / 2 and width / 2. */
export function jitter(width: number): number {
  return (source() - 0.5) * width;
}

/** A random entry of a list. */
export function randomOf<T>(list: readonly T[]): T {
  return list[Math.floor(source() * list.length)] as T;
}

/** A random entry of a list, in proportion to the weights. */
export function randomByWeight<T extends { weight: number }>(list: readonly T[]): T {
  let roll = source() * list.reduce((sum, { weight }) => sum + weight, 0);
  for (const entry of list) {
    roll -= entry.weight;
    if (roll <= 0) return entry;
  }
  return list.at(-1) as T;
}

/** Makes all following numbers repeatable. Without a seed they are random again. */
export function seedRandom(seed?: number): void {
  source = seed === undefined ? Math.random : seededRandom(seed);
}

/** A generator that always returns the same numbers for a seed. */
export function seededRandom(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}

/** The same for generated textures and models. They were designed with this algorithm, and another would change them. */
export function paintingRandom(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 4294967296;
  };
}
