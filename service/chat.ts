/** The global chat. It keeps the last lines for pilots who sign in later. */
import { randomUUID } from "node:crypto";
import type { ChatLine } from "../app/game/core/online-messages.ts";
import { RateLimit } from "./rate-limit.ts";

/** Lines that are kept. */
const MAX_LINES = 50;
/** How many lines a pilot may send in a minute, over all of their pages. */
const MAX_PER_PILOT = 30;
/** The shortest time between two lines. Each one goes to everybody who is online, and more would be unreadable. */
const LINE_INTERVAL_MS = 50;
/** How many lines may wait. Any more would appear over ten seconds late, so the last ones are dropped. */
const MAX_WAITING = 200;

export class Chat {
  #lines: ChatLine[] = [];
  /** Pilots who have said the least in this minute come first, so that nobody has to wait for a flood. */
  readonly #waiting: { line: ChatLine; said: number }[] = [];
  readonly #pilots = new RateLimit(MAX_PER_PILOT, 60_000);
  readonly #timer: NodeJS.Timeout;

  /** `publish` sends a line to everybody. */
  constructor(publish: (line: ChatLine) => void) {
    this.#timer = setInterval(() => {
      const next = this.#waiting.shift();
      if (next) publish(next.line);
    }, LINE_INTERVAL_MS);
  }

  get lines(): readonly ChatLine[] {
    return this.#lines;
  }

  add(line: ChatLine): void {
    this.#lines = [...this.#lines, line].slice(-MAX_LINES);
  }

  say({ id, name }: { id: string; name: string }, text: string): void {
    if (!text || !this.#pilots.allows(id)) return;
    const line = { id: randomUUID(), playerId: id, name, text, sentAt: Date.now() };
    this.#waiting.push({ line, said: this.#pilots.countOf(id) });
    this.#waiting.sort((a, b) => a.said - b.said).splice(MAX_WAITING);
  }

  stop(): void {
    clearInterval(this.#timer);
  }
}
