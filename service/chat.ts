/** The global chat. It keeps the last lines for pilots who sign in later. */
import { randomUUID } from "node:crypto";
import type { ChatLine } from "../app/game/core/online-messages.ts";
import { RateLimit } from "./rate-limit.ts";

/** Lines that are kept. */
const MOST_LINES = 50;
/** Lines that a pilot may send in a minute, over all of their sockets. */
const MOST_FROM_PILOT = 30;
/** Each line goes to everybody who is online, and nobody reads more than these. */
const LINE_INTERVAL_MS = 50;
/** A line that hasn't had its turn by then is dropped. */
const MOST_WAIT_MS = 5000;

interface WaitingLine {
  line: ChatLine;
  /** How many lines the pilot, and everybody at the same address, have sent in this minute. */
  sentByPilot: number;
  sentByCaller: number;
}

export class Chat {
  #lines: ChatLine[] = [];
  #waiting: WaitingLine[] = [];
  #timer: NodeJS.Timeout | undefined;
  readonly #pilots = new RateLimit(MOST_FROM_PILOT, 60_000);
  readonly #callers = new RateLimit(Number.POSITIVE_INFINITY, 60_000);

  constructor(
    /** Sends a line to everybody. */
    readonly publish: (line: ChatLine) => void,
  ) {}

  get lines(): readonly ChatLine[] {
    return this.#lines;
  }

  add(line: ChatLine): void {
    this.#lines = [...this.#lines, line].slice(-MOST_LINES);
  }

  /** Takes a pilot's line. If many are talking at once, it waits for its turn. */
  say(pilot: { id: string; name: string }, caller: string, text: string): void {
    if (!text || !this.#pilots.allows(pilot.id)) return;
    this.#callers.allows(caller);
    this.#waiting.push({
      line: { id: randomUUID(), playerId: pilot.id, name: pilot.name, text, sentAt: Date.now() },
      sentByPilot: this.#pilots.countOf(pilot.id),
      sentByCaller: this.#callers.countOf(caller),
    });
    if (!this.#timer) this.#publishNext();
  }

  /** Whoever has said the least comes first. So nobody is drowned out by those who say a lot. */
  #publishNext(): void {
    const now = Date.now();
    const [next, ...others] = this.#waiting
      .filter(({ line }) => now - line.sentAt < MOST_WAIT_MS)
      .sort((a, b) => a.sentByPilot - b.sentByPilot || a.sentByCaller - b.sentByCaller);
    this.#waiting = others;
    this.#timer = next && setTimeout(() => this.#publishNext(), LINE_INTERVAL_MS);
    if (next) this.publish(next.line);
  }
}
