/** Gives and takes a pilot's profile, which the service keeps as the game wrote it. */
import type { Accounts } from "../accounts.ts";
import { refuseIfTaken } from "../leases.ts";
import type { Profiles } from "../profiles.ts";
import { fieldsOf, Refusal, type Routes, textOf, wholeOf } from "../router.ts";

export function profileRoutes(accounts: Accounts, profiles: Profiles): Routes {
  return {
    "GET /api/profile": async (call) => profiles.get((await accounts.of(call)).id),

    "PUT /api/profile": async (call) => {
      const account = await accounts.of(call);
      const { profile, revision, leaseToken, upload, ...fields } = fieldsOf(call.body);
      const sessionId = textOf(fields.sessionId).slice(0, 64);
      if (typeof profile !== "object" || profile === null || Array.isArray(profile)) {
        throw new Refusal(400, "The profile could not be read.");
      }
      refuseIfTaken(account, sessionId, textOf(leaseToken));
      accounts.seen(account);
      return profiles.put(account.id, profile, wholeOf(revision), { sessionId, number: wholeOf(upload) });
    },
  };
}
