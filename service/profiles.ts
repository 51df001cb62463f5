/**
 * The pilots' profiles. Each upload contains the revision that it is based on. If that isn't the latest one, it is
 * rejected, and the page gets the latest profile to merge with.
 */
import type { Database } from "./database.ts";
import { computeRanking, type RankingColumns } from "./ranking.ts";
import { JsonText, numberOf, Refusal, WriteConflict } from "./router.ts";

/** Identifies an upload: the page that sends it, and its number there. */
export interface UploadMark {
  sessionId: string;
  number: number;
}

export interface StoredProfile {
  /** As the page has written it. The service only reads it to add a reward. */
  profile: JsonText | null;
  revision: number;
  /**
   * The last upload of each page that was stored. A page whose response was lost, or that was closed before it arrived,
   * checks this.
   */
  uploads: Record<string, number>;
}

/** The size that a profile may grow to while the disk isn't nearly full. Requests can't be larger either. */
const MAX_GROWTH = 256 * 1024;
/** How many pages are remembered. */
const MAX_PAGES = 50;

export class Profiles {
  constructor(readonly database: Database) {}

  async get(accountId: string): Promise<StoredProfile> {
    const [row] = await this.database.query<Pick<ProfileRow, "profile" | "revision" | "uploads">>(
      "select profile, revision, uploads from profiles where account = $1",
      [accountId],
    );
    if (!row) return { profile: null, revision: 0, uploads: {} };
    return { profile: new JsonText(row.profile), revision: row.revision, uploads: JSON.parse(row.uploads) };
  }

  async save(accountId: string, profile: object, revision: number, mark: UploadMark): Promise<StoredProfile> {
    const [row] = await this.database.query<Omit<ProfileRow, "profile">>(
      "select revision, uploads, week, day, shown from profiles where account = $1",
      [accountId],
    );
    if ((row?.revision ?? 0) !== revision) {
      throw new Refusal(409, "profile-conflict", { ...(await this.get(accountId)) });
    }
    const text = JSON.stringify(profile);
    await this.#refuseIfFull(accountId, text.length);
    const uploads = withMark(row ? JSON.parse(row.uploads) : {}, mark);
    const next = { profile: new JsonText(text), revision: revision + 1, uploads };
    const columns = {
      account: accountId,
      revision: next.revision,
      ...computeRanking(profile, row, Date.now()),
      uploads: JSON.stringify(uploads),
      profile: text,
    };
    const names = Object.keys(columns);
    const written = await this.database.query(
      `insert into profiles (${names}) values (${names.map((_, index) => `$${index + 1}`)})
        on conflict (account) do update set ${names.map((name) => `${name} = excluded.${name}`)}
          where profiles.revision = excluded.revision - 1
        returning revision`,
      Object.values(columns),
    );
    if (written.length === 0) throw new WriteConflict();
    return next;
  }

  /**
   * The less disk space is left, the smaller a profile must be to grow further. So nobody can use up the space that all
   * others need to save.
   */
  async #refuseIfFull(accountId: string, size: number): Promise<void> {
    if (size <= MAX_GROWTH * (await this.database.freeReserve())) return;
    const [row] = await this.database.query<{ size: number }>(
      "select length(profile) as size from profiles where account = $1",
      [accountId],
    );
    if (size <= (row?.size ?? 0)) return;
    throw new Refusal(413, "The online service is full. Your progress is only saved on this device for now.");
  }

  /**
   * Adds the reward of the weekly operation to a profile, once a week. Returns false if that was already done. The page
   * notices at its next upload, because the revision has changed.
   */
  async reward(accountId: string, week: string, coins: number): Promise<boolean> {
    for (;;) {
      const { profile, revision } = await this.get(accountId);
      if (!profile) return false;
      const [row] = await this.database.query<{ rewarded_week: string | null }>(
        `update profiles set profile = $3, revision = revision + 1, rewarded_week = $4
          where account = $1 and revision = $2 and rewarded_week is distinct from $4 returning rewarded_week`,
        [accountId, revision, JSON.stringify(withReward(JSON.parse(profile.text), coins)), week],
      );
      if (row) return true;
      const [latest] = await this.database.query<{ rewarded_week: string | null }>(
        "select rewarded_week from profiles where account = $1",
        [accountId],
      );
      if (!latest || latest.rewarded_week === week) return false; // otherwise the page has uploaded in the meantime: try again
    }
  }
}

type ProfileRow = RankingColumns & { revision: number; uploads: string; profile: string };

/** The part of the profile that a reward changes. The profile contains the pilot's progress twice. */
interface RewardedProgress {
  coins?: number;
  expeditionMedals?: string[];
  gameProgress?: RewardedProgress;
}

function withReward(progress: RewardedProgress, coins: number): RewardedProgress {
  const { gameProgress, expeditionMedals: medals } = progress;
  return {
    ...progress,
    coins: numberOf(progress.coins) + coins,
    expeditionMedals: [...new Set([...(Array.isArray(medals) ? medals : []), "deep-orbit"])],
    ...(gameProgress && { gameProgress: withReward(gameProgress, coins) }),
  };
}

function withMark(uploads: Record<string, number>, { sessionId, number }: UploadMark): Record<string, number> {
  if (!sessionId) return uploads;
  const others = Object.entries(uploads).filter(([id]) => id !== sessionId);
  return Object.fromEntries([...others, [sessionId, number]].slice(-MAX_PAGES));
}
