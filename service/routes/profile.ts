/** Loads and saves a pilot's profile. The service stores it as the game has written it. */
import type { Accounts } from "../accounts.ts";
import { type Leases, refuseIfTaken } from "../leases.ts";
import type { Profiles } from "../profiles.ts";
import { fieldsOf, integerOf, Refusal, type Routes, textOf } from "../router.ts";

/** A pilot who owns everything has 20 KB. Each year of daily goals adds as much, up to 150 KB. */
const MAX_BYTES = 256 * 1024;

export function profileRoutes(accounts: Accounts, profiles: Profiles, leases: Leases): Routes {
  return {
    "GET /api/profile": async (call) => profiles.get((await accounts.authenticate(call)).id),

    "PUT /api/profile": {
      maxBytes: MAX_BYTES,
      admit: (call) => accounts.admit(call),
      async handle(call) {
        const account = await accounts.authenticate(call);
        const { profile, revision, upload, ...fields } = fieldsOf(call.body);
        const sessionId = textOf(fields.sessionId).slice(0, 64);
        const leaseToken = textOf(fields.leaseToken);
        if (typeof profile !== "object" || profile === null || Array.isArray(profile)) {
          throw new Refusal(400, "The profile could not be read.");
        }
        refuseIfTaken(account, sessionId, leaseToken);
        const saved = await profiles.save(account.id, profile, integerOf(revision), {
          sessionId,
          number: integerOf(upload),
        });
        await leases.noteUpload(account, sessionId, leaseToken);
        return saved;
      },
    },
  };
}
