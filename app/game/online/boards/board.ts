/** A board as the service answers it, and the words and numbers that the page makes of it. */
import { formatScore, WEAPONS } from "../../core/tables";
import { isPlainRecord, type PlainRecord, plainText } from "../../progression/record/plain-values";
import type { TabRow } from "./tabs.data";

export interface BoardRow {
  rank: number;
  name: string;
  /** Of the run that is ranked; on the endless board `wave` counts those that were cleared. */
  score: number;
  sector: number;
  wave: number;
  /** Of the season. */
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
  /** The pilot who asks. */
  me?: boolean;
  /** The daily challenge's boss was beaten. */
  cleared?: boolean;
  /** On the own row: who stands one place above, and how much is missing. */
  next?: { name: string; rank: number; gap: number };
}

export interface BoardAnswer {
  players: BoardRow[];
  /** Pilots on the whole board. */
  total: number;
  me?: BoardRow;
  onlinePlayers?: number;
  /** When it begins anew, in ms since the epoch. */
  resetsAt?: number;
  /** When it arrived here. */
  at: number;
}

const MOST_ROWS = 100;

const figure = (value: unknown) => Number(value) || 0;

/** Makes a board of the plain list that older services have. `accountId` is the pilot's own. */
export function fromLegacy(answer: unknown, { unit }: Pick<TabRow, "unit">, accountId = ""): Omit<BoardAnswer, "at"> {
  const { players, onlinePlayers } = (isPlainRecord(answer) ? answer : {}) as PlainRecord;
  const rows = (Array.isArray(players) ? players : [])
    .filter((row) => isPlainRecord(row) && row.weapon !== "Live run") // a run under way
    .map((row: PlainRecord): BoardRow => {
      const weapon = plainText(row.weapon);
      const score = figure(row.score);
      const sector = figure(row.sector) || 1;
      return {
        rank: 0,
        name: plainText(row.name),
        score,
        bestScore: score,
        sector,
        bestSector: sector,
        wave: figure(row.wave) || 1,
        combo: figure(row.combo),
        pilotLevel: figure(row.pilotLevel),
        weapon: WEAPONS.find(({ name }) => name === weapon)?.id ?? weapon,
        hero: "",
        status: plainText(row.status),
        lastSeen: figure(row.lastSeen),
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
    players: rows.slice(0, MOST_ROWS),
    total: rows.length,
    me: own,
    onlinePlayers: onlinePlayers as number | undefined,
  };
}

export const count = (amount: number, thing: string) => `${formatScore(amount)} ${thing}${amount === 1 ? "" : "s"}`;

/** What a row is ranked by. */
export function mainValue(row: BoardRow, { unit }: TabRow): string {
  if (unit === "sector") return `Sector ${row.bestSector}`;
  return unit === "wave" ? `${formatScore(row.wave)} waves` : formatScore(row.score);
}

/** How far it is to the next place. */
export function wayUp({ rank, next }: BoardRow, { unit }: TabRow): string {
  if (rank === 1) return "You are number one!";
  if (!next) return "";
  const gap = figure(next.gap);
  const pilot = `#${next.rank} ${next.name}`;
  return unit ? `${count(gap, unit)} behind ${pilot}` : `${formatScore(gap)} points to pass ${pilot}`;
}

/** As in "5 min ago". */
export function ago(time: number | undefined, now = Date.now()): string {
  if (!time) return "—";
  const minutes = Math.max(0, Math.round((now - time) / 60_000));
  if (minutes < 2) return "just now";
  if (minutes < 60) return `${minutes} min ago`;
  const hours = Math.round(minutes / 60);
  return hours < 36 ? `${hours} h ago` : `${Math.round(hours / 24)} days ago`;
}

/** As in "Resets in 2d 5h". */
export function countdown(time: number, now = Date.now()): string {
  const minutes = Math.floor(Math.max(0, Math.round((time - now) / 1000)) / 60);
  const [days, hours] = [Math.floor(minutes / 1440), Math.floor(minutes / 60) % 24];
  const left = days > 0 ? `${days}d ${hours}h` : hours > 0 ? `${hours}h ${minutes % 60}m` : `${minutes}m`;
  return `Resets in ${left}`;
}
