/** The online service: everything under `/api/`, for the production server, the development server and the tests. */
import type { Server } from "node:http";
import { Accounts } from "./accounts.ts";
import { Boards } from "./boards.ts";
import { callersBehind } from "./callers.ts";
import { type DatabaseOptions, openDatabase } from "./database.ts";
import { Leases } from "./leases.ts";
import { Newcomers } from "./newcomers.ts";
import { Profiles } from "./profiles.ts";
import { Results } from "./rooms/results.ts";
import { createRouter } from "./router.ts";
import { authRoutes, type Y8Check } from "./routes/auth.ts";
import { countRoutes } from "./routes/counts.ts";
import { healthRoutes } from "./routes/health.ts";
import { profileRoutes } from "./routes/profile.ts";
import { roomRoutes } from "./routes/rooms.ts";
import { scoreboardRoutes } from "./routes/scoreboard.ts";
import { sessionRoutes } from "./routes/session.ts";
import { versionRoutes } from "./routes/version.ts";
import { RunCounts } from "./run-counts.ts";
import { keptKey } from "./secrets.ts";
import { createSockets } from "./sockets.ts";

/** The game is at the site's root, and where invite links lead: gives the path of a file of it in both cases. */
export const pathInGame = (url = "/") => url.replace(/^\/play(?=\/)/, "");

export interface ServiceOptions extends DatabaseOptions {
  /** How long a page may fly without being heard of. */
  leaseMs?: number;
  /** Hits that the weekly boss stands. */
  bossHull?: number;
  /** Proxies before the service, as `callersBehind` takes them. */
  proxies?: string;
  /** Where the service's other processes reach this one, as in "ws://10.0.0.2:8787"; without it that is guessed. */
  address?: string;
  /** Names of the owner's pilots, with commas between them: their play counts nowhere. */
  owners?: string;
  /** The folder of the built page that is served. */
  page?: string;
  /** Without it nobody signs in through Y8. */
  askY8?: Y8Check;
}

export async function createService(options: ServiceOptions) {
  const { leaseMs = 45_000, bossHull, askY8, page, proxies, owners, address, ...data } = options;
  const database = await openDatabase(data);
  const profiles = new Profiles(database);
  const accounts = new Accounts(database);
  const newcomers = new Newcomers(database);
  const leases = new Leases(database, leaseMs);
  const results = new Results(database, profiles);
  const key = await keptKey(database, "seats");
  const neighbours = database.news && new (await import("./neighbours.ts")).Neighbours(database, database.news, key);
  const sockets = await createSockets({ accounts, leases, results, key, neighbours, bossHull });
  const clean = () => Promise.all([accounts.forgetOldGuests(), results.forgetOldWeeks()]).catch(console.error);
  const cleaning = setInterval(clean, 86_400_000);
  cleaning.unref();
  clean();

  return {
    /** Answers a request under `/api/`; false for all others, which it leaves alone. */
    handle: createRouter([
      healthRoutes(),
      versionRoutes(page),
      countRoutes(accounts, newcomers, new RunCounts(database), owners),
      authRoutes(accounts, callersBehind(proxies), askY8),
      profileRoutes(accounts, profiles),
      sessionRoutes(accounts, leases),
      roomRoutes(sockets, results),
      scoreboardRoutes(accounts, new Boards(database, sockets.online)),
    ]),
    /** Joins a server, for the pages' sockets. */
    attach: (server: Server) => sockets.attach(server, address),
    /** Ends the sockets: a server closes only after them. */
    hangUp: () => sockets.hangUp(),
    close(): Promise<void> {
      clearInterval(cleaning);
      sockets.hangUp();
      neighbours?.close();
      return database.close();
    },
  };
}
