/** All open sockets of this process. Decides who may open one, and which ones to close when there are too many. */
import type { Socket } from "node:net";
import { performance } from "node:perf_hooks";
import { load, type Page } from "./page.ts";
import { RateLimit } from "./rate-limit.ts";
import { REFUSAL_DELAY_MS } from "./refusal.ts";

/** Each takes some memory, and receives every line of the chat. */
const MAX_SOCKETS = 10_000;
/** A school or a whole mobile network may be behind a single address. */
const MAX_PER_CLIENT = 1500;
/** When the service is full, clients with more than this many make room for the others. */
const MANY = 200;
/** How many a client may open in a minute. After a restart of the service, all pages reconnect. */
const MAX_OPENED_PER_MINUTE = 1500;
/** Unsent data of all pages together. Above this, the pages with the most of it are disconnected. */
const MAX_UNREAD_BYTES = 64 * 1024 * 1024;
/** The process counts as overloaded when it is busy for more than this share of the time. */
const HIGH_LOAD = 0.9;

export class OpenSockets {
  readonly #pages = new Set<Page>();
  readonly #countOf = new Map<string, number>();
  readonly #opened = new RateLimit(MAX_OPENED_PER_MINUTE, 60_000);
  #usedTime = performance.eventLoopUtilization();
  readonly #timer: NodeJS.Timeout;

  constructor(checkMs = 1000) {
    this.#timer = setInterval(() => this.#check(), checkMs);
  }

  /** Whether a client may open another socket. */
  accepts(client: string): boolean {
    if ((this.#countOf.get(client) ?? 0) >= MAX_PER_CLIENT || !this.#opened.allows(client)) return false;
    return this.#pages.size < MAX_SOCKETS || this.#makeRoom();
  }

  /** Tells a client that the service is busy, but only after a while: otherwise they would be back at once. */
  refuse(stream: Socket): void {
    stream.on("error", () => {}); // "close" follows
    const answer = () => {
      stream.end("HTTP/1.1 503 Service Unavailable\r\nconnection: close\r\ncontent-length: 0\r\n\r\n");
      stream.destroySoon();
    };
    setTimeout(answer, REFUSAL_DELAY_MS).unref();
  }

  /** Closes the oldest socket of the client that has the most. Returns false if nobody has many. */
  #makeRoom(): boolean {
    let most = MANY;
    let largest = "";
    for (const [client, count] of this.#countOf) {
      if (count <= most || !client) continue; // the service's other processes have no address
      most = count;
      largest = client;
    }
    if (!largest) return false;
    for (const page of this.#pages) {
      if (page.client !== largest) continue;
      this.remove(page);
      page.socket.terminate();
      break;
    }
    return true;
  }

  add(page: Page): void {
    this.#pages.add(page);
    this.#countOf.set(page.client, (this.#countOf.get(page.client) ?? 0) + 1);
  }

  remove(page: Page): void {
    if (!this.#pages.delete(page)) return;
    const count = (this.#countOf.get(page.client) ?? 0) - 1;
    if (count > 0) this.#countOf.set(page.client, count);
    else this.#countOf.delete(page.client);
  }

  closeAll(): void {
    clearInterval(this.#timer);
    for (const { socket } of this.#pages) socket.terminate();
  }

  #check(): void {
    const usedTime = performance.eventLoopUtilization();
    load.isHigh = performance.eventLoopUtilization(usedTime, this.#usedTime).utilization > HIGH_LOAD;
    this.#usedTime = usedTime;
    for (const page of this.#pages) page.check();
    const waiting = [...this.#pages].filter(({ stream }) => stream.writableLength > 0);
    let unread = waiting.reduce((sum, { stream }) => sum + stream.writableLength, 0);
    if (unread < MAX_UNREAD_BYTES) return;
    for (const { socket, stream } of waiting.sort((a, b) => b.stream.writableLength - a.stream.writableLength)) {
      if (unread < MAX_UNREAD_BYTES) return;
      unread -= stream.writableLength;
      socket.terminate();
    }
  }
}
