/**
 * Who may fly: one page at a time for each account. Leases live in memory: after
 * a restart a flying page claims its own again.
 */
import { Refusal } from "./router.ts";
import { newSecret, sameSecret } from "./secrets.ts";

interface Lease {
  sessionId: string;
  token: string;
  /** Milliseconds since the epoch. */
  endsAt: number;
}

export class Leases {
  readonly #held = new Map<string, Lease>();

  constructor(readonly lengthMs: number) {}

  isFlying(accountId: string): boolean {
    return (this.#held.get(accountId)?.endsAt ?? 0) > Date.now();
  }

  /** Refuses while a page flies; a sign-in does not say which page it is. */
  refuseWhileFlying(accountId: string, sessionId = ""): void {
    const lease = this.#held.get(accountId);
    const retryAfterMs = (lease?.endsAt ?? 0) - Date.now();
    if (!lease || retryAfterMs <= 0 || lease.sessionId === sessionId) return;
    throw new Refusal(409, "account-already-playing", {
      retryAfterMs,
      message: "This pilot is flying on another device or in another window.",
    });
  }

  claim(accountId: string, sessionId: string): { leaseToken: string; leaseMs: number } {
    this.refuseWhileFlying(accountId, sessionId);
    const lease = { sessionId, token: newSecret(), endsAt: Date.now() + this.lengthMs };
    this.#held.set(accountId, lease);
    return { leaseToken: lease.token, leaseMs: this.lengthMs };
  }

  /** A lease that ran out is renewed as well, as long as nobody has taken it. */
  renew(accountId: string, sessionId: string, token: string): void {
    const lease = this.#own(accountId, sessionId, token);
    if (!lease) throw new Refusal(409, "game-session-lost");
    lease.endsAt = Date.now() + this.lengthMs;
  }

  release(accountId: string, sessionId: string, token: string): void {
    if (this.#own(accountId, sessionId, token)) this.#held.delete(accountId);
  }

  /** Refuses whoever still names a lease that another page has taken since. */
  refuseIfTaken(accountId: string, sessionId: string, token: string): void {
    const lease = this.#held.get(accountId);
    if (!token || !lease || lease.endsAt <= Date.now() || lease.sessionId === sessionId) return;
    throw new Refusal(409, "game-session-lost", {
      message: "This pilot is flying on another device now. Log in again to play here.",
    });
  }

  #own(accountId: string, sessionId: string, token: string): Lease | undefined {
    const lease = this.#held.get(accountId);
    return lease && lease.sessionId === sessionId && sameSecret(lease.token, token) ? lease : undefined;
  }
}
