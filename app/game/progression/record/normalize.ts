/** Normalises a stored record: every known field gets its type and limits, and unknown fields are kept. */

import { uniqueTexts } from "../../core/browser/storage";
import { normalizeShipColors } from "../../core/state/ship-paint";
import { LEVELS } from "../../core/tables";
import { MAX_PLAYER_UPGRADE_LEVEL, MAX_WEAPON_LEVEL, WAVES_PER_LEVEL } from "../../core/tables/constants";
import { MAX_LIST } from "./merge";
import { clampedInt, clampedNumber, isPlainRecord, type PlainRecord, plainText } from "./plain-values";
import { retireMeleeProgress } from "./retired-melee";
import { migrateScoreSeason } from "./score-season";

/** The minimum version of a stored record. */
const STORED_VERSION = 43;

/**
 * Whole numbers from 0 up. A missing or unreadable one becomes 0.
 */
const COUNTERS = [
  "coins",
  "bestScore",
  "bestCombo",
  "pilotXp",
  "totalRunsStarted",
  "totalSectorsLaunched",
  "pilotCreatedAt",
  "lastSeen",
];
const VOLUMES = ["volume", "musicVolume", "sfxVolume"];
const RECORDS = ["weaponLevels", "shipSkills", "weaponSpecs", "bossIntel", "v32Settings"];
const LISTS = ["completedQuests", "completedDailyChallenges", "completedWeeklyChallenges", "unlockedCampaignNodes"];

/**
 * Throws if the input isn't an object; damaged fields inside one are replaced instead. `contentOf`
 * compares records by this result, so the same content has to give the same values each time.
 */
export function normalizeProgress(input: unknown): PlainRecord {
  if (!isPlainRecord(input)) throw new Error("Invalid pilot profile.");
  const record = migrateScoreSeason(retireMeleeProgress(input));
  delete record.accountToken; // a secret that older versions stored here

  for (const key of COUNTERS) record[key] = clampedInt(record[key]);
  for (const key of ["healthLevel", "armorLevel"]) {
    record[key] = clampedInt(record[key], 1, 1, MAX_PLAYER_UPGRADE_LEVEL);
  }
  // Sectors and waves count from 1 here, so a stored 0 becomes 1, and a value beyond the tables is
  // cut to the last one.
  record.bestSector = clampedInt(record.bestSector, 1, 1, LEVELS.length);
  record.bestWave = clampedInt(record.bestWave, 1, 1, WAVES_PER_LEVEL);
  // Missing volumes stay missing. If they were filled in here, `fixFields` could no longer take
  // the music and effects volume from the older `volume`.
  for (const key of VOLUMES) if (key in record) record[key] = clampedNumber(record[key], 0.75, 0, 1);
  // Has to come before the weapon levels are read, because `Object.entries` throws on undefined.
  for (const key of RECORDS) if (!isPlainRecord(record[key])) record[key] = {};
  record.weaponLevels = Object.fromEntries(
    Object.entries(record.weaponLevels as PlainRecord).map(([id, level]) => [
      id,
      clampedInt(level, 1, 1, MAX_WEAPON_LEVEL),
    ]),
  );
  // Keeps the newest entries. A current goal that got lost here would be paid again.
  for (const key of LISTS) record[key] = uniqueTexts(record[key]).slice(-MAX_LIST);
  // The starting weapon is put first and the set drops its repeat: laser, pulse becomes pulse,
  // laser. An empty or damaged list still leaves one weapon.
  record.ownedWeapons = [...new Set(["pulse", ...uniqueTexts(record.ownedWeapons)])];
  record.ownedCosmetics = [...new Set(["default", ...uniqueTexts(record.ownedCosmetics)])];
  if ("playerName" in record) {
    // Removes control characters.
    record.playerName = plainText(record.playerName)
      .replace(/[^\x20-\x7e\x80-\uffff]/g, "")
      .slice(0, 18);
  }
  if ("shipColors" in record) record.shipColors = normalizeShipColors(record.shipColors);

  // Raises the version but never lowers it: 37 or a missing one becomes 43, while 50 stays 50.
  record.saveVersion = Math.max(STORED_VERSION, clampedInt(record.saveVersion, STORED_VERSION));
  record.virizaSaveVersion = record.saveVersion;
  return record;
}
