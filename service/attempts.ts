/** Counts what one caller may do only so often. */
import { Refusal } from "./router.ts";

export class Attempts {
  readonly #counts = new Map<string, { count: number; endsAt: number }>();

  constructor(
    readonly most: number,
    readonly windowMs: number,
  ) {}

  /** Refuses a caller that has used up its attempts. */
  check(caller: string): void {
    const known = this.#counts.get(caller);
    const left = (known?.endsAt ?? 0) - Date.now();
    if (!known || left <= 0 || known.count < this.most) return;
    const minutes = Math.ceil(left / 60_000);
    throw new Refusal(429, `Too many attempts. Try again in ${minutes} ${minutes === 1 ? "minute" : "minutes"}.`);
  }

  count(caller: string): void {
    const now = Date.now();
    const known = this.#counts.get(caller);
    if (known && known.endsAt > now) {
      known.count++;
      return;
    }
    if (this.#counts.size > 10_000) this.#forgetOld(now);
    this.#counts.set(caller, { count: 1, endsAt: now + this.windowMs });
  }

  forget(caller: string): void {
    this.#counts.delete(caller);
  }

  #forgetOld(now: number): void {
    for (const [caller, { endsAt }] of this.#counts) if (endsAt <= now) this.#counts.delete(caller);
  }
}
