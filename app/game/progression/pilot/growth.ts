/**
 * What pilots earn besides coins: experience (XP), levels, materials, and mastery of each ship and gun.
 *
 * `progress.pilotXp` has the pilot's XP. Everything else is in `progress.virizaMegaStats`, which also gets a copy of the
 * XP at each save. That record is saved a second time under its own storage key, which syncs with the account.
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

interface MegaStatsRecord {
  /** Copied from `progress.pilotXp` at each save. */
  pilotXp: number;
  /** Kills by ship and weapon, with keys such as "ship:scout". A boss counts as five for the ship. */
  mastery: Record<string, number>;
  materials: number;
  /** The route picked for all next runs. If empty, each sector uses its own. */
  lastRouteId: string;
  /** Whether texts such as "+7 XP" appear next to the ship. */
  combatText: boolean;
  buildName: string;
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** Missing until the pilot has earned or chosen something. */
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

/** The XP needed to reach a level. */
export const xpForLevel = (level: number) => 140 * (level - 1) ** 2;

/** Read-only. Don't keep the result: a sync may replace the record at any time. */
export function getMega(): Readonly<MegaStatsRecord> {
  return progress.virizaMegaStats ?? DEFAULT_MEGA;
}

/** The same record for writing. Creates it, or its missing fields. */
function editableMega(): MegaStatsRecord {
  const existing = progress.virizaMegaStats;
  if (existing?.mastery) return existing;
  const complete = { ...DEFAULT_MEGA, ...existing, mastery: {} };
  progress.virizaMegaStats = complete;
  return complete;
}

export function changeMega(changes: Partial<Pick<MegaStatsRecord, "lastRouteId" | "combatText">>): void {
  Object.assign(editableMega(), changes);
  ops.saveProgress();
}

/** Adds XP and returns the number of levels gained. */
export function addXp(amount: number): number {
  const level = getPilotLevel();
  progress.pilotXp = Math.max(0, progress.pilotXp + Math.round(amount));
  const gained = Math.max(0, pilotLevelFor(progress.pilotXp) - level);
  if (gained > 0) addMaterials(MATERIALS_PER_LEVEL * gained);
  ops.requestProgressSave();
  return gained;
}

export function addMaterials(amount: number): void {
  const record = editableMega();
  record.materials = Math.max(0, (Number(record.materials) || 0) + amount);
}

export function addMastery(amount: number, type: "ship" | "weapon" = "ship"): void {
  const { mastery } = editableMega();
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

// The copy may have been synced from another device: the higher XP counts.
after("loadProgress", "pilot-growth", () => {
  const copy = storedCopy();
  if (!copy) return;
  progress.virizaMegaStats ??= { ...DEFAULT_MEGA, mastery: {}, ...copy };
  progress.pilotXp = Math.max(progress.pilotXp, Math.floor(Number(copy.pilotXp)) || 0);
});

// Runs last, because other listeners may still add XP.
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
