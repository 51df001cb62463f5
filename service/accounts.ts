/** The pilots' accounts: who they are and how they prove it. All are in memory, each also in a file of its own. */
import { randomInt, randomUUID } from "node:crypto";
import { join } from "node:path";
import { JsonFolder } from "./json-folder.ts";
import { type Call, Refusal } from "./router.ts";
import { hashSecret, newSecret } from "./secrets.ts";

const DAY_MS = 86_400_000;
/** A guest who stays away longer is forgotten. */
const GUEST_DAYS = 30;
/** How long a sign-in lasts. A guest's key brings the same pilot back afterwards. */
const TOKEN_DAYS = { guest: 7, account: 90 };

export interface Account {
  id: string;
  username: string;
  guest: boolean;
  /** Hashes; a missing one opens nothing. */
  password?: string;
  guestKey?: string;
  token?: string;
  /** The pilot's id at the portal that vouches for them. */
  y8?: string;
  /** Times in ms since the epoch. */
  tokenAt: number;
  seenAt: number;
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

export class Accounts {
  readonly #files: JsonFolder<Account>;
  readonly #byId = new Map<string, Account>();
  /** Ids by what a request names: "name …", "token …", "guest …", "y8 …". */
  readonly #ids = new Map<string, string>();

  constructor(
    dataDir: string,
    readonly forgetProfile: (id: string) => void,
  ) {
    this.#files = new JsonFolder(join(dataDir, "accounts"));
    for (const account of this.#files.all()) this.#learn(account);
    this.forgetOldGuests();
  }

  byName(name: string): Account | undefined {
    return this.#find("name", name.toLowerCase());
  }

  byGuestKey(key: string): Account | undefined {
    return this.#find("guest", hashSecret(key));
  }

  byY8(id: string): Account | undefined {
    return this.#find("y8", id);
  }

  /** The account that a request is signed with; refuses one without. */
  of({ request }: Pick<Call, "request">): Account {
    const token = /^Bearer (.+)$/.exec(request.headers.authorization ?? "")?.[1];
    const account = token && this.#find("token", hashSecret(token));
    const days = account && TOKEN_DAYS[account.guest ? "guest" : "account"];
    if (!account || !days || Date.now() - account.tokenAt > days * DAY_MS) throw new Refusal(401, "not-authenticated");
    return account;
  }

  /** Makes a new account and signs it in. */
  async signUp(fields: Pick<Account, "username" | "guest"> & Partial<Account>) {
    const account = { id: randomUUID(), tokenAt: 0, seenAt: 0, ...fields };
    this.#learn(account); // its name is taken from now on
    try {
      return await this.signIn(account);
    } catch (error) {
      this.#forget(account);
      throw error;
    }
  }

  /** Changes an account; resolves once that is on the disk. What cannot be written is undone. */
  async change(account: Account, changes: Partial<Account>): Promise<void> {
    const before = { ...account };
    this.#apply(account, { ...changes, seenAt: Date.now() });
    try {
      await this.#files.write(account.id, account);
    } catch (error) {
      const fields = Object.keys(changes) as (keyof Account)[];
      const own = fields.filter((field) => account[field] === changes[field]); // not what has changed again since
      this.#apply(account, Object.fromEntries(own.map((field) => [field, before[field]])));
      throw error;
    }
  }

  /** A new token for the account. It is the only one: older sign-ins end here. */
  async signIn(account: Account, changes: Partial<Account> = {}): Promise<{ token: string; user: object }> {
    const token = newSecret();
    await this.change(account, { ...changes, token: hashSecret(token), tokenAt: Date.now() });
    return { token, user: this.describe(account) };
  }

  describe({ id, username, guest }: Account) {
    return { id, username, guest };
  }

  /** Notes that the pilot is there; written at most once a day. */
  seen(account: Account): void {
    if (Date.now() - account.seenAt > DAY_MS) this.change(account, {}).catch(console.error);
  }

  freeGuestName(): string {
    for (;;) {
      const name = `Guest-${randomInt(10_000, 1_000_000)}`;
      if (!this.byName(name)) return name;
    }
  }

  forgetOldGuests(): void {
    const oldest = Date.now() - GUEST_DAYS * DAY_MS;
    for (const account of this.#byId.values()) {
      if (!account.guest || account.seenAt >= oldest) continue;
      this.#forget(account);
      this.#files.remove(account.id).catch(console.error);
      this.forgetProfile(account.id);
    }
  }

  settled(): Promise<void> {
    return this.#files.settled();
  }

  #find(kind: string, value: string): Account | undefined {
    const id = this.#ids.get(`${kind} ${value}`);
    return id === undefined ? undefined : this.#byId.get(id);
  }

  #keys({ username, token, guestKey, y8 }: Account): string[] {
    const keys = [`name ${username.toLowerCase()}`];
    if (token) keys.push(`token ${token}`);
    if (guestKey) keys.push(`guest ${guestKey}`);
    if (y8) keys.push(`y8 ${y8}`);
    return keys;
  }

  #apply(account: Account, changes: Partial<Account>): void {
    this.#forget(account);
    Object.assign(account, changes);
    this.#learn(account);
  }

  #learn(account: Account): void {
    this.#byId.set(account.id, account);
    for (const key of this.#keys(account)) this.#ids.set(key, account.id);
  }

  #forget(account: Account): void {
    this.#byId.delete(account.id);
    for (const key of this.#keys(account)) this.#ids.delete(key);
  }
}
