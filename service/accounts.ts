/** The pilots' accounts: who they are and how they prove it. */
import { randomInt, randomUUID } from "node:crypto";
import type { Database } from "./database.ts";
import type { Lease } from "./leases.ts";
import { type Call, Outrun, Refusal } from "./router.ts";
import { hashSecret, newSecret } from "./secrets.ts";

const DAY_MS = 86_400_000;
/** A guest who stays away longer is forgotten. */
const GUEST_DAYS = 30;
/** Guests that are forgotten in one go, so that nobody waits for it. */
const FORGOTTEN_AT_ONCE = 200;
/** How long a sign-in lasts. A guest's key brings the same pilot back afterwards. */
const TOKEN_DAYS = { guest: 7, account: 90 };

/** What proves who somebody is. A missing one opens nothing. */
export interface Credentials {
  username: string;
  /** Hashes. Who has a guest key is a guest. */
  password: string | null;
  guest_key: string | null;
  /** The pilot's id at the portal that vouches for them. */
  y8: string | null;
}

/** An account as the database keeps it. */
export interface Account extends Credentials, Lease {
  id: string;
  /** The hash of the only token that signs requests. */
  token: string | null;
  /** Times in ms since the epoch. */
  token_at: number;
  seen_at: number;
}

/** The name as pilots may have one; the same rule for signing up and signing in. */
export function cleanName(name: unknown): string {
  const text = typeof name === "string" ? name : "";
  return text
    .replace(/[^a-z0-9 _.-]/gi, "")
    .replace(/ +/g, " ")
    .trim()
    .slice(0, 18)
    .trim();
}

export function newGuestName(): string {
  return `Guest-${randomInt(10_000, 1_000_000)}`;
}

export function isGuest({ guest_key }: Account): boolean {
  return guest_key !== null;
}

/** What the pilot's page is told. */
export function describe(account: Account) {
  return { id: account.id, username: account.username, guest: isGuest(account) };
}

export class Accounts {
  constructor(readonly database: Database) {}

  byName(name: string): Promise<Account | undefined> {
    return this.#find("lower(username) = lower($1)", name);
  }

  byGuestKey(key: string): Promise<Account | undefined> {
    return this.#find("guest_key = $1", hashSecret(key));
  }

  byY8(id: string): Promise<Account | undefined> {
    return this.#find("y8 = $1", id);
  }

  /** The account that a request is signed with; refuses one without. */
  of({ request }: Pick<Call, "request">): Promise<Account> {
    return this.byToken(/^Bearer (.+)$/.exec(request.headers.authorization ?? "")?.[1]);
  }

  async byToken(token?: string): Promise<Account> {
    const account = token && (await this.#find("token = $1", hashSecret(token)));
    const days = account && TOKEN_DAYS[isGuest(account) ? "guest" : "account"];
    if (!account || !days || Date.now() - account.token_at > days * DAY_MS) throw new Refusal(401, "not-authenticated");
    return account;
  }

  /** Makes a new account and signs it in. One whose name is taken is `Outrun`. */
  async signUp(credentials: Partial<Credentials>) {
    const { username = newGuestName(), password = null, guest_key = null, y8 = null } = credentials;
    const token = newSecret();
    const [account] = await this.database.query<Account>(
      `insert into accounts (id, username, password, guest_key, y8, token, token_at, seen_at)
        values ($1, $2, $3, $4, $5, $6, $7, $7) returning *`,
      [randomUUID(), username, password, guest_key, y8, hashSecret(token), Date.now()],
    );
    return { token, user: describe(account as Account) };
  }

  /**
   * A new token for the account, and new credentials if there are any. It is the
   * only one: older sign-ins end here, and so none is given while a page flies.
   */
  async signIn(known: Account, changes: Partial<Credentials> = {}) {
    const { username, password, guest_key, y8 } = { ...known, ...changes };
    const token = newSecret();
    const [account] = await this.database.query<Account>(
      `update accounts set username = $2, password = $3, guest_key = $4, y8 = $5, token = $6, token_at = $7, seen_at = $7
        where id = $1 and guest_key is not distinct from $8 and lease_ends_at <= $7 returning *`,
      [known.id, username, password, guest_key, y8, hashSecret(token), Date.now(), known.guest_key],
    );
    if (!account) throw new Outrun();
    return { token, user: describe(account) };
  }

  async signOut({ token }: Account): Promise<void> {
    await this.database.query("update accounts set token = null where token = $1", [token]);
  }

  /** Notes that the pilot is there; written at most once a day. */
  seen({ id, seen_at }: Account): void {
    if (Date.now() - seen_at <= DAY_MS) return;
    this.database.query("update accounts set seen_at = $2 where id = $1", [id, Date.now()]).catch(() => {}); // the next time
  }

  /** With them goes all that belongs to them. */
  async forgetOldGuests(): Promise<void> {
    const forget = () =>
      this.database.query(
        `delete from accounts where id in
          (select id from accounts where guest_key is not null and seen_at < $1 limit $2) returning id`,
        [Date.now() - GUEST_DAYS * DAY_MS, FORGOTTEN_AT_ONCE],
      );
    while ((await forget()).length > 0);
  }

  async #find(condition: string, value: string): Promise<Account | undefined> {
    const [account] = await this.database.query<Account>(`select * from accounts where ${condition}`, [value]);
    return account;
  }
}
