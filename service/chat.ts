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

export function newLine(pilot: { id: string; name: string }, text: string): ChatLine {
  return { id: randomUUID(), playerId: pilot.id, name: pilot.name, text, sentAt: Date.now() };
}

export class Chat {
  #lines: ChatLine[] = [];

  get lines(): readonly ChatLine[] {
    return this.#lines;
  }

  keep(line: ChatLine): void {
    this.#lines = [...this.#lines, line].slice(-MOST_LINES);
  }
}
