/** Lines that wait for the radio: a few at most, the weightiest first, and none that has lost its moment. */
import type { StoryLine } from "../../core/tables";

export interface LineOptions {
  /** Milliseconds until it may be said, and how long it may wait from then on. */
  delay?: number;
  ttl?: number;
  /** Higher goes first. */
  prio?: number;
  /** The only sector in which it makes sense, from 1. */
  sector?: number;
  /** Whether it still fits when its turn comes; else it is left unsaid. */
  isTrue?(): boolean;
}

export interface RadioItem {
  who: StoryLine[0];
  text: string;
  /** In milliseconds of fight. */
  at: number;
  until: number;
  prio: number;
  sector: number;
  isTrue?(): boolean;
}

const MOST = 4;

export class RadioQueue {
  #items: RadioItem[] = [];

  get items(): RadioItem[] {
    return [...this.#items];
  }

  add([who, text]: StoryLine, { delay, ttl, prio, sector, isTrue }: LineOptions, now: number): void {
    const at = now + (delay ?? 0);
    const item = { who, text, at, until: at + (ttl || 25_000), prio: prio || 1, sector: sector ?? 0, isTrue };
    this.#items = [...this.#items, item].sort((a, b) => b.prio - a.prio || a.at - b.at).slice(0, MOST);
  }

  /** Takes the first line whose time has come; those whose moment has passed leave. */
  next(now: number, sector: number): RadioItem | undefined {
    this.#items = this.#items.filter(
      (item) => now <= item.until && (!item.sector || item.sector === sector) && (item.isTrue?.() ?? true),
    );
    const next = this.#items.find((item) => item.at <= now);
    this.#items = this.#items.filter((item) => item !== next);
    return next;
  }

  clear(): void {
    this.#items = [];
  }
}

/** How long a line is on, in ms; it is written within that time. */
export const lineMs = (text: string) => Math.min(9000, 3000 + 55 * text.length);
