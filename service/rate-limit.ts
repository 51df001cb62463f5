/** Limits how often a client may do something within a period of time. */
import { tooManyAttempts } from "./refusal.ts";

export class RateLimit {
  /** Clients in the order in which their periods end. */
  readonly #counts = new Map<string, { count: number; endsAt: number }>();

  constructor(
    readonly maxAttempts: number,
    readonly windowMs: number,
  ) {}

  /** Counts an attempt, or several. Returns false once the client has used up all of theirs. */
  allows(client: string, attempts = 1): boolean {
    const now = performance.now(); // unlike `Date.now()`, this clock never jumps back
    for (const [other, { endsAt }] of this.#counts) {
      if (endsAt > now) break;
      this.#counts.delete(other);
    }
    const entry = this.#counts.get(client);
    if (entry) {
      entry.count += attempts;
      return entry.count <= this.maxAttempts;
    }
    this.#counts.set(client, { count: attempts, endsAt: now + this.windowMs });
    return attempts <= this.maxAttempts;
  }

  /**
   * Counts an attempt, and throws a 429 once the client has used up all of theirs. Call this before anything slow, so
   * that simultaneous attempts count as well.
   */
  check(client: string): void {
    if (this.allows(client)) return;
    const { endsAt = 0 } = this.#counts.get(client) ?? {};
    throw tooManyAttempts(endsAt - performance.now());
  }

  /** How often the client has tried in the current period. */
  countOf(client: string): number {
    const { count = 0, endsAt = 0 } = this.#counts.get(client) ?? {};
    return endsAt > performance.now() ? count : 0;
  }
}
