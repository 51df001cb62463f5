/** The global chat. It keeps the last lines for pilots who sign in later. */
import { randomUUID } from "node:crypto";
import type { ChatLine } from "../app/game/core/online-messages.ts";
import { RateLimit } from "./rate-limit.ts";

/** Lines that are kept. */
const MAX_LINES = 50;
/** Lines that a pilot may send in a minute, over all of their sockets. */
const MAX_PER_PILOT = 30;
/** The shortest time between two lines. Each one goes to everybody who is online, and more would be unreadable. */
const LINE_INTERVAL_MS = 50;
/** A line that has waited longer is dropped. */
const MAX_WAIT_MS = 5000;

interface WaitingLine {
  line: ChatLine;
  /** How many lines the pilot, and everybody at the same address, have sent in this minute. */
  sentByPilot: number;
  sentByClient: number;
}

export class Chat {
  #lines: ChatLine[] = [];
  #waiting: WaitingLine[] = [];
  #timer: NodeJS.Timeout | undefined;
  readonly #pilots = new RateLimit(MAX_PER_PILOT, 60_000);
  readonly #clients = new RateLimit(Number.POSITIVE_INFINITY, 60_000);

  constructor(
    /** Sends a line to everybody, and resolves when that is done. */
    readonly publish: (line: ChatLine) => Promise<void>,
  ) {}

  get lines(): readonly ChatLine[] {
    return this.#lines;
  }

  add(line: ChatLine): void {
    this.#lines = [...this.#lines, line].slice(-MAX_LINES);
  }

  /** Takes a pilot's line. If many are talking at once, it waits for its turn. */
  say(pilot: { id: string; name: string }, client: string, text: string): void {
    if (!text || !this.#pilots.allows(pilot.id)) return;
    this.#clients.allows(client);
    this.#waiting.push({
      line: { id: randomUUID(), playerId: pilot.id, name: pilot.name, text, sentAt: Date.now() },
      sentByPilot: this.#pilots.countOf(pilot.id),
      sentByClient: this.#clients.countOf(client),
    });
    if (!this.#timer) this.#publishNext();
  }

  /** Pilots who have sent the fewest lines come first, so that a few busy ones can't fill the chat. */
  #publishNext(): void {
    const now = Date.now();
    const [next, ...others] = this.#waiting
      .filter(({ line }) => now - line.sentAt < MAX_WAIT_MS)
      .sort((a, b) => a.sentByPilot - b.sentByPilot || a.sentByClient - b.sentByClient);
    this.#waiting = others;
    const published = next && this.publish(next.line);
    this.#timer = published && setTimeout(() => published.then(() => this.#publishNext()), LINE_INTERVAL_MS);
  }
}
