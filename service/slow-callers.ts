/**
 * Limits what slow callers can occupy: connections without a request, half-sent bodies and unread responses. Above the
 * limit, the caller who occupies the most loses the oldest connection.
 */
import type { Socket } from "node:net";

/** Callers with a smaller share of the limit don't occupy much. Then the oldest connection of all is closed. */
const LARGE_SHARE = 0.02;

interface Item {
  socket: Socket;
  amount: number;
  caller: string;
}

interface Held {
  total: number;
  /** The oldest first. */
  items: Set<Item>;
}

export class SlowCallers {
  readonly #all: Held = { total: 0, items: new Set() };
  readonly #callers = new Map<string, Held>();

  /** In the unit of the amounts: bytes or connections. */
  constructor(readonly maxTotal: number) {}

  /** Counts what a connection occupies, until the returned function is called. */
  hold(caller: string, socket: Socket, amount: number): () => void {
    const held = this.#callers.get(caller) ?? { total: 0, items: new Set() };
    const item = { socket, amount, caller };
    this.#callers.set(caller, held);
    for (const list of [held, this.#all]) {
      list.items.add(item);
      list.total += amount;
    }
    if (this.#all.total > this.maxTotal) this.#cutOff();
    return () => this.#release(item);
  }

  #release(item: Item): void {
    if (!this.#all.items.delete(item)) return;
    this.#all.total -= item.amount;
    const held = this.#callers.get(item.caller) as Held;
    held.items.delete(item);
    held.total -= item.amount;
    if (held.items.size === 0) this.#callers.delete(item.caller);
  }

  #cutOff(): void {
    let most = this.#all;
    let largest = LARGE_SHARE * this.maxTotal;
    for (const held of this.#callers.values()) {
      if (held.total <= largest) continue;
      most = held;
      largest = held.total;
    }
    for (const item of most.items) {
      this.#release(item);
      if (item.socket.destroyed) continue; // the request was still waiting for the one before it
      item.socket.destroy();
      return;
    }
  }
}
