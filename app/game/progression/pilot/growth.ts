/**
 * What a pilot earns beside coins: experience and the levels that it gives, materials, skill with each ship and gun; and
 * the route picked for the next runs. All of it is part of the pilot's record, whose `pilotXp` is the one value of
 * experience. A copy stands in the store under a key of its own and travels with the account.
 */

import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { on } from "../../core/moments";
import { after, ops } from "../../core/operations";
import { getPilotLevel } from "../../core/state/lookups";
import { pilotLevelFor } from "../../core/state/pilot-level";
import { progress } from "../../core/state/progress";
import { isPlainRecord } from "../record/plain-values";

const KEY = "drovanneMegaStatsV15";
export const MATERIALS_PER_LEVEL = 25;

export interface MegaStatsRecord {
  /** As it was at the last save. */
  pilotXp: number;
  /** Kills by "ship:" or "weapon:" and its id; a boss ship counts as five. */
  mastery: Record<string, number>;
  materials: number;
  /** The route picked for every next run; empty: each sector has its own. */
  lastRouteId: string;
  /** Whether words rise beside the ship. */
  combatText: boolean;
  buildName: string;
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Absent until the pilot has earned or chosen something. */
    virizaMegaStats?: MegaStatsRecord;
  }
}

const DEFAULT_MEGA: Readonly<MegaStatsRecord> = Object.freeze({
  pilotXp: 0,
  mastery: Object.freeze({}),
  materials: 0,
  lastRouteId: "",
  combatText: true,
  buildName: "Davevo Zadero",
});

/** The experience at which a level begins. */
export const xpForLevel = (level: number) => 140 * (level - 1) ** 2;

/** To read. The record may be replaced at any time: ask again. */
export function getMega(): Readonly<MegaStatsRecord> {
  return progress.virizaMegaStats ?? DEFAULT_MEGA;
}

/** To change. */
function own(): MegaStatsRecord {
  const kept = progress.virizaMegaStats;
  if (kept?.mastery) return kept;
  const whole = { ...DEFAULT_MEGA, ...kept, mastery: {} };
  progress.virizaMegaStats = whole;
  return whole;
}

export function changeMega(changes: Partial<Pick<MegaStatsRecord, "lastRouteId" | "combatText">>): void {
  Object.assign(own(), changes);
  ops.saveProgress();
}

/** Adds experience; gives how many levels that brought. */
export function addXp(amount: number): number {
  const level = getPilotLevel();
  progress.pilotXp = Math.max(0, progress.pilotXp + Math.round(amount));
  const gained = Math.max(0, pilotLevelFor(progress.pilotXp) - level);
  if (gained > 0) addMaterials(MATERIALS_PER_LEVEL * gained);
  ops.requestProgressSave();
  return gained;
}

export function addMaterials(amount: number): void {
  const record = own();
  record.materials = Math.max(0, (Number(record.materials) || 0) + amount);
}

export function addMastery(amount: number, type: "ship" | "weapon" = "ship"): void {
  const { mastery } = own();
  const key = type === "ship" ? `ship:${progress.hero}` : `weapon:${progress.weapon}`;
  mastery[key] = Math.max(0, (Number(mastery[key]) || 0) + amount);
}

function storedCopy(): Partial<MegaStatsRecord> | undefined {
  try {
    const stored: unknown = JSON.parse(safeStorageGet(KEY) ?? "");
    return isPlainRecord(stored) ? stored : undefined;
  } catch {
    return undefined;
  }
}

/** Records made apart may differ: the larger experience counts. */
after("loadProgress", "pilot-growth", () => {
  const copy = storedCopy();
  if (!copy) return;
  progress.virizaMegaStats ??= { ...DEFAULT_MEGA, mastery: {}, ...copy };
  progress.pilotXp = Math.max(progress.pilotXp, Math.floor(Number(copy.pilotXp)) || 0);
});

/** Saving may bring in what another tab has written, so the copy follows it. */
// After all that this save itself has brought.
on(
  "savingProgress",
  () => {
    if (progress.virizaMegaStats) progress.virizaMegaStats.pilotXp = progress.pilotXp;
  },
  { order: "last" },
);

on("progressSaved", () => {
  if (!progress.virizaMegaStats) return;
  const text = JSON.stringify(progress.virizaMegaStats);
  if (text !== safeStorageGet(KEY)) safeStorageSet(KEY, text);
});
