/**
 * Waiting work. Callers take turns, so that a caller with a lot of it only delays their own. The pilots of one caller take
 * turns, too: a whole school may be behind one address.
 */
export class Turns<Work> {
  /** The first caller is served next, and of their pilots the first one. */
  readonly #waiting = new Map<string, Map<string, Work[]>>();

  add(caller: string, work: Work, pilot = ""): void {
    const pilots = this.#waiting.get(caller) ?? new Map<string, Work[]>();
    const own = pilots.get(pilot) ?? [];
    this.#waiting.set(caller, pilots.set(pilot, own));
    own.push(work);
  }

  countOf(caller: string, pilot = ""): number {
    return this.#waiting.get(caller)?.get(pilot)?.length ?? 0;
  }

  /** Takes the oldest work of the next caller's next pilot. Both then go to the end of their queue. */
  takeNext(): Work | undefined {
    const [next] = this.#waiting;
    if (!next) return undefined;
    const [caller, pilots] = next;
    const [[pilot, own] = ["", [] as Work[]]] = pilots;
    const work = own.shift();
    pilots.delete(pilot);
    if (own.length > 0) pilots.set(pilot, own);
    this.#waiting.delete(caller);
    if (pilots.size > 0) this.#waiting.set(caller, pilots);
    return work;
  }
}
