/** The game's one source of chance. Tests seed it; the game never does. */

let source: () => number = Math.random;

/** A number from 0 up to, not including, 1. */
export function random(): number {
  return source();
}

/** A number from `low` up to, not including, `high`. */
export function randomBetween(low: number, high: number): number {
  return low + source() * (high - low);
}

/** A number from minus to plus half of `width`. */
export function jitter(width: number): number {
  return (source() - 0.5) * width;
}

/** One entry of a list, each with equal chance. */
export function randomOf<T>(list: readonly T[]): T {
  return list[Math.floor(source() * list.length)] as T;
}

/** One entry of a list, each as often as its weight says. */
export function randomByWeight<T extends { weight: number }>(list: readonly T[]): T {
  let roll = source() * list.reduce((sum, { weight }) => sum + weight, 0);
  for (const entry of list) {
    roll -= entry.weight;
    if (roll <= 0) return entry;
  }
  return list.at(-1) as T;
}

/** Makes chance repeatable; without a seed it is chance again. */
export function seedRandom(seed?: number): void {
  source = seed === undefined ? Math.random : chance(seed);
}

/** Numbers from 0 up to 1 that are always the same for a seed. */
export function chance(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}

/** The same from another series. Pictures are painted by it: with any other one they would come out anew. */
export function repeatableChance(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 4294967296;
  };
}
