/** Signing up, in and out. The page shows the text in `error` to the player, apart from the codes that it knows. */
import { type Account, type Accounts, isGuest, newGuestName, publicUser } from "../accounts.ts";
import type { Attempts } from "../attempts.ts";
import { isFlying, refuseWhileFlying } from "../leases.ts";
import { cleanName, isReadable } from "../names.ts";
import { RateLimit } from "../rate-limit.ts";
import { type Call, fieldsOf, Refusal, type Routes, textOf } from "../router.ts";
import { checkPassword, hashPassword, hashSecret, newSecret } from "../secrets.ts";

/** Returns the Y8 player that an access token belongs to, or nothing if it is invalid. */
export type Y8Check = (accessToken: string) => Promise<{ id: string; name: string } | undefined>;

const HOUR_MS = 3_600_000;

export function authRoutes(accounts: Accounts, wrongPasswords: Attempts, askY8?: Y8Check): Routes {
  // A whole school may be behind one address, and all its pupils sign up or log in when the lesson begins.
  /** Counts all names together, since somebody may try one password on many accounts. Right passwords don't count. */
  const logins = new RateLimit(500, HOUR_MS / 6);
  const signUps = new RateLimit(1000, HOUR_MS);
  const newGuests = new RateLimit(1000, HOUR_MS);

  /** The last free disk space is reserved for existing pilots. */
  async function refuseIfFull(): Promise<void> {
    if ((await accounts.database.freeReserve()) === 1) return;
    throw new Refusal(503, "There is no room for new pilots right now. Please try again later.");
  }

  /** Checks and returns the name and password for a new account. */
  async function newCredentials(call: Call, ownAccount?: Account) {
    const { username, password } = fieldsOf(call.body);
    const name = cleanName(username);
    if (!isReadable(name)) throw new Refusal(400, "Choose a pilot name with at least 2 letters or numbers.");
    if (typeof password !== "string" || password.length < 8 || password.length > 128) {
      throw new Refusal(400, "Password must contain 8 to 128 characters.");
    }
    if (await accounts.isNameTaken(name, ownAccount?.id)) {
      throw new Refusal(409, "This pilot name is taken. Choose another one.");
    }
    signUps.check(call.client);
    const hash = await hashPassword(password, call);
    // Many may have been waiting for this. A page that has given up tries again, and must find the name free.
    if (call.request.socket.destroyed) throw new Refusal(499, "gone");
    return { username: name, password: hash };
  }

  return {
    "POST /api/auth/register": async (call) => {
      await refuseIfFull();
      return accounts.signUp(await newCredentials(call));
    },

    "POST /api/auth/login": async (call) => {
      const { username, password } = fieldsOf(call.body);
      const name = cleanName(username);
      const key = name.toLowerCase();
      logins.check(call.client);
      await wrongPasswords.check(call.client, key);
      const account = await accounts.byName(name);
      const isRight = await checkPassword(textOf(password).slice(0, 128), call, account?.password);
      if (!account || !isRight) throw new Refusal(401, "Wrong pilot name or password.");
      logins.allows(call.client, -1);
      await wrongPasswords.reset(call.client, key);
      refuseWhileFlying(account);
      return accounts.signIn(account);
    },

    "POST /api/auth/guest": async (call) => {
      const { guestKey } = fieldsOf(call.body);
      if (typeof guestKey === "string" && guestKey) {
        const known = await accounts.byGuestKey(guestKey);
        if (!known) throw new Refusal(404, "guest-not-found");
        refuseWhileFlying(known);
        return { ...(await accounts.signIn(known)), guestKey };
      }
      newGuests.check(call.client);
      await refuseIfFull();
      const key = newSecret();
      return { ...(await accounts.signUp({ guest_key: hashSecret(key) })), guestKey: key };
    },

    "POST /api/auth/upgrade": async (call) => {
      const account = await accounts.authenticate(call);
      if (!isGuest(account)) throw new Refusal(409, "Only guest pilots can save their progress this way.");
      // The new token would end a run in another tab.
      if (isFlying(account)) throw new Refusal(409, "Finish or quit your run first.");
      return accounts.signIn(account, { ...(await newCredentials(call, account)), guest_key: null });
    },

    "POST /api/auth/y8": async (call) => {
      const { accessToken } = fieldsOf(call.body);
      if (!askY8) throw new Refusal(503, "Signing in with Y8 is not available here.");
      logins.check(call.client);
      const pilot = typeof accessToken === "string" && accessToken ? await askY8(accessToken) : undefined;
      if (!pilot) throw new Refusal(401, "Y8 did not confirm this sign-in. Please try again.");

      const known = await accounts.byY8(pilot.id);
      if (known) {
        refuseWhileFlying(known);
        return { ...(await accounts.signIn(known)), linked: false };
      }
      const guest = call.request.headers.authorization ? await accounts.authenticate(call) : undefined;
      const name = cleanName(pilot.name);
      const username = isReadable(name) && !(await accounts.isNameTaken(name)) ? name : newGuestName();
      if (guest && isGuest(guest)) {
        refuseWhileFlying(guest);
        const changes = { username, guest_key: null, y8: pilot.id };
        return { ...(await accounts.signIn(guest, changes)), linked: true };
      }
      await refuseIfFull();
      return { ...(await accounts.signUp({ username, y8: pilot.id })), linked: false };
    },

    "GET /api/auth/me": async (call) => ({ user: publicUser(await accounts.authenticate(call)) }),

    "POST /api/auth/logout": async (call) => {
      await accounts.signOut(await accounts.authenticate(call));
      return {};
    },
  };
}
