/**
 * The online service: builds everything under `/api/` from its parts. The production server, the development server and
 * the tests use it. Start reading here.
 */
import type { Server } from "node:http";
import { Accounts } from "./accounts.ts";
import { Attempts } from "./attempts.ts";
import { Boards } from "./boards.ts";
import { clientsBehind } from "./clients.ts";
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
import { storedKey } from "./secrets.ts";
import { createSockets } from "./sockets.ts";

/**
 * The game is served at the site's root and under `/play/`, where invite links lead. Returns the file's path for both.
 */
export const pathInGame = (url = "/") => url.replace(/^\/play(?=\/)/, "");

/** How many wrong passwords a client may enter for one name, and in what time. */
const MAX_WRONG_PASSWORDS = 10;
const WRONG_PASSWORDS_MS = 600_000;

export interface ServiceOptions extends DatabaseOptions {
  /** The weekly boss's health, in hits. */
  bossHull?: number;
  /** The time between two checks of the open sockets; tests shorten it. */
  checkMs?: number;
  /** Trusted proxies in front of the service, as in `clients.ts`. */
  proxies?: string;
  /**
   * The address at which the service's other processes reach this one, such as "ws://10.0.0.2:8787". By default it is
   * guessed.
   */
  address?: string;
  /** Names of the owner's pilots, separated by commas. They are left out of the statistics. */
  owners?: string;
  /** The folder of the built page. */
  page?: string;
  /** Checks Y8 access tokens. Without it, signing in with Y8 is off. */
  askY8?: Y8Check;
}

export async function createService(options: ServiceOptions) {
  const { bossHull, checkMs, askY8, page, proxies, owners, address, ...data } = options;
  const clientOf = clientsBehind(proxies);
  const database = await openDatabase(data);
  const profiles = new Profiles(database);
  const accounts = new Accounts(database);
  const newcomers = new Newcomers(database);
  const results = new Results(database, profiles);
  const key = await storedKey(database, "seats");
  const cluster = database.channel && new (await import("./cluster.ts")).Cluster(database, database.channel, key);
  const leases = new Leases(database, (id): boolean => sockets.online().has(id));
  const sockets = await createSockets({ accounts, leases, results, clientOf, key, cluster, bossHull, checkMs });
  const wrongPasswords = new Attempts(database, MAX_WRONG_PASSWORDS, WRONG_PASSWORDS_MS);
  const clean = () =>
    Promise.all([accounts.deleteOldGuests(), results.forgetOldWeeks(), wrongPasswords.forgetOld()]).catch(
      console.error,
    );
  const cleaning = setInterval(clean, 86_400_000);
  cleaning.unref();
  clean();
  leases.forgetSockets().catch(console.error);

  return {
    /** Handles requests under `/api/`. Returns false for all others. */
    handle: await createRouter(
      [
        healthRoutes(),
        versionRoutes(page),
        countRoutes(accounts, newcomers, new RunCounts(database), owners),
        authRoutes(accounts, wrongPasswords, askY8),
        profileRoutes(accounts, profiles, leases),
        sessionRoutes(accounts, leases),
        roomRoutes(sockets, results),
        scoreboardRoutes(accounts, new Boards(database, sockets.online)),
      ],
      { clientOf, pilotOf: (request) => accounts.lastKnownId(request) },
    ),
    /** Accepts the pages' WebSockets on a server. */
    attach: (server: Server) => sockets.attach(server, address),
    /** Closes all sockets. A server can only close after that. */
    closeSockets: () => sockets.closeSockets(),
    close(): Promise<void> {
      clearInterval(cleaning);
      sockets.closeSockets();
      cluster?.close();
      return database.close();
    },
  };
}
