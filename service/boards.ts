/**
 * The leaderboards: the best hundred pilots of each, and the place of the pilot who asks. They read the columns that
 * `ranking.ts` writes.
 */
import { dayId, weekId } from "../app/game/core/values/calendar.ts";
import type { BoardAnswer, BoardRow } from "../app/game/online/boards/board.ts";
import type { Database } from "./database.ts";
import type { PilotSummary, RankingColumns } from "./ranking.ts";
import { Recent } from "./recent.ts";

const ROWS = 100;
const DAY_MS = 86_400_000;

interface Board {
  /** The columns that it is sorted by. Equal pilots are sorted by account id. */
  order: (keyof RankingColumns)[];
  /**
   * For daily and weekly boards: the column with the day or week that a row counts for, and a function that returns the
   * current one.
   */
  period?: [keyof RankingColumns, (now: number) => string];
  /** Length of the period in days. */
  days?: number;
  /** Which of the pilot's runs it shows. */
  run: keyof PilotSummary["runs"];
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

type Row = Pick<RankingColumns, "shown" | "season_score" | "deepest_sector"> &
  Record<string, string | number> & { account: string; username: string };

/** A pilot on a board, with the row as the page shows it. */
interface Entry {
  row: Row;
  shown: Omit<BoardRow, "rank">;
}

/** What is the same for everybody who reads a board. */
interface Top {
  top: Entry[];
  total: number;
  online: ReadonlySet<string>;
}

/** Parts of the board's SQL statements. `$1` is the current day or week. */
function sqlParts({ order, period }: Board) {
  const inPeriod = period ? `${period[0]} = $1` : "$1 = ''";
  return {
    /**
     * Selects the current day or week, including pilots who aren't ranked. That is enough for finding those ahead of a
     * ranked pilot, and with a single condition the database can use its index.
     */
    inPeriod,
    ranked: period ? inPeriod : `${inPeriod} and ${order[0]} > 0`,
    columns: ["account", "username", "shown", ...new Set(["season_score", "deepest_sector", ...order])].join(", "),
    place: `(${order})`,
    ownValues: (from: number) => `(${order.map((_, index) => `$${from + index}`)})`,
    sorted: (way: "asc" | "desc") => order.map((column) => `${column} ${way}`).join(", "),
  };
}

export class Boards {
  readonly #tops: Recent<Top>;

  constructor(
    readonly database: Database,
    /** Ids of the accounts that have the game open. */
    readonly online: () => ReadonlySet<string>,
    /** How long a board is kept before it is read again. */
    maxAgeMs?: number,
  ) {
    this.#tops = new Recent(maxAgeMs);
  }

  /** Returns a board as the page reads it. With an account id, that pilot's own place is included. */
  async read(id: BoardId, accountId = ""): Promise<Omit<BoardAnswer, "at">> {
    const board: Board = BOARDS[id];
    const now = Date.now();
    const period = board.period?.[1](now) ?? "";
    const { top, total, online } = await this.#tops.get(`${id} ${period}`, () => this.#readTop(board, period));
    // The pilot's own row is always up to date: it is what they look for after a run.
    const own = accountId ? await this.#placeOf(board, period, accountId) : undefined;
    const ownEntry = own && toEntry(board, own.row, online);
    const others = top.filter(({ row }) => row.account !== accountId);
    const entries = ownEntry ? [...others, ownEntry].sort((a, b) => compareRows(board, a.row, b.row)) : top;

    return {
      players: entries.slice(0, ROWS).map((entry, index) => {
        return { rank: index + 1, ...entry.shown, me: entry === ownEntry || undefined };
      }),
      total: Math.max(total, own?.rank ?? 0),
      me: ownEntry && {
        ...{ rank: own.rank, ...ownEntry.shown, me: true },
        next: own.above && gapToNext(board, own.row, own.above, own.rank),
      },
      onlinePlayers: online.size,
      resetsAt: period ? Date.parse(period) + (board.days ?? 0) * DAY_MS : undefined,
    };
  }

  async #readTop(board: Board, period: string): Promise<Top> {
    const { ranked, columns, sorted } = sqlParts(board);
    const [rows, [count]] = await Promise.all([
      this.database.query<Row>(
        `select ${columns} from profiles join accounts on id = account where ${ranked}
          order by ${sorted("desc")}, account limit ${ROWS}`,
        [period],
      ),
      this.database.query<{ total: number }>(`select count(*) as total from profiles where ${ranked}`, [period]),
    ]);
    const online = this.online();
    return { top: rows.map((row) => toEntry(board, row, online)), total: count?.total ?? 0, online };
  }

  /** Finds a pilot's place and the pilot above. Returns nothing for pilots who aren't ranked. */
  async #placeOf(board: Board, period: string, accountId: string) {
    const { inPeriod, ranked, columns, place, ownValues, sorted } = sqlParts(board);
    const select = `select ${columns} from profiles join accounts on id = account where`;
    const [row] = await this.database.query<Row>(`${select} ${ranked} and account = $2`, [period, accountId]);
    if (!row) return undefined;
    const values = [period, accountId, ...board.order.map((column) => row[column] as number)];
    const [[counted], [above]] = await Promise.all([
      this.database.query<{ rank: number }>(
        `select 1 + (select count(*) from profiles where ${inPeriod} and ${place} > ${ownValues(3)})
          + (select count(*) from profiles where ${inPeriod} and ${place} = ${ownValues(3)} and account < $2) as rank`,
        values,
      ),
      this.database.query<Row>(
        `${select} ${inPeriod} and ${place} >= ${ownValues(3)} and (${place} > ${ownValues(3)} or account < $2)
          order by ${sorted("asc")}, account desc limit 1`,
        values,
      ),
    ]);
    return { rank: counted?.rank ?? 0, row, above };
  }
}

function toEntry(board: Board, row: Row, online: ReadonlySet<string>): Entry {
  const { runs, lastRun, ...pilot } = JSON.parse(row.shown) as PilotSummary;
  const shown = {
    name: row.username,
    ...pilot,
    ...runs[board.run],
    bestScore: row.season_score,
    bestSector: row.deepest_sector,
    status: online.has(row.account) ? ("online" as const) : ("offline" as const),
  };
  return { row, shown };
}

/** The order of a board, as in its SQL statements. */
function compareRows({ order }: Board, a: Row, b: Row): number {
  const column = order.find((name) => a[name] !== b[name]);
  if (column) return Number(b[column]) - Number(a[column]);
  return a.account < b.account ? -1 : 1;
}

/** How much is missing to pass the pilot above: points, or whole sectors or waves. */
function gapToNext({ order }: Board, own: Row, above: Row, rank: number) {
  const [column = ""] = order;
  const gap = Number(above[column]) - Number(own[column]);
  return { name: above.username, rank: rank - 1, gap: order.length === 1 ? gap + 1 : gap };
}
