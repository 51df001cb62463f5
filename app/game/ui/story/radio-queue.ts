/** The queue of the story radio. It keeps only the few most important lines, and drops those that come too late. */
import type { StoryLine } from "../../core/tables";

export interface LineOptions {
  /** The earliest time, in ms from now. */
  delay?: number;
  /** How long the line may wait after that, in ms. */
  ttl?: number;
  /** Higher priorities come first. */
  prio?: number;
  /** The line is dropped in all other sectors. The first sector is 1. */
  sector?: number;
  /** The line is dropped if this returns false. */
  isTrue?(): boolean;
}

export interface RadioItem {
  who: StoryLine[0];
  text: string;
  /** Earliest and latest time to say it, in ms of combat time (see radio.ts). */
  at: number;
  until: number;
  prio: number;
  sector: number;
  isTrue?(): boolean;
}

const MAX_LENGTH = 4;

export class RadioQueue {
  #items: RadioItem[] = [];

  get items(): RadioItem[] {
    return [...this.#items];
  }

  add([who, text]: StoryLine, { delay, ttl, prio, sector, isTrue }: LineOptions, now: number): void {
    const at = now + (delay ?? 0);
    const item = { who, text, at, until: at + (ttl || 25_000), prio: prio || 1, sector: sector ?? 0, isTrue };
    this.#items = [...this.#items, item].sort((a, b) => b.prio - a.prio || a.at - b.at).slice(0, MAX_LENGTH);
  }

  /** Removes and returns the next line to say, if there is one. Also drops outdated lines. */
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

/** How long a line is visible, including the time to type it. */
export const lineMs = (text: string) => Math.min(9000, 3000 + 55 * text.length);
