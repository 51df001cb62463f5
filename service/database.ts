/**
 * The service's memory: one SQLite file in its folder, or a PostgreSQL that
 * several processes share. Both understand the same statements.
 */
import { Outrun, Refusal } from "./router.ts";

export type Value = string | number | null;

/** Runs one statement; its values stand in it as `$1`, `$2` … What it changes is on the disk once it resolves. */
export type Query = <Row extends object>(sql: string, values?: Value[]) => Promise<Row[]>;

export interface Database {
  query: Query;
  /** What the service's other processes tell. Only a database that has several of them can carry it. */
  news?: {
    tell(text: string): Promise<unknown>;
    /** Resolves once nothing is missed. */
    hear(listener: (text: string) => void): Promise<void>;
  };
  /** Resolves when everything that was asked for is done. */
  close(): Promise<void>;
}

export interface DatabaseOptions {
  /** The folder that the service keeps its data in. */
  dataDir: string;
  /** The address of a PostgreSQL that holds them in its place. */
  database?: string;
}

/** What both call a value that may be there only once. */
const NOT_UNIQUE = ["SQLITE_CONSTRAINT_UNIQUE", "SQLITE_CONSTRAINT_PRIMARYKEY", "23505"];

export async function openDatabase({ dataDir, database }: DatabaseOptions): Promise<Database> {
  const { query, ...rest } = database
    ? await (await import("./database-postgres.ts")).openPostgres(database)
    : await (await import("./database-sqlite.ts")).openSqlite(dataDir);
  return {
    ...rest,
    async query<Row extends object>(sql: string, values: Value[] = []) {
      try {
        // No database takes a zero character in a text, and no pilot misses it.
        return await query<Row>(
          sql,
          values.map((value) => (typeof value === "string" ? value.replaceAll("\0", "") : value)),
        );
      } catch (error) {
        if (NOT_UNIQUE.includes((error as { code: string }).code)) throw new Outrun();
        console.error(`The database failed at "${sql}":`, error);
        throw new Refusal(503, "The service cannot reach its data right now. Please try again in a minute.");
      }
    },
  };
}
