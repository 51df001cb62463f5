/** The pilots' accounts, and how pilots prove who they are. */
import { randomInt, randomUUID } from "node:crypto";
import { type Database, deleteRows } from "./database.ts";
import { LEASE_MS, type Lease } from "./leases.ts";
import { looksOf } from "./names.ts";
import { type Call, Refusal, WriteConflict } from "./router.ts";
import { hashSecret, newSecret } from "./secrets.ts";

const DAY_MS = 86_400_000;
/** Guests who haven't played for longer than this are deleted. */
const GUEST_DAYS = 30;
/** How many days a sign-in lasts after its last use. After that, guests can sign in again with their key. */
const TOKEN_DAYS = { guest: 7, account: 90 };

const MAX_LAST_USED = 20_000;

const tokenOf = ({ headers }: Call["request"]) => /^Bearer (.+)$/.exec(headers.authorization ?? "")?.[1];

/** The ways to sign in to an account. Those that are null can't be used. */
export interface Credentials {
  username: string;
  /** Hashes. Accounts with a guest key are guests. */
  password: string | null;
  guest_key: string | null;
  /** The player's id at Y8, for accounts that sign in through that portal. */
  y8: string | null;
}

/** A row of the table `accounts`. */
export interface Account extends Credentials, Lease {
  id: string;
  /** The hash of the account's token, which signs its requests. There is only one. */
  token: string | null;
  /** Times in ms since the epoch. */
  token_at: number;
  seen_at: number;
}

export function newGuestName(): string {
  return `Guest-${randomInt(10_000, 1_000_000)}`;
}

/** Long enough that there is a free one for everybody. */
function longGuestName(): string {
  return `Guest-${randomInt(1e9, 1e11)}`;
}

export function isGuest({ guest_key }: Account): boolean {
  return guest_key !== null;
}

/** The account as the pilot's page receives it. */
export function publicUser(account: Account) {
  return { id: account.id, username: account.username, guest: isGuest(account) };
}

export class Accounts {
  /** Called when a pilot has signed out, to sign out their other open pages, too. */
  onSignOut = (_id: string): void => {};
  /** The accounts that `admit` has found, for requests whose bodies haven't arrived yet. */
  readonly #admitted = new WeakMap<Call["request"], Account>();
  /** The accounts of the tokens that were used last, by the tokens' hashes. */
  readonly #lastUsed = new Map<string, string>();

  constructor(readonly database: Database) {}

  byName(name: string): Promise<Account | undefined> {
    return this.#find("lower(username) = lower($1)", name);
  }

  /** Whether another pilot has this name, or one that looks like it. */
  async isNameTaken(name: string, ownId = ""): Promise<boolean> {
    const [holder] = await this.database.query(
      `select id from accounts where ${looksOf("username")} = ${looksOf("cast($1 as text)")} and id <> $2 limit 1`,
      [name, ownId],
    );
    return holder !== undefined;
  }

  byGuestKey(key: string): Promise<Account | undefined> {
    return this.#find("guest_key = $1", hashSecret(key));
  }

  byY8(id: string): Promise<Account | undefined> {
    return this.#find("y8 = $1", id);
  }

  /** Returns the account whose token the request carries. Throws a 401 without a valid one. */
  async authenticate({ request }: Pick<Call, "request">): Promise<Account> {
    const admitted = this.#admitted.get(request);
    this.#admitted.delete(request); // after a conflict with another request, the account is read again
    return admitted ?? this.byToken(tokenOf(request));
  }

  /** Authenticates a request before its body is read. */
  async admit({ request }: Pick<Call, "request">): Promise<void> {
    this.#admitted.set(request, await this.byToken(tokenOf(request)));
  }

  /**
   * The account id that a request's token had when it was last used here. Good enough to count requests and to mark a
   * pilot on a leaderboard, but the token may have been revoked since.
   */
  lastKnownId(request: Call["request"]): string | undefined {
    const token = tokenOf(request);
    return token && this.#lastUsed.get(hashSecret(token));
  }

  /** Every use makes the sign-in last longer. */
  async byToken(token?: string): Promise<Account> {
    const account = token && (await this.#find("token = $1", hashSecret(token)));
    const days = account && TOKEN_DAYS[isGuest(account) ? "guest" : "account"];
    if (!account || !days || Date.now() - account.token_at > days * DAY_MS) throw new Refusal(401, "not-authenticated");
    this.#noteUse(account);
    return account;
  }

  /**
   * Creates an account and signs it in. Throws a `WriteConflict` if the name is taken. Without a name, the account gets
   * a guest's: a short one unless that is taken, too.
   */
  async signUp(credentials: Partial<Credentials>) {
    const { username, password = null, guest_key = null, y8 = null } = credentials;
    const token = newSecret();
    const [account] = await this.database.query<Account>(
      `insert into accounts (id, username, password, guest_key, y8, token, token_at, seen_at)
        select $1, case when exists (select 1 from accounts where lower(username) = lower($2)) then $3 else $2 end,
          $4, $5, $6, $7, cast($8 as bigint), cast($8 as bigint)
        returning *`,
      [
        ...[randomUUID(), username ?? newGuestName(), username ?? longGuestName()],
        ...[password, guest_key, y8, hashSecret(token), Date.now()],
      ],
    );
    return { token, user: publicUser(account as Account) };
  }

  /**
   * Signs in to an account, and changes its credentials if any are given. The new token replaces the old one, which
   * would end a run on another page: so this throws a `WriteConflict` while one is flying.
   */
  async signIn(current: Account, changes: Partial<Credentials> = {}) {
    const { username, password, guest_key, y8 } = { ...current, ...changes };
    const token = newSecret();
    const now = Date.now();
    const [account] = await this.database.query<Account>(
      `update accounts set username = $2, password = $3, guest_key = $4, y8 = $5, token = $6, token_at = $7, seen_at = $7
        where id = $1 and guest_key is not distinct from $8 and (lease_ends_at <= $7 or lease_ends_at > $9)
        returning *`,
      [...[current.id, username, password, guest_key, y8, hashSecret(token), now, current.guest_key], now + LEASE_MS],
    );
    if (!account) throw new WriteConflict();
    return { token, user: publicUser(account) };
  }

  async signOut({ id, token }: Account): Promise<void> {
    await this.database.query("update accounts set token = null where token = $1", [token]);
    this.onSignOut(id);
  }

  #noteUse({ id, token, seen_at }: Account): void {
    if (token) {
      this.#lastUsed.delete(token);
      this.#lastUsed.set(token, id);
      const [oldest = ""] = this.#lastUsed.keys();
      if (this.#lastUsed.size > MAX_LAST_USED) this.#lastUsed.delete(oldest);
    }
    if (Date.now() - seen_at <= DAY_MS) return;
    this.database
      .query("update accounts set seen_at = $2, token_at = $2 where id = $1 and token = $3", [id, Date.now(), token])
      .catch(() => {}); // the next request tries again
  }

  /** Deletes guests who haven't played for a while, with all their data. */
  deleteOldGuests(): Promise<void> {
    const latest = Date.now() - GUEST_DAYS * DAY_MS;
    return deleteRows(this.database, "accounts", "id", "guest_key is not null and seen_at < $1", latest);
  }

  async #find(condition: string, value: string): Promise<Account | undefined> {
    const [account] = await this.database.query<Account>(`select * from accounts where ${condition}`, [value]);
    return account;
  }
}
