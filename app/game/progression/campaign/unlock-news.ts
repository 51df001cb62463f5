/**
 * Shows newly unlocked features: as a banner when a sector starts, and as cards in countdowns, one in each. One that
 * the pilot had no time to read is shown again at the next opportunity, in a later run if necessary.
 */

import { inputDevice } from "../../core/browser/input-device";
import { speak } from "../../core/browser/speak";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isUnlocked, reachedSector } from "../../core/state/unlocks";
import { SECTOR_UNLOCKS, UNLOCK_CARDS, type UnlockRow } from "../../core/tables";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Ids of the cards that were due once, read or not. */
    seenUnlocks?: string[];
    /** The same for the unlocks that are shown when a sector starts. */
    onboardingUnlocks?: Record<string, boolean>;
    /** Ids of both kinds that the pilot has not read yet. */
    unreadUnlocks?: string[];
  }
}

declare module "../../core/services" {
  interface Services {
    virizaUnlocks: {
      version: string;
      list: readonly UnlockRow[];
      /** Whether this is unlocked. Anything that is not in the list always is. */
      has(id: string): boolean;
      /** The deepest sector ever reached, counted from 1. */
      reached(): number;
      /** Shows the card at once. */
      show(id: string): void;
    };
  }
}

/** Short enough that the countdown is visible again before it ends. */
const SHOWN_MS = 6500;

/** The stored record may be damaged. */
const listed = (ids: unknown): string[] => (Array.isArray(ids) ? ids : []);

const isUnread = ({ id }: UnlockRow) => listed(progress.unreadUnlocks).includes(id);

function addUnread(rows: readonly UnlockRow[]): void {
  progress.unreadUnlocks = [...listed(progress.unreadUnlocks), ...rows.map(({ id }) => id)];
  ops.saveProgress();
}

/** Returns a callback for the end of a banner: if it was read, its unlocks are no longer unread. */
const markRead = (rows: readonly UnlockRow[]) => (wasRead: boolean) => {
  if (!wasRead) return;
  progress.unreadUnlocks = listed(progress.unreadUnlocks).filter((id) => !rows.some((row) => row.id === id));
  ops.requestProgressSave();
};

/**
 * The unlocks up to this sector that the record doesn't know yet. They are news only if the last one belongs to this
 * very sector: a pilot who is further already knows them all.
 */
export function newUnlocksAt(sector: number, known: Readonly<Record<string, boolean>>) {
  const rows = SECTOR_UNLOCKS.filter((row) => (row.sector ?? 1) <= sector && !known[row.id]);
  return { rows, isNews: rows.at(-1)?.sector === sector };
}

function showSectorUnlocks(): void {
  const sector = reachedSector();
  const known = progress.onboardingUnlocks ?? {};
  const { rows, isNews } = newUnlocksAt(sector, known);
  if (rows.length > 0) {
    progress.onboardingUnlocks = { ...known, ...Object.fromEntries(rows.map(({ id }) => [id, true])) };
    addUnread(isNews ? rows : []);
  }
  const unread = SECTOR_UNLOCKS.filter(isUnread);
  if (unread.length === 0) return;
  const text = unread.map((row) => row.text).join(" ");
  speak(text, SHOWN_MS);
  ops.showBanner({
    id: "sectorUnlocks",
    about: "discovery",
    title: `Sector ${run.levelIndex + 1}`,
    text,
    ms: SHOWN_MS,
    onEnd: markRead(unread),
  });
}

function showCard(id: string): void {
  const row = UNLOCK_CARDS.find((card) => card.id === id);
  if (!row) return;
  const { title, touchText } = row;
  const text = (inputDevice() === "touch" && touchText) || row.text;
  ops.showBanner({
    id: "unlkCard",
    about: "discovery",
    kicker: "New unlock",
    title,
    text,
    color: "var(--gold)",
    ms: SHOWN_MS,
    onEnd: markRead([row]),
  });
  playLevelUpSound(1);
}

/** What was unlocked at the last check. It is refreshed at a run's start, so unlocks between runs show no card. */
let openBefore: readonly UnlockRow[] = [];
const openCards = () => UNLOCK_CARDS.filter(({ id }) => isUnlocked(id));

/** Queues cards for everything that was unlocked in this run. */
function queueNewCards(): void {
  const seen = listed(progress.seenUnlocks);
  const opened = openCards().filter((row) => !openBefore.includes(row) && !seen.includes(row.id));
  openBefore = openCards();
  if (opened.length === 0) return;
  progress.seenUnlocks = [...seen, ...opened.map(({ id }) => id)];
  addUnread(opened);
}

wrap("startGame", "unlock-news", (next) => (request) => {
  openBefore = openCards();
  const started = next(request);
  if (started === true) showSectorUnlocks();
  return started;
});
on("sectorStarted", showSectorUnlocks);

on("breakStarted", () => {
  queueNewCards();
  const next = UNLOCK_CARDS.find(isUnread);
  if (next) showCard(next.id);
});

// A run may end before its next countdown.
on("runEnding", queueNewCards);

// The best sector is reset with each season. The deepest one ever reached is not.
on("savingProgress", () => {
  progress.maxSector = reachedSector();
});

publish("virizaUnlocks", {
  version: "1.3.1",
  list: UNLOCK_CARDS,
  has: isUnlocked,
  reached: reachedSector,
  show: showCard,
});
