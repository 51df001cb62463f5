/**
 * Limits what slow callers can occupy: connections without a request, half-sent bodies and unread responses. Above the
 * limit, the caller who occupies the most loses the connection that has occupied the most for the longest time.
 */
import type { Socket } from "node:net";

/** A socket, or a connection that has none yet. */
export type Closable = Pick<Socket, "destroyed"> & { destroy(): void };

interface Item {
  socket: Closable;
  amount: number;
  caller: string;
  since: number;
}

interface Held {
  total: number;
  items: Set<Item>;
}

/** Finding the worst takes time, so a little more than necessary is closed: down to this share of the limit. */
const KEPT = 0.99;

export class SlowCallers {
  readonly #all: Held = { total: 0, items: new Set() };
  readonly #callers = new Map<string, Held>();

  /**
   * Both limits are in the unit of the amounts: bytes or connections. If no caller occupies more than `small`, the
   * connection to close is picked from those of all callers.
   */
  constructor(
    readonly maxTotal: number,
    readonly small = maxTotal / 10,
  ) {}

  /** Counts what a connection occupies, until the returned function is called. */
  hold(caller: string, socket: Closable, amount: number): () => void {
    if (socket.destroyed) return () => {};
    const held = this.#callers.get(caller) ?? { total: 0, items: new Set() };
    const item = { socket, amount, caller, since: performance.now() };
    this.#callers.set(caller, held);
    for (const list of [held, this.#all]) {
      list.items.add(item);
      list.total += amount;
    }
    if (this.#all.total > this.maxTotal) this.#makeRoom();
    return () => this.#release(item);
  }

  /** What a caller occupies. */
  totalOf(caller: string): number {
    return this.#callers.get(caller)?.total ?? 0;
  }

  #release(item: Item): void {
    if (!this.#all.items.delete(item)) return;
    this.#all.total -= item.amount;
    const held = this.#callers.get(item.caller) as Held;
    held.items.delete(item);
    held.total -= item.amount;
    if (held.items.size === 0) this.#callers.delete(item.caller);
  }

  #makeRoom(): void {
    let most = this.#all;
    let largest = this.small;
    for (const held of this.#callers.values()) {
      if (held.total <= largest) continue;
      most = held;
      largest = held.total;
    }
    const now = performance.now();
    const useOf = ({ amount, since }: Item) => amount * (now - since);
    const worstFirst = [...most.items].sort((a, b) => useOf(b) - useOf(a));
    for (const item of worstFirst) {
      this.#release(item);
      item.socket.destroy();
      if (this.#all.total <= this.maxTotal * KEPT) return;
    }
    if (this.#all.total > this.maxTotal) this.#makeRoom();
  }
}
