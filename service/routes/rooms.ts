/** Who is online, which squads are open, the week's operation, and how teams fare. */
import { SQUAD_MODES } from "../../app/game/core/online-messages.ts";
import type { Results } from "../rooms/results.ts";
import { weeklyOperation } from "../rooms/weekly.ts";
import type { Routes } from "../router.ts";
import type { Sockets } from "../sockets.ts";

export function roomRoutes({ openRooms, online }: Sockets, results: Results): Routes {
  return {
    "GET /api/online": () => ({ onlinePlayers: online().size }),
    "GET /api/rooms": async () => ({ rooms: await openRooms() }),
    "GET /api/operation/weekly": async () => ({
      operation: weeklyOperation(Date.now()),
      leaderboard: await results.weekly(),
    }),
    "GET /api/team-leaderboard": async ({ query }) => ({
      entries: await results.teams(query.get("mode") || SQUAD_MODES[0]),
    }),
  };
}
