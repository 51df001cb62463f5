/** Signing up, in and out. What `error` says is shown to the player, except for the codes that the page knows. */
import { type Account, type Accounts, cleanName } from "../accounts.ts";
import { Attempts } from "../attempts.ts";
import type { Leases } from "../leases.ts";
import { type Call, fieldsOf, Refusal, type Routes, textOf } from "../router.ts";
import { checkPassword, hashPassword, hashSecret, newSecret } from "../secrets.ts";

/** Asks the portal whose access token this is; nothing when it is nobody's. */
export type Y8Check = (accessToken: string) => Promise<{ id: string; name: string } | undefined>;

const HOUR_MS = 3_600_000;

export function authRoutes(accounts: Accounts, leases: Leases, askY8?: Y8Check): Routes {
  const wrongPasswords = new Attempts(10, HOUR_MS / 6);
  /** Whatever the names: one password may be tried on many. */
  const logins = new Attempts(100, HOUR_MS / 6);
  const signUps = new Attempts(60, HOUR_MS);
  const newGuests = new Attempts(1000, HOUR_MS);

  /** The name and password of a new account, checked. */
  async function newCredentials(call: Call, own?: Account) {
    const { username, password } = fieldsOf(call.body);
    const name = cleanName(username);
    if (name.replaceAll(".", "").trim().length < 2) {
      throw new Refusal(400, "Choose a pilot name with at least 2 letters or numbers.");
    }
    if (typeof password !== "string" || password.length < 8 || password.length > 128) {
      throw new Refusal(400, "Password must contain 8 to 128 characters.");
    }
    const refuseTaken = () => {
      const holder = accounts.byName(name);
      if (holder && holder !== own) throw new Refusal(409, "This pilot name is taken. Choose another one.");
    };
    refuseTaken();
    signUps.take(callerOf(call));
    const hash = await hashPassword(password);
    refuseTaken(); // somebody may have been quicker
    return { username: name, password: hash };
  }

  return {
    "POST /api/auth/register": async (call) => {
      const credentials = await newCredentials(call);
      return accounts.signUp({ ...credentials, guest: false });
    },

    "POST /api/auth/login": async (call) => {
      const { username, password } = fieldsOf(call.body);
      const name = cleanName(username);
      const caller = `${callerOf(call)} ${name.toLowerCase()}`;
      logins.take(callerOf(call));
      wrongPasswords.take(caller);
      const account = accounts.byName(name);
      const isRight = await checkPassword(textOf(password).slice(0, 128), account?.password);
      if (!account || !isRight) throw new Refusal(401, "Wrong pilot name or password.");
      wrongPasswords.forget(caller);
      leases.refuseWhileFlying(account.id);
      return accounts.signIn(account);
    },

    "POST /api/auth/guest": async (call) => {
      const { guestKey } = fieldsOf(call.body);
      if (typeof guestKey === "string" && guestKey) {
        const known = accounts.byGuestKey(guestKey);
        if (!known) throw new Refusal(404, "guest-not-found");
        leases.refuseWhileFlying(known.id);
        return { ...(await accounts.signIn(known)), guestKey };
      }
      newGuests.take(callerOf(call));
      const key = newSecret();
      const username = accounts.freeGuestName();
      return { ...(await accounts.signUp({ username, guest: true, guestKey: hashSecret(key) })), guestKey: key };
    },

    "POST /api/auth/upgrade": async (call) => {
      const account = accounts.of(call);
      const refuseOthers = () => {
        if (!account.guest) throw new Refusal(409, "Only guest pilots can save their progress this way.");
        // The new token would end a run in another tab.
        if (leases.isFlying(account.id)) throw new Refusal(409, "Finish or quit your run first.");
      };
      refuseOthers();
      const credentials = await newCredentials(call, account);
      refuseOthers();
      return accounts.signIn(account, { ...credentials, guest: false, guestKey: undefined });
    },

    "POST /api/auth/y8": async (call) => {
      const { accessToken } = fieldsOf(call.body);
      if (!askY8) throw new Refusal(503, "Signing in with Y8 is not available here.");
      const pilot = typeof accessToken === "string" && accessToken ? await askY8(accessToken) : undefined;
      if (!pilot) throw new Refusal(401, "Y8 did not confirm this sign-in. Please try again.");

      const known = accounts.byY8(pilot.id);
      if (known) {
        leases.refuseWhileFlying(known.id);
        return { ...(await accounts.signIn(known)), linked: false };
      }
      const guest = call.request.headers.authorization ? accounts.of(call) : undefined;
      const name = cleanName(pilot.name);
      const username = name.length >= 2 && !accounts.byName(name) ? name : accounts.freeGuestName();
      if (guest?.guest) {
        leases.refuseWhileFlying(guest.id);
        const changes = { username, guest: false, guestKey: undefined, y8: pilot.id };
        return { ...(await accounts.signIn(guest, changes)), linked: true };
      }
      return { ...(await accounts.signUp({ username, guest: false, y8: pilot.id })), linked: false };
    },

    "GET /api/auth/me": (call) => {
      const account = accounts.of(call);
      accounts.seen(account);
      return { user: accounts.describe(account) };
    },

    "POST /api/auth/logout": async (call) => {
      await accounts.change(accounts.of(call), { token: undefined });
      return {};
    },
  };
}

function callerOf({ request }: Call): string {
  return request.socket.remoteAddress ?? "";
}
