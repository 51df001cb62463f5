/** Which expedition modes the pilot has opened, finished and picked. It is read afresh: a cloud copy may replace it. */

import { parseRecord, safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { dayId } from "../../core/values/calendar";
import { DIFFICULTIES, type ExpeditionMode } from "./expedition.data";

export interface ExpeditionRecord {
  /** Id of the picked mode. */
  difficulty: string;
  unlockedDifficulties: string[];
  /** The UTC date on which the mode was picked; the checkpoints' events follow from it. */
  dailySeed: string;
  /** Ids of the modes in which the whole campaign was finished. */
  completedDifficulties: string[];
}

const KEY = "drovanneSectorExpeditionV1";
const STANDARD = DIFFICULTIES[0] as ExpeditionMode;

const known = (ids: unknown): string[] =>
  Array.isArray(ids) ? DIFFICULTIES.map(({ id }) => id).filter((id) => ids.includes(id)) : [];

/** The record in a stored text; whatever is amiss in it counts as Standard. */
export function parseExpedition(text: string | null, today: string): ExpeditionRecord {
  const stored: Partial<Record<keyof ExpeditionRecord, unknown>> = parseRecord(text);
  const unlockedDifficulties = known([STANDARD.id, ...known(stored.unlockedDifficulties)]);
  return {
    difficulty: unlockedDifficulties.find((id) => id === stored.difficulty) ?? STANDARD.id,
    unlockedDifficulties,
    dailySeed: typeof stored.dailySeed === "string" && stored.dailySeed ? stored.dailySeed : today,
    completedDifficulties: known(stored.completedDifficulties),
  };
}

/** The record once the campaign is finished in its mode: in Standard that opens all others. */
export function withCampaignDone(record: ExpeditionRecord): ExpeditionRecord {
  const completedDifficulties = known([...record.completedDifficulties, record.difficulty]);
  if (record.difficulty !== STANDARD.id) return { ...record, completedDifficulties };
  return { ...record, completedDifficulties, unlockedDifficulties: DIFFICULTIES.map(({ id }) => id) };
}

let readText: string | null | undefined;
let record: ExpeditionRecord;

export function expedition(): ExpeditionRecord {
  const text = safeStorageGet(KEY);
  if (text !== readText) {
    readText = text;
    record = parseExpedition(text, dayId());
  }
  return record;
}

export function saveExpedition(next: ExpeditionRecord): void {
  safeStorageSet(KEY, JSON.stringify(next));
}

/** Picks a mode for the runs to come; false while it is locked. */
export function chooseMode(id: string): boolean {
  const now = expedition();
  if (!now.unlockedDifficulties.includes(id)) return false;
  saveExpedition({ ...now, difficulty: id, dailySeed: dayId() });
  return true;
}

export function currentMode(): ExpeditionMode {
  return DIFFICULTIES.find(({ id }) => id === expedition().difficulty) ?? STANDARD;
}
