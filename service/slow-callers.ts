/**
 * Limits what slow callers can occupy: connections without a request, half-sent bodies and unread responses. Above the
 * limit, the caller who occupies the most loses the oldest connection.
 */
import type { Socket } from "node:net";

interface Item {
  socket: Socket;
  amount: number;
}

interface Held {
  total: number;
  /** The oldest first. */
  items: Set<Item>;
}

export class SlowCallers {
  #total = 0;
  readonly #callers = new Map<string, Held>();

  /** In the unit of the amounts: bytes or connections. */
  constructor(readonly maxTotal: number) {}

  /** Counts what a connection occupies, until the returned function is called. */
  hold(caller: string, socket: Socket, amount: number): () => void {
    const held = this.#callers.get(caller) ?? { total: 0, items: new Set() };
    const item = { socket, amount };
    this.#callers.set(caller, held);
    held.items.add(item);
    held.total += amount;
    this.#total += amount;
    if (this.#total > this.maxTotal) this.#cutOff();
    return () => this.#release(caller, held, item);
  }

  #release(caller: string, held: Held, item: Item): void {
    if (!held.items.delete(item)) return;
    held.total -= item.amount;
    this.#total -= item.amount;
    if (held.items.size === 0 && this.#callers.get(caller) === held) this.#callers.delete(caller);
  }

  #cutOff(): void {
    const [caller, held] = [...this.#callers].reduce((a, b) => (b[1].total > a[1].total ? b : a));
    for (const item of held.items) {
      this.#release(caller, held, item);
      if (item.socket.destroyed) continue; // the request was still waiting for the one before it
      item.socket.destroy();
      return;
    }
  }
}
