/**
 * The record's main copy, which all tabs of a browser share. A tab writes only what
 * has changed in it, and joins what another has written. Browsers let a tab write
 * before it has seen the last writing of another: so each copy names the writings
 * that it builds on, and a tab whose own is missing there puts it in again.
 */

import { PAGE_ID } from "../../core/browser/page-id";
import { createDefaultProgress, progress } from "../../core/state/progress";
import { STORAGE_KEY } from "../../core/tables/constants";
import { parseObject } from "./bounded-json";
import { liveRecord, refillRecord } from "./loaded-record";
import { contentOf, joinWithStored } from "./own-changes";
import { clampedWhole, hasAllOf, isPlainRecord, type PlainRecord } from "./plain-values";
import { writeProgress } from "./stored-copies";

/** Tabs that a copy names, and writings that a tab remembers. */
const REMEMBERED = 6;

/** The main copy as this tab last read or wrote it; no text while there is none that can be read. */
let knownText: string | null = null;
let knownContent = "{}";
/** Number of the last writing of each tab that the copy builds on. */
let savedBy: Record<string, unknown> = {};
let writings = 0;
/** What the copy held when it last named each of this tab's writings; 0 stands for none. */
const heldAt = new Map<number, string>();

export function hasOwnChanges(): boolean {
  return contentOf(progress) !== knownContent;
}

/** Notes what the record was loaded from. */
export function noteLoaded(text: string | null, stored: PlainRecord): void {
  note(text, stored, 0);
}

function note(text: string | null, stored: PlainRecord, ownWriting: number): void {
  const { savedBy: marks, ...record } = stored;
  savedBy = isPlainRecord(marks) ? marks : {};
  knownText = text;
  knownContent = contentOf(record);
  heldAt.set(ownWriting, knownContent);
  for (const old of heldAt.keys()) if (old !== 0 && old <= writings - REMEMBERED) heldAt.delete(old);
}

/** Whether the record differs from the copy; first joins what another tab has written into it. */
export function needsWriting(): boolean {
  const text = localStorage.getItem(STORAGE_KEY);
  // A copy that was removed elsewhere stays so until something happens here.
  if (knownText !== null && (text === knownText || text === null)) return hasOwnChanges();
  if (text !== null) joinCopy(text);
  return knownText === null || hasOwnChanges();
}

function joinCopy(text: string): void {
  const fallback = createDefaultProgress();
  let stored: PlainRecord = {};
  try {
    stored = parseObject(text);
  } catch {
    // It is as good as empty.
  }
  if (!hasAllOf(stored, fallback)) {
    // No tab has written this. Our record takes its place, and it must not become the backup.
    localStorage.removeItem(STORAGE_KEY);
    knownText = null;
    return;
  }
  const { savedBy: marks, ...record } = stored;
  const seen = isPlainRecord(marks) ? clampedWhole(marks[PAGE_ID]) : 0;
  const before = heldAt.get(seen) ?? knownContent;
  const joined = contentOf(progress) === before ? record : joinWithStored(progress, parseObject(before), record);
  refillRecord(progress, liveRecord(fallback, joined));
  note(text, stored, seen);
}

/** Writes the record. A failure of the store passes through. */
export function writeCopy(): void {
  const others = Object.entries(savedBy).filter(([tab]) => tab !== PAGE_ID);
  const marks = Object.fromEntries([...others, [PAGE_ID, writings + 1]].slice(-REMEMBERED));
  const record = { ...progress, savedBy: marks };
  const text = writeProgress(localStorage, record);
  writings++;
  note(text, record as unknown as PlainRecord, writings);
}

/** Whether the copy holds all that was saved last. */
export function isCopySafe(): boolean {
  return knownText !== null;
}
