/**
 * Runs a limited number of jobs at the same time. The others wait, and their callers take turns, so that a caller with
 * many jobs only delays their own.
 */
import { BUSY, Refusal } from "./refusal.ts";

/** How many jobs of one caller may wait. */
const MAX_WAITING = 2000;

export class FairQueue {
  #running = 0;
  /** The waiting jobs of each caller. The first caller is served next. */
  readonly #waiting = new Map<string, (() => void)[]>();

  constructor(readonly maxRunning: number) {}

  async run<Result>(caller: string, job: () => Promise<Result>): Promise<Result> {
    if (this.#running < this.maxRunning) this.#running++;
    else await this.#waitForTurn(caller);
    try {
      return await job();
    } finally {
      this.#startNext();
    }
  }

  #waitForTurn(caller: string): Promise<void> {
    const jobs = this.#waiting.get(caller) ?? [];
    if (jobs.length >= MAX_WAITING) throw new Refusal(503, BUSY);
    this.#waiting.set(caller, jobs);
    return new Promise((resolve) => jobs.push(resolve));
  }

  /** Starts a job of the next caller, who then goes to the end of the queue. */
  #startNext(): void {
    const [next] = this.#waiting;
    if (!next) {
      this.#running--;
      return;
    }
    const [caller, jobs] = next;
    const start = jobs.shift();
    this.#waiting.delete(caller);
    if (jobs.length > 0) this.#waiting.set(caller, jobs);
    start?.();
  }
}
