/** Anonymous statistics: how far newcomers get, by day, platform and step. */
import type { Database } from "./database.ts";

export const PLATFORMS = ["windows", "android-app", "android-web", "mobile-web", "itch", "web"];
/**
 * "menu" is in two of these lists, so it is both a step of its own and, as "leave:menu", a place
 * to leave from.
 */
const STEPS = [
  ..."visit day2 week menu login-screen ready guest signin run-start wave1 sector2 run-end".split(" "),
  ..."tutorial-skipped guest-autostart".split(" "),
  ..."loading loading-screen run after-run menu".split(" ").map((stage) => `leave:${stage}`),
];

export class Newcomers {
  constructor(readonly database: Database) {}

  /** Counts a step. Unknown steps are ignored. */
  async count(platform: string, step: string, stage: string): Promise<void> {
    // Step "leave" at stage "run" becomes "leave:run"; for other steps the stage is ignored.
    const name = step === "leave" ? `leave:${stage}` : step;
    if (!PLATFORMS.includes(platform) || !STEPS.includes(name)) return;
    // The database itself adds one, so counts arriving together aren't lost. Days are in UTC.
    await this.database.query(
      `insert into newcomers (day, platform, step, count) values ($1, $2, $3, 1)
        on conflict (day, platform, step) do update set count = newcomers.count + 1`,
      [new Date().toISOString().slice(0, 10), platform, name],
    );
  }
}
