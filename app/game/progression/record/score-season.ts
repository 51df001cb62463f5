/** Moves a record into the present score season: the old best becomes the classic one, the season starts from zero. */

import { SCORE_SEASON } from "../../core/state/progress";
import { LEVELS } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { clampedNumber, clampedWhole, isPlainRecord } from "./plain-values";

/** Changes the record in place and gives it back; one already in the season stays as it is. */
export function migrateScoreSeason<T>(record: T): T {
  if (!isPlainRecord(record) || clampedNumber(record.scoreSeason) >= SCORE_SEASON) return record;
  const fields = record as Record<string, unknown>;
  const best = clampedWhole(fields.bestScore);
  if (best > clampedWhole(fields.classicBestScore)) {
    fields.classicBestScore = best;
    fields.classicBestSector = clampedWhole(fields.bestSector, 1, 1, LEVELS.length);
    fields.classicBestWave = clampedWhole(fields.bestWave, 1, 1, WAVES_PER_LEVEL);
  }
  fields.maxSector = Math.max(clampedWhole(fields.maxSector), clampedWhole(fields.bestSector, 0, 0, LEVELS.length));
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
