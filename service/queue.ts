/**
 * Runs a limited number of jobs at the same time. The others wait in the order in which they came, but nobody has to
 * wait for all the jobs of a single client.
 */
import { BUSY, Refusal } from "./refusal.ts";
import type { Call } from "./router.ts";

/** Who sends the request that a job belongs to. */
export type Caller = Pick<Call, "request" | "client">;

export class Queue {
  #running = 0;
  readonly #waiting: { client: string; start: () => void }[] = [];

  constructor(
    readonly maxRunning: number,
    readonly maxWaiting: number,
  ) {}

  /** Runs a job for a request, unless its client has left before the job's turn. */
  async run<Result>({ request, client }: Caller, job: () => Promise<Result>): Promise<Result> {
    const own = this.#waiting.filter((other) => other.client === client);
    if (this.#waiting.length >= this.maxWaiting || own.length >= this.maxWaiting / 2) throw new Refusal(503, BUSY);
    if (this.#running >= this.maxRunning) await new Promise<void>((start) => this.#waiting.push({ client, start }));
    else this.#running++;
    try {
      if (request.socket.destroyed) throw new Refusal(499, "gone");
      return await job();
    } finally {
      // Another client's job is next, if there is one.
      const other = this.#waiting.findIndex((waiting) => waiting.client !== client);
      const [next] = this.#waiting.splice(Math.max(0, other), 1);
      if (next) next.start();
      else this.#running--;
    }
  }
}
