/** The right to fly: claimed before a run, renewed during it, given back after it. */
import type { Accounts } from "../accounts.ts";
import type { Leases } from "../leases.ts";
import { type Call, fieldsOf, Refusal, type Routes, textOf } from "../router.ts";

export function sessionRoutes(accounts: Accounts, leases: Leases): Routes {
  const read = (call: Call) => {
    const account = accounts.of(call);
    const { sessionId, leaseToken } = fieldsOf(call.body);
    if (!textOf(sessionId)) throw new Refusal(400, "The game session could not be read.");
    return [account.id, textOf(sessionId), textOf(leaseToken)] as const;
  };
  return {
    "POST /api/session/claim": (call) => {
      const [id, sessionId] = read(call);
      return leases.claim(id, sessionId);
    },
    "POST /api/session/heartbeat": (call) => leases.renew(...read(call)),
    "POST /api/session/release": (call) => leases.release(...read(call)),
  };
}
