/** The pilots' profiles. Each upload names the revision that it knows; one that knows an older one is told the present. */
import type { Database } from "./database.ts";
import { numberOf, Outrun, Refusal } from "./router.ts";
import { type Standing, standingOf } from "./standings.ts";

/** Which upload this is: the page that sends it, and its number there. */
export interface UploadMark {
  sessionId: string;
  number: number;
}

export interface StoredProfile {
  profile: object | null;
  revision: number;
  /**
   * The last upload of each page that was taken. A page whose answer was lost, or
   * that closed before it came, finds out here.
   */
  uploads: Record<string, number>;
}

/** Pages whose last upload is remembered. */
const MAX_PAGES = 50;

export class Profiles {
  constructor(readonly database: Database) {}

  async get(accountId: string): Promise<StoredProfile> {
    return read(await this.#row(accountId));
  }

  async put(accountId: string, profile: object, revision: number, mark: UploadMark): Promise<StoredProfile> {
    const row = await this.#row(accountId);
    const present = read(row);
    if (present.revision !== revision) throw new Refusal(409, "profile-conflict", { ...present });
    const next = { profile, revision: revision + 1, uploads: withMark(present.uploads, mark) };
    const columns = {
      account: accountId,
      revision: next.revision,
      ...standingOf(profile, row, Date.now()),
      uploads: JSON.stringify(next.uploads),
      profile: JSON.stringify(profile),
    };
    const names = Object.keys(columns);
    const taken = await this.database.query(
      `insert into profiles (${names}) values (${names.map((_, index) => `$${index + 1}`)})
        on conflict (account) do update set ${names.map((name) => `${name} = excluded.${name}`)}
          where profiles.revision = excluded.revision - 1
        returning revision`,
      Object.values(columns),
    );
    if (taken.length === 0) throw new Outrun();
    return next;
  }

  /**
   * Puts the weekly operation's reward into a profile, once a week; false when that
   * has been done. The page finds out by the revision, which it does not know.
   */
  async reward(accountId: string, week: string, coins: number): Promise<boolean> {
    for (;;) {
      const { profile, revision } = await this.get(accountId);
      if (!profile) return false;
      const [row] = await this.database.query<{ rewarded_week: string | null }>(
        `update profiles set profile = $3, revision = revision + 1, rewarded_week = $4
          where account = $1 and revision = $2 and rewarded_week is distinct from $4 returning rewarded_week`,
        [accountId, revision, JSON.stringify(withReward(profile, coins)), week],
      );
      if (row) return true;
      const [present] = await this.database.query<{ rewarded_week: string | null }>(
        "select rewarded_week from profiles where account = $1",
        [accountId],
      );
      if (!present || present.rewarded_week === week) return false; // else the page has written meanwhile
    }
  }

  async #row(accountId: string): Promise<ProfileRow | undefined> {
    const [row] = await this.database.query<ProfileRow>("select * from profiles where account = $1", [accountId]);
    return row;
  }
}

type ProfileRow = Standing & { revision: number; uploads: string; profile: string };

function read(row?: ProfileRow): StoredProfile {
  if (!row) return { profile: null, revision: 0, uploads: {} };
  return { profile: JSON.parse(row.profile), revision: row.revision, uploads: JSON.parse(row.uploads) };
}

/** The pilot's record as a profile holds it, twice; the page's own matter but for these fields. */
interface KeptRecord {
  coins?: number;
  expeditionMedals?: string[];
  gameProgress?: KeptRecord;
}

function withReward(record: KeptRecord, coins: number): KeptRecord {
  const { gameProgress, expeditionMedals: medals } = record;
  return {
    ...record,
    coins: numberOf(record.coins) + coins,
    expeditionMedals: [...new Set([...(Array.isArray(medals) ? medals : []), "deep-orbit"])],
    ...(gameProgress && { gameProgress: withReward(gameProgress, coins) }),
  };
}

function withMark(uploads: Record<string, number>, { sessionId, number }: UploadMark): Record<string, number> {
  if (!sessionId) return uploads;
  const others = Object.entries(uploads).filter(([id]) => id !== sessionId);
  return Object.fromEntries([...others, [sessionId, number]].slice(-MAX_PAGES));
}
