/**
 * Moves a record into the current score season: the old best score becomes the "classic" one, and scores restart at 0.
 */

import { SCORE_SEASON } from "../../core/state/progress";
import { LEVELS } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { clampedInt, clampedNumber, isPlainRecord } from "./plain-values";

/** Changes and returns the record. One that is in the current season already stays as it is. */
export function migrateScoreSeason<T>(record: T): T {
  if (!isPlainRecord(record) || clampedNumber(record.scoreSeason) >= SCORE_SEASON) return record;
  const fields = record as Record<string, unknown>;
  const best = clampedInt(fields.bestScore);
  if (best > clampedInt(fields.classicBestScore)) {
    fields.classicBestScore = best;
    fields.classicBestSector = clampedInt(fields.bestSector, 1, 1, LEVELS.length);
    fields.classicBestWave = clampedInt(fields.bestWave, 1, 1, WAVES_PER_LEVEL);
  }
  fields.maxSector = Math.max(clampedInt(fields.maxSector), clampedInt(fields.bestSector, 0, 0, LEVELS.length));
  Object.assign(fields, {
    bestScore: 0,
    bestSector: 1,
    bestWave: 1,
    runScore: 0,
    dailyChalScore: 0,
    endlessWeekScore: 0,
    scoreSeason: SCORE_SEASON,
  });
  return record;
}
