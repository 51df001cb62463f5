/** The leaderboards: the seven of the Leaderboard page, and the plain list that older pages load. */
import { WEAPONS } from "../../app/game/core/tables/weapons.data.ts";
import type { Accounts } from "../accounts.ts";
import { type Boards, isBoard } from "../boards.ts";
import { Recent } from "../recent.ts";
import { type Call, type Handler, JsonText, queryOf, Refusal, type Route, type Routes } from "../router.ts";

const board = (handle: Handler): Route => ({ handle, isBoard: true });

export function scoreboardRoutes(accounts: Accounts, boards: Boards): Routes {
  const answers = new Recent<object>();

  /** Everybody may read a board. Pilots who are signed in also get their own place. */
  const accountIdOf = async (call: Call) => {
    const known = accounts.lastKnownId(call.request);
    if (known || !call.request.headers.authorization) return known ?? "";
    return accounts.authenticate(call).then(
      ({ id }) => id,
      (error) => {
        if (error instanceof Refusal && error.status === 401) return "";
        throw error;
      },
    );
  };
  /** Everybody who isn't signed in gets the same response for a second. */
  const answer = (key: string, accountId: string, compute: () => Promise<object>) =>
    accountId ? compute() : answers.get(key, async () => new JsonText(JSON.stringify(await compute())));

  return {
    "GET /api/scoreboard/v2": board(async (call) => {
      const period = queryOf(call).get("period") ?? "all";
      if (!isBoard(period)) throw new Refusal(400, "There is no such leaderboard.");
      const accountId = await accountIdOf(call);
      return answer(period, accountId, () => boards.read(period, accountId));
    }),

    "GET /api/scoreboard": board(async (call) => {
      const accountId = await accountIdOf(call);
      return answer("older page", accountId, async () => {
        const { players, onlinePlayers } = await boards.read("all", accountId);
        const weaponName = (id: string) => WEAPONS.find((row) => row.id === id)?.name ?? id;
        return {
          players: players.map(({ me, ...row }) => ({
            ...row,
            weapon: weaponName(row.weapon),
            accountId: me && accountId,
          })),
          onlinePlayers,
        };
      });
    }),
  };
}
