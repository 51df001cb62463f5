/** Who is online, which squads are open, and what the week's operation is. */
import { weeklyOperation } from "../rooms/weekly.ts";
import type { Routes } from "../router.ts";
import type { createSockets } from "../sockets.ts";

export function roomRoutes({ rooms, online }: ReturnType<typeof createSockets>): Routes {
  return {
    "GET /api/online": () => ({ onlinePlayers: online() }),
    "GET /api/rooms": () => ({ rooms: rooms.list() }),
    "GET /api/operation/weekly": () => ({ operation: weeklyOperation(Date.now()), leaderboard: [] }),
  };
}
