/** The play leases: for each account, only one page at a time may fly. The lease is stored in the account's row. */
import type { Database } from "./database.ts";
import { Refusal, WriteConflict } from "./router.ts";
import { hashSecret, newSecret } from "./secrets.ts";

export interface Lease {
  lease_session: string | null;
  /** A hash. */
  lease_token: string | null;
  /** Milliseconds since the epoch; 0 = there is none. */
  lease_ends_at: number;
}

/** The account as the request has read it. If it has changed since then, the update changes nothing. */
type Holder = Lease & { id: string; token: string | null };

export function isFlying({ lease_ends_at }: Lease): boolean {
  return lease_ends_at > Date.now();
}

/** Throws if another page is flying. Sign-ins have no session id, so for them any page is another one. */
export function refuseWhileFlying(lease: Lease, sessionId = ""): void {
  if (!isFlying(lease) || lease.lease_session === sessionId) return;
  throw new Refusal(409, "account-already-playing", {
    retryAfterMs: lease.lease_ends_at - Date.now(),
    message: "This pilot is flying on another device or in another window.",
  });
}

/** Throws if the request carries a lease that another page has taken over. */
export function refuseIfTaken(lease: Lease, sessionId: string, token: string): void {
  if (!token || !isFlying(lease) || lease.lease_session === sessionId) return;
  throw new Refusal(409, "game-session-lost", {
    message: "This pilot is flying on another device now. Log in again to play here.",
  });
}

export class Leases {
  constructor(
    readonly database: Database,
    readonly lengthMs: number,
  ) {}

  async claim(account: Holder, sessionId: string): Promise<{ leaseToken: string; leaseMs: number }> {
    refuseWhileFlying(account, sessionId);
    const leaseToken = newSecret();
    const now = Date.now();
    const updated = await this.database.query(
      `update accounts set lease_session = $3, lease_token = $4, lease_ends_at = $5
        where id = $1 and token = $2 and (lease_ends_at <= $6 or lease_session = $3) returning id`,
      [account.id, account.token, sessionId, hashSecret(leaseToken), now + this.lengthMs, now],
    );
    if (updated.length === 0) throw new WriteConflict();
    return { leaseToken, leaseMs: this.lengthMs };
  }

  /** An expired lease is renewed as well, if no other page has claimed one. */
  async renew({ id }: Pick<Holder, "id">, sessionId: string, leaseToken: string): Promise<void> {
    const renewed = await this.database.query(
      "update accounts set lease_ends_at = $4 where id = $1 and lease_session = $2 and lease_token = $3 returning id",
      [id, sessionId, hashSecret(leaseToken), Date.now() + this.lengthMs],
    );
    if (renewed.length === 0) throw new Refusal(409, "game-session-lost");
  }

  async release({ id }: Holder, sessionId: string, leaseToken: string): Promise<void> {
    await this.database.query(
      `update accounts set lease_session = null, lease_token = null, lease_ends_at = 0
        where id = $1 and lease_session = $2 and lease_token = $3`,
      [id, sessionId, hashSecret(leaseToken)],
    );
  }
}
