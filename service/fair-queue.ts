/** Runs a limited number of jobs at the same time. The others wait, and their clients take turns. */
import { BUSY, Refusal } from "./refusal.ts";
import { Turns } from "./turns.ts";

/** How many jobs of one pilot, or of a client without one, may wait. */
const MAX_WAITING = 2000;

export class FairQueue {
  #running = 0;
  readonly #waiting = new Turns<() => void>();

  constructor(readonly maxRunning: number) {}

  async run<Result>(client: string, job: () => Promise<Result>, pilot = ""): Promise<Result> {
    if (this.#running < this.maxRunning) this.#running++;
    else await this.#waitForTurn(client, pilot);
    try {
      return await job();
    } finally {
      const start = this.#waiting.takeNext();
      if (start) start();
      else this.#running--;
    }
  }

  #waitForTurn(client: string, pilot: string): Promise<void> {
    if (this.#waiting.countOf(client, pilot) >= MAX_WAITING) throw new Refusal(503, BUSY);
    return new Promise((resolve) => this.#waiting.add(client, resolve, pilot));
  }
}
