/** A budget for what a sender may use. It refills steadily, and can go below zero. */
export class Allowance {
  #left: number;
  #countedAt = performance.now();

  constructor(
    readonly perSecond: number,
    readonly most: number,
  ) {
    this.#left = most;
  }

  /** What has been taken and not refilled yet. */
  get used(): number {
    return this.most - this.#left;
  }

  /** Takes an amount. Returns how long the sender must pause until the budget is above zero again, in ms. */
  take(amount: number, now = performance.now()): number {
    const refilled = this.#left + ((now - this.#countedAt) / 1000) * this.perSecond;
    this.#left = Math.min(this.most, refilled) - amount;
    this.#countedAt = now;
    return Math.max(0, (-this.#left / this.perSecond) * 1000);
  }
}
