/** Who is online, which squads are open, the week's operation, and how teams fare. */
import { SQUAD_MODES } from "../../app/game/core/online-messages.ts";
import { Recent } from "../recent.ts";
import type { Results } from "../rooms/results.ts";
import { weeklyOperation } from "../rooms/weekly.ts";
import { type Handler, queryOf, type Route, type Routes } from "../router.ts";
import type { Sockets } from "../sockets.ts";

/** Pages show how many are online and which rooms are open, and ask again and again. */
const MAX_AGE_MS = 250;

export function roomRoutes({ openRooms, online }: Sockets, results: Results): Routes {
  const answers = new Recent<object>(MAX_AGE_MS);
  const list = (handle: Handler): Route => ({ handle, isBoard: true });
  return {
    "GET /api/online": () => answers.get("online", async () => ({ onlinePlayers: online().size })),
    "GET /api/rooms": list(() => answers.get("rooms", async () => ({ rooms: await openRooms() }))),
    "GET /api/operation/weekly": list(() =>
      answers.get("weekly", async () => ({
        operation: weeklyOperation(Date.now()),
        leaderboard: await results.weekly(),
      })),
    ),
    "GET /api/team-leaderboard": list((call) => {
      const wanted = queryOf(call).get("mode") || SQUAD_MODES[0];
      const mode = SQUAD_MODES.find((known) => known === wanted);
      return mode ? answers.get(mode, async () => ({ entries: await results.teams(mode) })) : { entries: [] };
    }),
  };
}
