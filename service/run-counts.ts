/** Anonymous statistics: how runs end, by day, platform, mode, sector and gun. Single runs aren't stored. */
import { LEVELS } from "../app/game/core/tables/sectors.data.ts";
import { WEAPONS } from "../app/game/core/tables/weapons.data.ts";
import type { Database } from "./database.ts";
import { PLATFORMS } from "./newcomers.ts";
import { fieldsOf } from "./router.ts";

const MODES = ["campaign", "endless"];
const REASONS = ["carrier", "hull", "won", "other", "restart", "quit"];
/**
 * With the next limit, this bounds what one report can add to a row's sums.
 */
const MAX_SECONDS = 86_400;
const MAX_FRAME_RATE = 1000;

/**
 * Rows hold sums, so averages come from dividing by `runs`. `frames` adds up median frame rates:
 * 120 over 2 runs means 60 per second.
 */
export class RunCounts {
  constructor(readonly database: Database) {}

  /** Adds a run's summary. Summaries with invalid values are ignored. */
  async add(summary: unknown): Promise<void> {
    // A body that isn't an object gives no fields, so the checks fail and nothing is stored.
    const { platform, mode, reason, weapon, endSector, durationS, fpsMedian } = fieldsOf(summary);
    const checks = [
      PLATFORMS.includes(platform as string),
      MODES.includes(mode as string),
      REASONS.includes(reason as string),
      WEAPONS.some(({ id }) => id === weapon),
      isBetween(endSector, 1, LEVELS.length),
      isBetween(durationS, 0, MAX_SECONDS),
      isBetween(fpsMedian, 0, MAX_FRAME_RATE),
    ];
    if (checks.includes(false)) return;
    // The first report of a combination inserts a row; later ones add to it, with `excluded`
    // holding the new values. Being one statement, it needs no prior read that a simultaneous
    // report could outdate. The conflict clause needs a unique key over these six columns.
    await this.database.query(
      `insert into run_counts (day, platform, mode, reason, weapon, sector, runs, seconds, frames)
        values ($1, $2, $3, $4, $5, $6, 1, $7, $8)
        on conflict (day, platform, mode, reason, weapon, sector) do update set runs = run_counts.runs + 1,
          seconds = run_counts.seconds + excluded.seconds, frames = run_counts.frames + excluded.frames`,
      [
        new Date().toISOString().slice(0, 10),
        platform,
        mode,
        reason,
        weapon,
        endSector,
        durationS,
        fpsMedian,
      ] as string[],
    );
  }
}

/**
 * Both limits are included. Strings, fractions and NaN fail, since nothing is converted.
 */
function isBetween(value: unknown, min: number, max: number): boolean {
  return Number.isSafeInteger(value) && (value as number) >= min && (value as number) <= max;
}
