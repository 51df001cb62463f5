/**
 * The play leases: for each account, only one page at a time may fly. The lease is long, so that a run survives a bad
 * connection. Another page of the same browser takes it over when it launches a run. Other devices have to sign in
 * first, which they can do once the page that flies has been silent for a while.
 */
import type { Database } from "./database.ts";
import { Refusal, WriteConflict } from "./router.ts";
import { hashSecret, newSecret } from "./secrets.ts";

/** How long a page may fly between two heartbeats. It sends one after a third of that. */
export const LEASE_MS = 240_000;
/** After this long without a sign of life, another page may fly. An open socket is one. */
const SILENCE_MS = 45_000;
/** The same after a socket has closed: by then the page has been silent for a while. */
const SOCKET_CLOSED_MS = 15_000;
/** The same after a restart of the service, which also takes a moment. Open pages reconnect within seconds. */
const RESTARTED_MS = 25_000;

/** Columns of the account's row. */
export interface Lease {
  lease_session: string | null;
  /** A hash. */
  lease_token: string | null;
  /**
   * Until then no other page may fly. The page that has the lease may go on after that, too, until another one has
   * claimed it. Milliseconds since the epoch; 0 = there is none.
   */
  lease_ends_at: number;
}

/** The account as the request has read it. If it has changed since then, the update changes nothing. */
type Holder = Lease & { id: string; token: string | null };

/** A time that is too far away was written when the service's clock was wrong. */
export function isFlying({ lease_ends_at }: Lease): boolean {
  return lease_ends_at > Date.now() && lease_ends_at <= Date.now() + LEASE_MS;
}

const FLYING_ELSEWHERE = "This pilot is flying on another device or in another window.";

/** Throws if another page is flying. Sign-ins have no session id, so for them any page is another one. */
export function refuseWhileFlying(lease: Lease, sessionId = ""): void {
  if (!isFlying(lease) || lease.lease_session === sessionId) return;
  throw new Refusal(409, "account-already-playing", {
    retryAfterMs: Math.min(lease.lease_ends_at - Date.now(), SILENCE_MS), // if that page is closed now
    message: FLYING_ELSEWHERE,
  });
}

/** Throws if the request carries a lease that another page has taken over. */
export function refuseIfTaken(lease: Lease, sessionId: string, token: string): void {
  if (!token || !isFlying(lease) || lease.lease_session === sessionId) return;
  throw new Refusal(409, "game-session-lost", { message: FLYING_ELSEWHERE });
}

export class Leases {
  constructor(
    readonly database: Database,
    /** Whether one of the pilot's pages has a socket open. */
    readonly isOnline: (id: string) => boolean,
  ) {}

  /** `takesOver`: the pilot has just launched a run there, which ends the one on another page. */
  async claim(account: Holder, sessionId: string, takesOver = false): Promise<{ leaseToken: string; leaseMs: number }> {
    if (!takesOver) refuseWhileFlying(account, sessionId);
    const leaseToken = newSecret();
    const now = Date.now();
    const latestEnd = takesOver ? Number.MAX_SAFE_INTEGER : now;
    const updated = await this.database.query(
      `update accounts set lease_session = $3, lease_token = $4, lease_ends_at = $5
        where id = $1 and token = $2 and (lease_ends_at <= $6 or lease_ends_at > $7 or lease_session = $3)
        returning id`,
      [
        account.id,
        account.token,
        sessionId,
        hashSecret(leaseToken),
        this.#endFor(account.id),
        latestEnd,
        now + LEASE_MS,
      ],
    );
    if (updated.length === 0) throw new WriteConflict();
    return { leaseToken, leaseMs: LEASE_MS };
  }

  /** An expired lease is renewed as well, if no other page has claimed one. */
  async renew({ id }: Pick<Holder, "id">, sessionId: string, leaseToken: string): Promise<void> {
    const renewed = await this.database.query(
      "update accounts set lease_ends_at = $4 where id = $1 and lease_session = $2 and lease_token = $3 returning id",
      [id, sessionId, hashSecret(leaseToken), this.#endFor(id)],
    );
    if (renewed.length === 0) throw new Refusal(409, "game-session-lost");
  }

  async release({ id }: Pick<Holder, "id">, sessionId: string, leaseToken: string): Promise<void> {
    await this.database.query(
      `update accounts set lease_session = null, lease_token = null, lease_ends_at = 0
        where id = $1 and lease_session = $2 and lease_token = $3`,
      [id, sessionId, hashSecret(leaseToken)],
    );
  }

  /** An upload is a sign of life, too. Writes only when the lease needs it. */
  async noteUpload(account: Holder, sessionId: string, leaseToken: string): Promise<void> {
    const isHolder = leaseToken !== "" && account.lease_session === sessionId;
    if (isHolder && account.lease_ends_at < Date.now() + SILENCE_MS / 2) {
      await this.renew(account, sessionId, leaseToken).catch(() => {}); // the next heartbeat tells the page
    }
  }

  /** A page has closed its socket. Older pages don't say which one they are, so they may be the one that flies. */
  async socketClosed(id: string, sessionId: string): Promise<void> {
    await this.#endBy(SOCKET_CLOSED_MS, "id = $2 and $3 in (lease_session, '')", id, sessionId);
  }

  /**
   * When the service starts, no page has a socket yet. Pages that don't reconnect lose their lease after the short
   * time.
   */
  async forgetSockets(): Promise<void> {
    await this.#endBy(RESTARTED_MS);
  }

  async #endBy(ms: number, condition = "true", ...values: string[]): Promise<void> {
    await this.database.query(`update accounts set lease_ends_at = $1 where lease_ends_at > $1 and ${condition}`, [
      Date.now() + ms,
      ...values,
    ]);
  }

  #endFor(id: string): number {
    return Date.now() + (this.isOnline(id) ? LEASE_MS : SILENCE_MS);
  }
}
