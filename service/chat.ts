/** The chat that all pilots share. It remembers the last lines for whoever comes later. */
import { randomUUID } from "node:crypto";

const MOST_LINES = 50;

export interface ChatLine {
  id: string;
  playerId: string;
  name: string;
  text: string;
  sentAt: number;
}

export class Chat {
  #lines: ChatLine[] = [];

  get lines(): readonly ChatLine[] {
    return this.#lines;
  }

  add(pilot: { id: string; name: string }, text: string, now: number): ChatLine {
    const line = { id: randomUUID(), playerId: pilot.id, name: pilot.name, text, sentAt: now };
    this.#lines = [...this.#lines, line].slice(-MOST_LINES);
    return line;
  }
}
