/** Waiting work. Callers take turns, so that a caller with a lot of it only delays their own. */
export class Turns<Work> {
  /** The first caller is served next. */
  readonly #waiting = new Map<string, Work[]>();

  add(caller: string, work: Work): void {
    const own = this.#waiting.get(caller) ?? [];
    this.#waiting.set(caller, own);
    own.push(work);
  }

  countOf(caller: string): number {
    return this.#waiting.get(caller)?.length ?? 0;
  }

  /** Takes the next caller's oldest work. The caller then goes to the end of the queue. */
  takeNext(): Work | undefined {
    const [next] = this.#waiting;
    if (!next) return undefined;
    const [caller, own] = next;
    const work = own.shift();
    this.#waiting.delete(caller);
    if (own.length > 0) this.#waiting.set(caller, own);
    return work;
  }
}
