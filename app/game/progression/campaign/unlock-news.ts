/**
 * Tells the pilot what has opened: as a sector begins, and in the countdowns, one card in each. What goes unread is
 * told again at the next such moment, in a later run if need be.
 */

import { speak } from "../../core/browser/spoken";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { isOpen, reachedSector } from "../../core/state/unlocks";
import { SECTOR_UNLOCKS, UNLOCK_CARDS, type UnlockRow } from "../../core/tables";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Ids of the cards that have had their turn, read or not. */
    seenUnlocks?: string[];
    /** The same for what is told as a sector begins; who was past it when it was looked at is told nothing. */
    onboardingUnlocks?: Record<string, boolean>;
    /** Of both, what the pilot is still to read. */
    unreadUnlocks?: string[];
  }
}

declare module "../../core/services" {
  interface Services {
    virizaUnlocks: {
      version: string;
      list: readonly UnlockRow[];
      /** Whether this has opened; what is not in the list is always open. */
      has(id: string): boolean;
      /** The deepest sector ever reached, from 1. */
      reached(): number;
      /** Tells of it at once. */
      show(id: string): void;
    };
  }
}

/** Milliseconds that news speak: the countdown has the stage again before it ends. */
const SHOWN_MS = 6500;

/** The record may hold anything. */
const listed = (ids: unknown): string[] => (Array.isArray(ids) ? ids : []);

const isUnread = ({ id }: UnlockRow) => listed(progress.unreadUnlocks).includes(id);

function addNews(rows: readonly UnlockRow[]): void {
  progress.unreadUnlocks = [...listed(progress.unreadUnlocks), ...rows.map(({ id }) => id)];
  ops.saveProgress();
}

/** What the end of a banner makes of the news that it told. */
const settle = (rows: readonly UnlockRow[]) => (wasRead: boolean) => {
  if (!wasRead) return;
  progress.unreadUnlocks = listed(progress.unreadUnlocks).filter((id) => !rows.some((row) => row.id === id));
  ops.requestProgressSave();
};

/** What has opened by this sector and was not known, and whether it is news: who is past it all knows it. */
export function openedAt(sector: number, known: Readonly<Record<string, boolean>>) {
  const rows = SECTOR_UNLOCKS.filter((row) => (row.sector ?? 1) <= sector && !known[row.id]);
  return { rows, isNews: rows.at(-1)?.sector === sector };
}

function tellSector(): void {
  const sector = reachedSector();
  const known = progress.onboardingUnlocks ?? {};
  const { rows, isNews } = openedAt(sector, known);
  if (rows.length > 0) {
    progress.onboardingUnlocks = { ...known, ...Object.fromEntries(rows.map(({ id }) => [id, true])) };
    addNews(isNews ? rows : []);
  }
  const news = SECTOR_UNLOCKS.filter(isUnread);
  if (news.length === 0) return;
  const text = news.map((row) => row.text).join(" ");
  speak(text, SHOWN_MS);
  ops.showBanner({
    id: "sectorUnlocks",
    about: "discovery",
    title: `Sector ${sector}`,
    text,
    ms: SHOWN_MS,
    onEnd: settle(news),
  });
}

function showCard(id: string): void {
  const row = UNLOCK_CARDS.find((card) => card.id === id);
  if (!row) return;
  const { title, text } = row;
  ops.showBanner({
    id: "unlkCard",
    about: "discovery",
    kicker: "New unlock",
    title,
    text,
    color: "var(--gold)",
    ms: SHOWN_MS,
    onEnd: settle([row]),
  });
  playLevelUpSound(1);
}

/** Cards of what was open at the last look. What opens between runs is no news. */
let openBefore: readonly UnlockRow[] = [];
const openCards = () => UNLOCK_CARDS.filter(({ id }) => isOpen(id));

/** Notes what has opened in this run, to be told when there is room. */
function noteOpened(): void {
  const seen = listed(progress.seenUnlocks);
  const opened = openCards().filter((row) => !openBefore.includes(row) && !seen.includes(row.id));
  openBefore = openCards();
  if (opened.length === 0) return;
  progress.seenUnlocks = [...seen, ...opened.map(({ id }) => id)];
  addNews(opened);
}

wrap("startGame", "unlock-news", (next) => (request) => {
  openBefore = openCards();
  const started = next(request);
  if (started === true) tellSector();
  return started;
});
on("sectorStarted", tellSector);

on("breakStarted", () => {
  noteOpened();
  const next = UNLOCK_CARDS.find(isUnread);
  if (next) showCard(next.id);
});

// A run may end before its next countdown.
on("runEnding", noteOpened);

// Best sectors fall with a new season, and the present one is forgotten with the run. The deepest one stays.
on("savingProgress", () => {
  progress.maxSector = reachedSector();
});

publish("virizaUnlocks", {
  version: "1.3.1",
  list: UNLOCK_CARDS,
  has: isOpen,
  reached: reachedSector,
  show: showCard,
});
