/** The online service: everything under `/api/`, for the production server, the development server and the tests. */
import type { Server } from "node:http";
import { Accounts } from "./accounts.ts";
import { Leases } from "./leases.ts";
import { Newcomers } from "./newcomers.ts";
import { Profiles } from "./profiles.ts";
import { createRouter } from "./router.ts";
import { authRoutes, type Y8Check } from "./routes/auth.ts";
import { funnelRoutes } from "./routes/funnel.ts";
import { healthRoutes } from "./routes/health.ts";
import { profileRoutes } from "./routes/profile.ts";
import { sessionRoutes } from "./routes/session.ts";

export interface ServiceOptions {
  /** The folder that the service keeps its data in. */
  dataDir: string;
  /** How long a page may fly without being heard of. */
  leaseMs?: number;
  /** Without it nobody signs in through Y8. */
  askY8?: Y8Check;
}

export function createService({ dataDir, leaseMs = 45_000, askY8 }: ServiceOptions) {
  const profiles = new Profiles(dataDir);
  const accounts = new Accounts(dataDir, (id) => profiles.remove(id));
  const newcomers = new Newcomers(dataDir);
  const leases = new Leases(leaseMs);
  const cleaning = setInterval(() => accounts.forgetOldGuests(), 86_400_000);
  cleaning.unref();

  return {
    /** Answers a request under `/api/`; false for all others, which it leaves alone. */
    handle: createRouter([
      healthRoutes(),
      funnelRoutes(newcomers),
      authRoutes(accounts, leases, askY8),
      profileRoutes(accounts, profiles, leases),
      sessionRoutes(accounts, leases),
    ]),
    /** Joins a server, for what is no plain request. */
    attach(_server: Server): void {},
    async close(): Promise<void> {
      clearInterval(cleaning);
      await Promise.all([accounts.settled(), profiles.settled(), newcomers.settled()]);
    },
  };
}
