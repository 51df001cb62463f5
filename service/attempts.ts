/** Counts what one caller may do only so often. */
import { Refusal } from "./router.ts";

export class Attempts {
  readonly #counts = new Map<string, { count: number; endsAt: number }>();

  constructor(
    readonly most: number,
    readonly windowMs: number,
  ) {}

  /** Counts an attempt; false once the caller has used up its own. */
  allows(caller: string): boolean {
    const now = performance.now(); // never set back
    const known = this.#counts.get(caller);
    if (known && known.endsAt > now) return ++known.count <= this.most;
    if (this.#counts.size > 10_000) this.#forgetOld(now);
    this.#counts.set(caller, { count: 1, endsAt: now + this.windowMs });
    return true;
  }

  /**
   * Counts an attempt; refuses a caller that has used up its own. Call it before
   * anything slow, so that many at once count as well.
   */
  take(caller: string): void {
    if (this.allows(caller)) return;
    const { endsAt = 0 } = this.#counts.get(caller) ?? {};
    const minutes = Math.ceil((endsAt - performance.now()) / 60_000);
    throw new Refusal(429, `Too many attempts. Try again in ${minutes} ${minutes === 1 ? "minute" : "minutes"}.`);
  }

  forget(caller: string): void {
    this.#counts.delete(caller);
  }

  #forgetOld(now: number): void {
    for (const [caller, { endsAt }] of this.#counts) if (endsAt <= now) this.#counts.delete(caller);
  }
}
