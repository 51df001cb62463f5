/** Loads and saves a pilot's profile. The service stores it as the game has written it. */
import type { Accounts } from "../accounts.ts";
import { refuseIfTaken } from "../leases.ts";
import type { Profiles } from "../profiles.ts";
import { fieldsOf, integerOf, Refusal, type Routes, textOf } from "../router.ts";

export function profileRoutes(accounts: Accounts, profiles: Profiles): Routes {
  return {
    "GET /api/profile": async (call) => profiles.get((await accounts.authenticate(call)).id),

    "PUT /api/profile": async (call) => {
      const account = await accounts.authenticate(call);
      const { profile, revision, leaseToken, upload, ...fields } = fieldsOf(call.body);
      const sessionId = textOf(fields.sessionId).slice(0, 64);
      if (typeof profile !== "object" || profile === null || Array.isArray(profile)) {
        throw new Refusal(400, "The profile could not be read.");
      }
      refuseIfTaken(account, sessionId, textOf(leaseToken));
      accounts.noteVisit(account);
      return profiles.save(account.id, profile, integerOf(revision), { sessionId, number: integerOf(upload) });
    },
  };
}
