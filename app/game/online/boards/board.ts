/** A leaderboard as the service sends it, and the texts that the page derives from it. */
import { formatScore, WEAPONS } from "../../core/tables";
import { isPlainRecord, type PlainRecord, plainText } from "../../progression/record/plain-values";
import type { TabRow } from "./tabs.data";

/** A pilot's row. `service/README.md` explains how to add a column. */
export interface BoardRow {
  rank: number;
  name: string;
  /** From the ranked run. On the endless board `wave` is the number of cleared waves. */
  score: number;
  sector: number;
  wave: number;
  /** From the pilot's whole season. */
  bestScore: number;
  bestSector: number;
  combo: number;
  pilotLevel: number;
  /** Ids; empty when unknown. */
  weapon: string;
  hero: string;
  title?: string;
  status: string;
  /** ms since the epoch. */
  lastSeen: number;
  /** This is the signed-in pilot. */
  me?: boolean;
  /** The daily challenge's boss was beaten. */
  cleared?: boolean;
  /** Only in the signed-in pilot's row: the pilot one place above, and how far this one is behind. */
  next?: { name: string; rank: number; gap: number };
}

export interface BoardAnswer {
  players: BoardRow[];
  /** Number of pilots on the whole board. */
  total: number;
  me?: BoardRow;
  onlinePlayers?: number;
  /** When the board resets, in ms since the epoch. */
  resetsAt?: number;
  /** When the page received it, in ms since the epoch. */
  at: number;
}

const MAX_ROWS = 100;

const numberFrom = (value: unknown) => Number(value) || 0;

/** Builds a board from the plain list that older services send. `accountId` is the signed-in pilot's own. */
export function fromLegacy(response: unknown, { unit }: Pick<TabRow, "unit">, accountId = ""): Omit<BoardAnswer, "at"> {
  const { players, onlinePlayers } = (isPlainRecord(response) ? response : {}) as PlainRecord;
  const rows = (Array.isArray(players) ? players : [])
    .filter((row) => isPlainRecord(row) && row.weapon !== "Live run") // a run in progress
    .map((row: PlainRecord): BoardRow => {
      const weapon = plainText(row.weapon);
      const score = numberFrom(row.score);
      const sector = numberFrom(row.sector) || 1;
      return {
        rank: 0,
        name: plainText(row.name),
        score,
        bestScore: score,
        sector,
        bestSector: sector,
        wave: numberFrom(row.wave) || 1,
        combo: numberFrom(row.combo),
        pilotLevel: numberFrom(row.pilotLevel),
        weapon: WEAPONS.find(({ name }) => name === weapon)?.id ?? weapon,
        hero: "",
        status: plainText(row.status),
        lastSeen: numberFrom(row.lastSeen),
        me: accountId !== "" && row.accountId === accountId,
      };
    })
    .sort((a, b) => (unit === "sector" ? b.bestSector - a.bestSector : 0) || b.score - a.score);
  for (const [index, row] of rows.entries()) row.rank = index + 1;

  const own = rows.find(({ me }) => me);
  const above = own && rows[own.rank - 2];
  if (above) {
    const gap = unit === "sector" ? above.bestSector - own.bestSector : above.score - own.score + 1;
    own.next = { name: above.name, rank: above.rank, gap };
  }
  return {
    players: rows.slice(0, MAX_ROWS),
    total: rows.length,
    me: own,
    onlinePlayers: onlinePlayers as number | undefined,
  };
}

export const countOf = (amount: number, thing: string) => `${formatScore(amount)} ${thing}${amount === 1 ? "" : "s"}`;

/** The figure that the row is ranked by, as text. */
export function mainValue(row: BoardRow, { unit }: TabRow): string {
  if (unit === "sector") return `Sector ${row.bestSector}`;
  return unit === "wave" ? `${formatScore(row.wave)} waves` : formatScore(row.score);
}

/** How far the pilot is behind the next place. */
export function gapToNext({ rank, next }: BoardRow, { unit }: TabRow): string {
  if (rank === 1) return "You are number one!";
  if (!next) return "";
  const gap = numberFrom(next.gap);
  const pilot = `#${next.rank} ${next.name}`;
  return unit ? `${countOf(gap, unit)} behind ${pilot}` : `${formatScore(gap)} points to pass ${pilot}`;
}

/** For example "5 min ago". */
export function ago(time: number | undefined, now = Date.now()): string {
  if (!time) return "—";
  const minutes = Math.max(0, Math.round((now - time) / 60_000));
  if (minutes < 2) return "just now";
  if (minutes < 60) return `${minutes} min ago`;
  const hours = Math.round(minutes / 60);
  return hours < 36 ? `${hours} h ago` : `${Math.round(hours / 24)} days ago`;
}

/** For example "Resets in 2d 5h". */
export function resetCountdown(time: number, now = Date.now()): string {
  const minutes = Math.floor(Math.max(0, Math.round((time - now) / 1000)) / 60);
  const [days, hours] = [Math.floor(minutes / 1440), Math.floor(minutes / 60) % 24];
  const left = days > 0 ? `${days}d ${hours}h` : hours > 0 ? `${hours}h ${minutes % 60}m` : `${minutes}m`;
  return `Resets in ${left}`;
}
