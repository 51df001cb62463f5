/**
 * Waiting work. Clients take turns, so that a client with a lot of it only delays their own. The pilots of one client take
 * turns, too: a whole school may be behind one address.
 */
export class Turns<Work> {
  /** The first client is served next, and of their pilots the first one. */
  readonly #waiting = new Map<string, Map<string, Work[]>>();

  add(client: string, work: Work, pilot = ""): void {
    const pilots = this.#waiting.get(client) ?? new Map<string, Work[]>();
    const own = pilots.get(pilot) ?? [];
    this.#waiting.set(client, pilots.set(pilot, own));
    own.push(work);
  }

  countOf(client: string, pilot = ""): number {
    return this.#waiting.get(client)?.get(pilot)?.length ?? 0;
  }

  /** Takes the oldest work of the next client's next pilot. Both then go to the end of their queue. */
  takeNext(): Work | undefined {
    const [next] = this.#waiting;
    if (!next) return undefined;
    const [client, pilots] = next;
    const [[pilot, own] = ["", [] as Work[]]] = pilots;
    const work = own.shift();
    pilots.delete(pilot);
    if (own.length > 0) pilots.set(pilot, own);
    this.#waiting.delete(client);
    if (pilots.size > 0) this.#waiting.set(client, pilots);
    return work;
  }
}
