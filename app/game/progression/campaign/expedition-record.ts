/**
 * The expedition's saved record: which difficulties the pilot has unlocked, finished and selected. It is read from
 * storage each time, because a cloud copy may replace it.
 */

import { parseRecord, safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { dayId } from "../../core/values/calendar";
import { DIFFICULTIES, type ExpeditionMode } from "./expedition.data";

interface ExpeditionRecord {
  /** Id of the selected mode. */
  difficulty: string;
  unlockedDifficulties: string[];
  /** The UTC date on which the mode was selected. It seeds the checkpoints' events. */
  dailySeed: string;
  /** Ids of the modes in which the pilot has finished the campaign. */
  completedDifficulties: string[];
}

const KEY = "drovanneSectorExpeditionV1";
const STANDARD = DIFFICULTIES[0] as ExpeditionMode;

/** Keeps only the ids of existing modes, in the order of their table. */
const validModes = (ids: unknown): string[] =>
  Array.isArray(ids) ? DIFFICULTIES.map(({ id }) => id).filter((id) => ids.includes(id)) : [];

/** Parses the stored text. Anything missing or invalid falls back to Standard. */
export function parseExpedition(text: string | null, today: string): ExpeditionRecord {
  const stored: Partial<Record<keyof ExpeditionRecord, unknown>> = parseRecord(text);
  const unlockedDifficulties = validModes([STANDARD.id, ...validModes(stored.unlockedDifficulties)]);
  return {
    difficulty: unlockedDifficulties.find((id) => id === stored.difficulty) ?? STANDARD.id,
    unlockedDifficulties,
    dailySeed: typeof stored.dailySeed === "string" && stored.dailySeed ? stored.dailySeed : today,
    completedDifficulties: validModes(stored.completedDifficulties),
  };
}

/** The record after finishing the campaign in the selected mode. Finishing Standard unlocks all other modes. */
export function withCampaignDone(record: ExpeditionRecord): ExpeditionRecord {
  const completedDifficulties = validModes([...record.completedDifficulties, record.difficulty]);
  if (record.difficulty !== STANDARD.id) return { ...record, completedDifficulties };
  return { ...record, completedDifficulties, unlockedDifficulties: DIFFICULTIES.map(({ id }) => id) };
}

export function expedition(): ExpeditionRecord {
  return parseExpedition(safeStorageGet(KEY), dayId());
}

export function saveExpedition(next: ExpeditionRecord): void {
  safeStorageSet(KEY, JSON.stringify(next));
}

/** Selects the mode for the next runs; false if it is locked. */
export function chooseMode(id: string): boolean {
  const current = expedition();
  if (!current.unlockedDifficulties.includes(id)) return false;
  saveExpedition({ ...current, difficulty: id, dailySeed: dayId() });
  return true;
}

export function currentMode(): ExpeditionMode {
  return DIFFICULTIES.find(({ id }) => id === expedition().difficulty) ?? STANDARD;
}
