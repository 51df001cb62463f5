/** The normal form of a stored record: every known field of its kind and within its bounds, unknown ones kept. */

import { uniqueTexts } from "../../core/browser/storage";
import { normalizeShipColors } from "../../core/state/ship-paint";
import { LEVELS } from "../../core/tables";
import { MAX_PLAYER_UPGRADE_LEVEL, MAX_WEAPON_LEVEL, WAVES_PER_LEVEL } from "../../core/tables/constants";
import { MAX_LIST } from "./merge";
import { clampedNumber, clampedWhole, isPlainRecord, type PlainRecord, plainText } from "./plain-values";
import { retireMeleeProgress } from "./retired-melee";
import { migrateScoreSeason } from "./score-season";

/** Every stored copy carries at least this version. */
const STORED_VERSION = 43;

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

export function normalizeProgress(input: unknown): PlainRecord {
  if (!isPlainRecord(input)) throw new Error("Invalid pilot profile.");
  const record = migrateScoreSeason(retireMeleeProgress(input));
  delete record.accountToken; // older versions kept it here

  for (const key of COUNTERS) record[key] = clampedWhole(record[key]);
  for (const key of ["healthLevel", "armorLevel"]) {
    record[key] = clampedWhole(record[key], 1, 1, MAX_PLAYER_UPGRADE_LEVEL);
  }
  record.bestSector = clampedWhole(record.bestSector, 1, 1, LEVELS.length);
  record.bestWave = clampedWhole(record.bestWave, 1, 1, WAVES_PER_LEVEL);
  for (const key of VOLUMES) if (key in record) record[key] = clampedNumber(record[key], 0.75, 0, 1);
  for (const key of RECORDS) if (!isPlainRecord(record[key])) record[key] = {};
  record.weaponLevels = Object.fromEntries(
    Object.entries(record.weaponLevels as PlainRecord).map(([id, level]) => [
      id,
      clampedWhole(level, 1, 1, MAX_WEAPON_LEVEL),
    ]),
  );
  // The newest stay: a goal that falls off the list would be paid again.
  for (const key of LISTS) record[key] = uniqueTexts(record[key]).slice(-MAX_LIST);
  record.ownedWeapons = [...new Set(["pulse", ...uniqueTexts(record.ownedWeapons)])];
  record.ownedCosmetics = [...new Set(["default", ...uniqueTexts(record.ownedCosmetics)])];
  if ("playerName" in record) {
    // Without control characters.
    record.playerName = plainText(record.playerName)
      .replace(/[^\x20-\x7e\x80-\uffff]/g, "")
      .slice(0, 18);
  }
  if ("shipColors" in record) record.shipColors = normalizeShipColors(record.shipColors);

  record.saveVersion = Math.max(STORED_VERSION, clampedWhole(record.saveVersion, STORED_VERSION));
  record.virizaSaveVersion = record.saveVersion;
  return record;
}
