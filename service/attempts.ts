/**
 * Limits attempts like `RateLimit`, but counts them in the database: so the limit holds for all processes of the service
 * together, and after a restart.
 */
import { type Database, deleteRows } from "./database.ts";
import { tooManyAttempts } from "./refusal.ts";

export class Attempts {
  constructor(
    readonly database: Database,
    readonly maxAttempts: number,
    readonly windowMs: number,
  ) {}

  /** Counts an attempt at a name, and throws a 429 once the client has used up all of theirs. */
  async check(client: string, name: string): Promise<void> {
    const now = Date.now();
    // An end that is too far away was written when the service's clock was wrong.
    const isOn = "attempts.ends_at > $2 and attempts.ends_at < $4";
    const [row] = await this.database.query<{ count: number; ends_at: number }>(
      `insert into attempts (caller, count, ends_at) values ($1, 1, $3)
          on conflict (caller) do update set
            count = case when ${isOn} then attempts.count + 1 else 1 end,
            ends_at = case when ${isOn} then attempts.ends_at else excluded.ends_at end
          returning count, ends_at`,
      [`${client} ${name}`, now, now + this.windowMs, now + 2 * this.windowMs],
    );
    if (row && row.count > this.maxAttempts) throw tooManyAttempts(row.ends_at - now);
  }

  async reset(client: string, name: string): Promise<void> {
    await this.database.query("delete from attempts where caller = $1", [`${client} ${name}`]);
  }

  forgetOld(): Promise<void> {
    return deleteRows(this.database, "attempts", "caller", "ends_at < $1", Date.now());
  }
}
