/** Runs a limited number of jobs at the same time. The others wait in the order in which they came. */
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
    readonly maxPerClient = maxWaiting,
  ) {}

  /** Runs a job for a request, unless its client has left before the job's turn. */
  async run<Result>({ request, client }: Caller, job: () => Promise<Result>): Promise<Result> {
    const own = this.#waiting.filter((other) => other.client === client);
    if (this.#waiting.length >= this.maxWaiting || own.length >= this.maxPerClient) throw new Refusal(503, BUSY);
    if (this.#running >= this.maxRunning) await new Promise<void>((start) => this.#waiting.push({ client, start }));
    else this.#running++;
    try {
      if (request.socket.destroyed) throw new Refusal(499, "gone");
      return await job();
    } finally {
      const next = this.#waiting.shift();
      if (next) next.start();
      else this.#running--;
    }
  }
}
