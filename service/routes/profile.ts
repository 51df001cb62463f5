/** Gives and takes a pilot's profile, which the service keeps as the game wrote it. */
import type { Accounts } from "../accounts.ts";
import type { Leases } from "../leases.ts";
import type { Profiles } from "../profiles.ts";
import { fieldsOf, Refusal, type Routes, textOf, wholeOf } from "../router.ts";

export function profileRoutes(accounts: Accounts, profiles: Profiles, leases: Leases): Routes {
  return {
    "GET /api/profile": (call) => profiles.get(accounts.of(call).id),

    "PUT /api/profile": (call) => {
      const account = accounts.of(call);
      const { profile, revision, leaseToken, upload, ...fields } = fieldsOf(call.body);
      const sessionId = textOf(fields.sessionId).slice(0, 64);
      if (typeof profile !== "object" || profile === null || Array.isArray(profile)) {
        throw new Refusal(400, "The profile could not be read.");
      }
      leases.refuseIfTaken(account.id, sessionId, textOf(leaseToken));
      accounts.seen(account);
      return profiles.put(account.id, profile, wholeOf(revision), { sessionId, number: wholeOf(upload) });
    },
  };
}
