/** The leaderboards: the seven of the Leaderboard page, and the plain list that older pages load. */
import { WEAPONS } from "../../app/game/core/tables/weapons.data.ts";
import type { Accounts } from "../accounts.ts";
import { type Boards, isBoard } from "../boards.ts";
import { type Call, Refusal, type Routes } from "../router.ts";

export function scoreboardRoutes(accounts: Accounts, boards: Boards): Routes {
  /** Everybody may read a board. Pilots who are signed in also get their own place. */
  const accountIdOf = async (call: Call) => {
    if (!call.request.headers.authorization) return "";
    return accounts.authenticate(call).then(
      ({ id }) => id,
      (error) => {
        if (error instanceof Refusal && error.status === 401) return "";
        throw error;
      },
    );
  };
  return {
    "GET /api/scoreboard/v2": async (call) => {
      const period = call.query.get("period") ?? "all";
      if (!isBoard(period)) throw new Refusal(400, "There is no such leaderboard.");
      return boards.read(period, await accountIdOf(call));
    },

    "GET /api/scoreboard": async (call) => {
      const accountId = await accountIdOf(call);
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
    },
  };
}
