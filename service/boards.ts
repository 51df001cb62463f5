/** The boards: pilots in the order of what their profiles tell, the first hundred and whoever asks. */
import { dayId, weekId } from "../app/game/core/values/calendar.ts";
import type { BoardAnswer, BoardRow } from "../app/game/online/boards/board.ts";
import type { Database } from "./database.ts";
import type { Shown, Standing } from "./standings.ts";

const ROWS = 100;
const DAY_MS = 86_400_000;

interface Board {
  /** The columns that order it; of pilots who are equal in them the account's id decides. */
  order: (keyof Standing)[];
  /** The column that says for which day or week a row counts, and what it is now. */
  period?: [keyof Standing, (now: number) => string];
  /** Days until it begins anew. */
  days?: number;
  /** Which of the pilot's runs it shows. */
  run: keyof Shown["runs"];
}

const BOARDS = {
  all: { order: ["season_score"], run: "all" },
  week: { order: ["week_score"], period: ["week", weekId], days: 7, run: "week" },
  day: { order: ["day_score"], period: ["day", dayId], days: 1, run: "day" },
  sector: { order: ["deepest_sector", "season_score"], run: "all" },
  endless: { order: ["endless_waves", "endless_score"], period: ["endless_week", weekId], days: 7, run: "endless" },
  challenge: { order: ["challenge_score"], period: ["challenge_day", dayId], days: 1, run: "challenge" },
  classic: { order: ["classic_score"], run: "classic" },
} satisfies Record<string, Board>;

export type BoardId = keyof typeof BOARDS;

export function isBoard(id: string): id is BoardId {
  return Object.hasOwn(BOARDS, id);
}

type Row = Pick<Standing, "shown" | "season_score" | "deepest_sector"> &
  Record<string, string | number> & { account: string; username: string };

/** A board as parts of statements, in which `$1` is its present day or week. */
function partsOf({ order, period }: Board) {
  const within = period ? `${period[0]} = $1` : "$1 = ''";
  return {
    /** Enough beside a comparison with a place: whoever stands above a ranked pilot is ranked, and one bound is found by the index. */
    within,
    ranked: period ? within : `${within} and ${order[0]} > 0`,
    columns: ["account", "username", "shown", ...new Set(["season_score", "deepest_sector", ...order])].join(", "),
    place: `(${order})`,
    mine: (from: number) => `(${order.map((_, index) => `$${from + index}`)})`,
    sorted: (way: "asc" | "desc") => order.map((column) => `${column} ${way}`).join(", "),
  };
}

export class Boards {
  constructor(
    readonly database: Database,
    /** Accounts that have the game open. */
    readonly online: () => ReadonlySet<string>,
  ) {}

  /** A board as the page reads it; with an account also where that one stands. */
  async read(id: BoardId, accountId = ""): Promise<Omit<BoardAnswer, "at">> {
    const board: Board = BOARDS[id];
    const now = Date.now();
    const period = board.period?.[1](now) ?? "";
    const { ranked, columns, sorted } = partsOf(board);
    const [rows, [count], own] = await Promise.all([
      this.database.query<Row>(
        `select ${columns} from profiles join accounts on id = account where ${ranked}
          order by ${sorted("desc")}, account limit ${ROWS}`,
        [period],
      ),
      this.database.query<{ total: number }>(`select count(*) as total from profiles where ${ranked}`, [period]),
      this.#placeOf(board, period, accountId),
    ]);

    const online = this.online();
    const describe = (row: Row, rank: number): BoardRow => {
      const { runs, lastRun, ...pilot } = JSON.parse(row.shown) as Shown;
      return {
        rank,
        name: row.username,
        ...pilot,
        ...runs[board.run],
        bestScore: row.season_score,
        bestSector: row.deepest_sector,
        status: online.has(row.account) ? "online" : "offline",
        me: row.account === accountId || undefined,
      };
    };
    return {
      players: rows.map((row, index) => describe(row, index + 1)),
      total: count?.total ?? 0,
      me: own && {
        ...describe(own.row, own.rank),
        next: own.above && nextOf(board, own.row, own.above, own.rank),
      },
      onlinePlayers: online.size,
      resetsAt: period ? Date.parse(period) + (board.days ?? 0) * DAY_MS : undefined,
    };
  }

  /** Where a pilot stands, and who is above; nothing for one who isn't ranked. */
  async #placeOf(board: Board, period: string, accountId: string) {
    const { within, ranked, columns, place, mine, sorted } = partsOf(board);
    const select = `select ${columns} from profiles join accounts on id = account where`;
    const [row] = await this.database.query<Row>(`${select} ${ranked} and account = $2`, [period, accountId]);
    if (!row) return undefined;
    const values = [period, accountId, ...board.order.map((column) => row[column] as number)];
    const [[counted], [above]] = await Promise.all([
      this.database.query<{ rank: number }>(
        `select 1 + (select count(*) from profiles where ${within} and ${place} > ${mine(3)})
          + (select count(*) from profiles where ${within} and ${place} = ${mine(3)} and account < $2) as rank`,
        values,
      ),
      this.database.query<Row>(
        `${select} ${within} and ${place} >= ${mine(3)} and (${place} > ${mine(3)} or account < $2)
          order by ${sorted("asc")}, account desc limit 1`,
        values,
      ),
    ]);
    return { rank: counted?.rank ?? 0, row, above };
  }
}

/** What is missing to the pilot above: points to pass, or whole sectors or waves. */
function nextOf({ order }: Board, own: Row, above: Row, rank: number) {
  const [column = ""] = order;
  const gap = Number(above[column]) - Number(own[column]);
  return { name: above.username, rank: rank - 1, gap: order.length === 1 ? gap + 1 : gap };
}
