/**
 * Migrates the pilot's record to the current version. Runs before every save, and changes nothing if it is up to date.
 */

import { publish, services } from "../../core/services";
import type { ProgressRecord } from "../../core/state/progress";
import { gameplay } from "../../core/state/settings";
import { clampedNumber, isPlainRecord, type PlainRecord } from "./plain-values";

/** Marks that a migration was applied to the record. Some older versions wrote what it consisted of. */
interface VersionMark {
  /** Date and time, in ms since 1970. */
  installedAt: number;
  [part: string]: number | boolean | string;
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    saveVersion?: number;
    /** Always the same as `saveVersion`. */
    virizaSaveVersion?: number;
    /** The price of the removed melee weapons has been refunded. */
    retiredMeleeRefunded?: boolean;
    v35Stability?: VersionMark;
    v36Cleanup?: VersionMark;
    v37BugfixSweep?: VersionMark;
    v105Balance?: VersionMark;
    v106Presentation?: VersionMark;
    /** A copy of the gameplay settings at the last save. */
    v32Settings?: PlainRecord;
    routeHistory?: unknown[];
    shipBuilder?: PlainRecord;
    /** The best result from before the first score season. */
    classicBestScore?: number;
    classicBestSector?: number;
    classicBestWave?: number;
    /** The deepest sector ever reached, counted from 1. */
    maxSector?: number;
  }
}

declare module "../../core/services" {
  interface Services {
    VirizaStabilityV35: { version: string; saveVersion: number; migrateProgressObject(record: ProgressRecord): void };
    VirizaV36Cleanup: { version: string; migrateProgress(record: ProgressRecord): void };
  }
}

/** Only the newest routes are kept. */
export const ROUTE_HISTORY_LENGTH = 12;

function raiseVersion(record: ProgressRecord, version: number): void {
  record.saveVersion = Math.max(Number(record.saveVersion) || 1, version);
  record.virizaSaveVersion = record.saveVersion;
}

/** Makes fields valid on which other modules rely. */
function fixFields(record: ProgressRecord): void {
  record.routeHistory = Array.isArray(record.routeHistory) ? record.routeHistory.slice(-ROUTE_HISTORY_LENGTH) : [];
  if (!isPlainRecord(record.bossIntel)) record.bossIntel = {};
  record.musicVolume = clampedNumber(record.musicVolume ?? record.volume ?? 0.75, 0, 0, 1);
  record.sfxVolume = clampedNumber(record.sfxVolume ?? record.volume ?? 0.85, 0, 0, 1);
}

function migrateToVersion35(record: ProgressRecord): void {
  raiseVersion(record, 35);
  const installedAt = record.v35Stability?.installedAt ?? Date.now();
  record.v35Stability = { installedAt, safeMeshCleanup: true, hangarManager: true, sectorVisualFix: true };
  if (!isPlainRecord(record.v32Settings)) record.v32Settings = {};
  fixFields(record);
}

function migrateToVersion36(record: ProgressRecord): void {
  raiseVersion(record, 36);
  record.v36Cleanup = {
    installedAt: record.v36Cleanup?.installedAt ?? Date.now(),
    singleRenderAuthority: true,
    singleCleanupAuthority: true,
    singleHangarAuthority: true,
    oldWatchdogsReduced: true,
  };
  if (!isPlainRecord(record.shipBuilder)) {
    const { shipBuild, customShip, hangarBuild } = record as unknown as PlainRecord;
    record.shipBuilder = ([shipBuild, customShip, hangarBuild].find(isPlainRecord) ?? {}) as PlainRecord;
  }
  fixFields(record);
}

export function migrateRecord(record: ProgressRecord): void {
  migrateToVersion36(record);
  migrateToVersion35(record);
  record.v32Settings = { ...gameplay };
  raiseVersion(record, 37);
  record.v37BugfixSweep ??= { installedAt: Date.now(), safeCleanup: true, safeRender: true };
  record.v105Balance ??= { installedAt: Date.now(), version: services.VirizaBalanceV105?.version ?? "" };
  record.v106Presentation ??= { installedAt: Date.now(), version: services.VirizaPresentationV106?.version ?? "" };
}

publish("VirizaStabilityV35", {
  version: "v35-stability-cleanup-manager",
  saveVersion: 35,
  migrateProgressObject: migrateToVersion35,
});
publish("VirizaV36Cleanup", {
  version: "v36-patch-chain-cleanup-single-authority",
  migrateProgress: migrateToVersion36,
});
