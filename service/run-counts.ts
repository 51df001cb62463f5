/** Counts how runs end, by day, kind of device, mode, sector and gun. Nobody is named, and no single run is kept. */
import { LEVELS } from "../app/game/core/tables/sectors.data.ts";
import { WEAPONS } from "../app/game/core/tables/weapons.data.ts";
import type { Database } from "./database.ts";
import { PLATFORMS } from "./newcomers.ts";
import { fieldsOf } from "./router.ts";

const MODES = ["campaign", "endless"];
const REASONS = ["carrier", "hull", "won", "other", "restart", "quit"];
const MOST_SECONDS = 86_400;
const MOST_FRAMES = 1000;

export class RunCounts {
  constructor(readonly database: Database) {}

  /** Adds a run's summary; one that fits no count is left out. */
  async add(summary: unknown): Promise<void> {
    const { platform, mode, reason, weapon, endSector, durationS, fpsMedian } = fieldsOf(summary);
    const isKnown = [
      PLATFORMS.includes(platform as string),
      MODES.includes(mode as string),
      REASONS.includes(reason as string),
      WEAPONS.some(({ id }) => id === weapon),
      isWithin(endSector, 1, LEVELS.length),
      isWithin(durationS, 0, MOST_SECONDS),
      isWithin(fpsMedian, 0, MOST_FRAMES),
    ];
    if (isKnown.includes(false)) return;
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

function isWithin(value: unknown, least: number, most: number): boolean {
  return Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most;
}
