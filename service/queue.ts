/** Runs a limited number of jobs at the same time. The others wait in the order in which they came. */
import type { IncomingMessage } from "node:http";
import { BUSY, Refusal } from "./refusal.ts";

export class Queue {
  #running = 0;
  readonly #waiting: (() => void)[] = [];

  constructor(
    readonly maxRunning: number,
    readonly maxWaiting: number,
  ) {}

  /** Runs a job for a request, unless its client has left before the job's turn. */
  async run<Result>(request: IncomingMessage, job: () => Promise<Result>): Promise<Result> {
    if (this.#waiting.length >= this.maxWaiting) throw new Refusal(503, BUSY);
    if (this.#running >= this.maxRunning) await new Promise<void>((start) => this.#waiting.push(start));
    else this.#running++;
    try {
      if (request.socket.destroyed) throw new Refusal(499, "gone");
      return await job();
    } finally {
      const next = this.#waiting.shift();
      if (next) next();
      else this.#running--;
    }
  }
}
