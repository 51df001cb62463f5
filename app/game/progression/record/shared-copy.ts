/**
 * The main copy of the pilot's record in localStorage, which all tabs of a browser share. Each tab writes only after
 * changes of its own, and first merges what other tabs have written.
 *
 * Browsers may let a tab write before it can see another tab's last write, which is then lost. To notice that, each
 * copy lists in `savedBy` the last write of every tab that it contains. An example with the tabs A and B:
 *
 * 1. A saves 100 coins as its write 1:   { coins: 100, savedBy: { A: 1 } }
 * 2. A earns 50 and saves again:         { coins: 150, savedBy: { A: 2 } }
 * 3. B has only seen write 1. It spends
 *    30 and overwrites the copy:         { coins: 70, savedBy: { A: 1, B: 1 } }
 * 4. A reads that copy. It contains A's write 1, so everything that A has changed since then is missing. A compares its
 *    record with the copy's content at write 1 and merges the difference, 50 coins, into the copy again:
 *                                        { coins: 120, savedBy: { B: 1, A: 3 } }
 */

import { PAGE_ID } from "../../core/browser/page-id";
import { createDefaultProgress, progress } from "../../core/state/progress";
import { STORAGE_KEY } from "../../core/tables/constants";
import { parseObject } from "./bounded-json";
import { overwriteRecord, toProgressRecord } from "./loaded-record";
import { clampedInt, hasSameFields, isPlainRecord, type PlainRecord } from "./plain-values";
import { writeProgress } from "./stored-copies";
import { contentOf, mergeWithStored } from "./tab-merge";

/** How many tabs `savedBy` lists, and how many of its own writes a tab remembers. */
const MAX_REMEMBERED = 6;

/** The main copy as this tab last read or wrote it. */
const lastSeen = {
  /** Null if there is none, or none that can be read. */
  text: null as string | null,
  content: "{}",
  savedBy: {} as PlainRecord,
};
/** How often this tab has written the copy. */
let writeCount = 0;
/**
 * The copy's content after each of this tab's last writes, by the write's number in `savedBy`. 0 is for a copy that this
 * tab hasn't written.
 */
const contentAtWrite = new Map<number, string>();

export function hasOwnChanges(): boolean {
  return contentOf(progress) !== lastSeen.content;
}

/** Remembers the copy that the record was loaded from. */
export function rememberLoaded(text: string | null, stored: PlainRecord): void {
  remember(text, stored, 0);
}

function remember(text: string | null, stored: PlainRecord, ownWrite: number): void {
  const { savedBy, ...record } = stored;
  const content = contentOf(record);
  Object.assign(lastSeen, { text, content, savedBy: isPlainRecord(savedBy) ? savedBy : {} });
  contentAtWrite.set(ownWrite, content);
  for (const old of contentAtWrite.keys()) {
    if (old !== 0 && old <= writeCount - MAX_REMEMBERED) contentAtWrite.delete(old);
  }
}

/** Merges what other tabs have written into the copy since this tab last saw it. */
export function mergeOtherTabs(): void {
  const text = localStorage.getItem(STORAGE_KEY);
  if (text !== null && text !== lastSeen.text) mergeCopy(text);
}

function mergeCopy(text: string): void {
  const fallback = createDefaultProgress();
  let stored: PlainRecord = {};
  try {
    stored = parseObject(text);
  } catch {
    // Handled like an empty record.
  }
  if (!hasSameFields(stored, fallback)) {
    // The game never writes such a copy. It is removed, so that it can't become the backup when this tab writes.
    localStorage.removeItem(STORAGE_KEY);
    lastSeen.text = null;
    return;
  }
  const { savedBy, ...record } = stored;
  const ownWrite = isPlainRecord(savedBy) ? clampedInt(savedBy[PAGE_ID]) : 0;
  const baseline = contentAtWrite.get(ownWrite) ?? lastSeen.content;
  const hasChanged = contentOf(progress) !== baseline;
  const merged = hasChanged ? mergeWithStored(progress, parseObject(baseline), record) : record;
  overwriteRecord(progress, toProgressRecord(fallback, merged));
  remember(text, stored, ownWrite);
}

/** Whether the copy is missing something. It may also have been unreadable, and then it is written again. */
export function needsWriting(): boolean {
  return lastSeen.text === null || hasOwnChanges();
}

/** Writes the record to the copy. Throws if the storage fails, for example because it is full. */
export function writeCopy(): void {
  const others = Object.entries(lastSeen.savedBy).filter(([tab]) => tab !== PAGE_ID);
  const savedBy = Object.fromEntries([...others, [PAGE_ID, writeCount + 1]].slice(-MAX_REMEMBERED));
  const record = { ...progress, savedBy };
  const text = writeProgress(localStorage, record);
  writeCount++;
  remember(text, record as unknown as PlainRecord, writeCount);
}

/** Whether there is a readable copy with everything that was saved so far. */
export function hasMainCopy(): boolean {
  return lastSeen.text !== null;
}
