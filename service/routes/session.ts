/** The play lease: claimed before a run, renewed during it, released after it. */
import type { Accounts } from "../accounts.ts";
import type { Leases } from "../leases.ts";
import { type Call, fieldsOf, Refusal, type Routes, textOf } from "../router.ts";

export function sessionRoutes(accounts: Accounts, leases: Leases): Routes {
  const read = async (call: Call) => {
    const account = await accounts.authenticate(call);
    const { sessionId, leaseToken } = fieldsOf(call.body);
    if (!textOf(sessionId)) throw new Refusal(400, "The game session could not be read.");
    return [account, textOf(sessionId), textOf(leaseToken)] as const;
  };
  return {
    "POST /api/session/claim": async (call) => {
      const [account, sessionId] = await read(call);
      const lease = await leases.claim(account, sessionId, fieldsOf(call.body).takeOver === true);
      // A page that has closed in the meantime can't give it back.
      if (call.request.socket.destroyed) await leases.release(account, sessionId, lease.leaseToken);
      return lease;
    },
    "POST /api/session/heartbeat": async (call) => leases.renew(...(await read(call))),
    "POST /api/session/release": async (call) => leases.release(...(await read(call))),
  };
}
