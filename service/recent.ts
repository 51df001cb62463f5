/** Caches results for a moment, so that simultaneous requests for the same thing are computed only once. */

export class Recent<Result> {
  readonly #results = new Map<string, { at: number; result: Promise<Result> }>();

  constructor(readonly maxAgeMs = 1000) {}

  get(key: string, compute: () => Promise<Result>): Promise<Result> {
    const now = performance.now();
    for (const [old, { at }] of this.#results) {
      if (now - at < this.maxAgeMs) break; // they are in the order of their age
      this.#results.delete(old);
    }
    const known = this.#results.get(key);
    if (known) return known.result;
    const result = compute();
    this.#results.set(key, { at: now, result });
    return result;
  }
}
