/** The global chat. It keeps the last lines for pilots who sign in later. */
import { randomUUID } from "node:crypto";
import type { ChatLine } from "../app/game/core/online-messages.ts";

const MOST_LINES = 50;

export function newLine(pilot: { id: string; name: string }, text: string): ChatLine {
  return { id: randomUUID(), playerId: pilot.id, name: pilot.name, text, sentAt: Date.now() };
}

export class Chat {
  #lines: ChatLine[] = [];

  get lines(): readonly ChatLine[] {
    return this.#lines;
  }

  add(line: ChatLine): void {
    this.#lines = [...this.#lines, line].slice(-MOST_LINES);
  }
}
