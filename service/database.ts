/**
 * The service's database: an SQLite file, or a PostgreSQL that several processes share. All statements must work in
 * both.
 */
import { BUSY, Refusal } from "./refusal.ts";
import { WriteConflict } from "./router.ts";
import { WrongSetting } from "./wrong-setting.ts";

export type Value = string | number | null;

/** Runs one statement, with its values as `$1`, `$2` … Changes are on the disk once the promise resolves. */
export type Query = <Row extends object>(sql: string, values?: Value[]) => Promise<Row[]>;

export interface Database {
  query: Query;
  /** Messages between the service's processes. Only PostgreSQL has this, since only there are several. */
  channel?: {
    send(text: string): Promise<unknown>;
    /** Resolves once the listener receives all messages. */
    listen(listener: (text: string) => void): Promise<void>;
  };
  /** The share of the disk space reserved for existing pilots that is still free: below 1, the disk is nearly full. */
  freeReserve(): Promise<number>;
  /** Resolves once all queries have finished. */
  close(): Promise<void>;
}

export interface DatabaseOptions {
  /** The folder for the SQLite file. */
  dataDir: string;
  /** The address of a PostgreSQL that is used instead. */
  database?: string;
}

/** Queries that may wait at the same time. The router lets far fewer requests through. */
const MAX_WAITING = 5000;
/** How often a failure is logged. Thousands may have the same reason. */
const LOG_INTERVAL_MS = 1000;

/** Rows are deleted in batches of this size. */
const DELETE_BATCH = 200;

/** Error codes of both databases for a value that must be unique but exists already. */
const NOT_UNIQUE = ["SQLITE_CONSTRAINT_UNIQUE", "SQLITE_CONSTRAINT_PRIMARYKEY", "23505"];

/** What the system and SQLite report if a folder can't be written. */
const CANNOT_WRITE = /^(E[A-Z]+|SQLITE_(READONLY|CANTOPEN|FULL|IOERR)\w*)$/;

async function open({ dataDir, database }: DatabaseOptions): Promise<Database> {
  if (database) {
    if (!/^postgres(ql)?:\/\//.test(database)) {
      throw new WrongSetting('KALVION_DATABASE must be an address that begins with "postgres://".');
    }
    const { openPostgres } = await import("./database-postgres.ts");
    return openPostgres(database).catch(({ message, code }) => {
      throw new WrongSetting(`The database in KALVION_DATABASE can't be used: ${message || code}`);
    });
  }
  const { openSqlite } = await import("./database-sqlite.ts");
  return openSqlite(dataDir).catch((error) => {
    if (!CANNOT_WRITE.test(error.code)) throw error;
    throw new WrongSetting(`The data folder "${dataDir}" can't be written. Set KALVION_DATA to another one.`);
  });
}

export async function openDatabase(options: DatabaseOptions): Promise<Database> {
  const { query, ...rest } = await open(options);
  let waiting = 0;
  let loggedAt = Number.NEGATIVE_INFINITY;
  return {
    ...rest,
    async query<Row extends object>(sql: string, values: Value[] = []) {
      if (waiting >= MAX_WAITING) throw new Refusal(503, BUSY);
      waiting++;
      try {
        // Databases don't accept zero characters in texts.
        return await query<Row>(
          sql,
          values.map((value) => (typeof value === "string" ? value.replaceAll("\0", "") : value)),
        );
      } catch (error) {
        if (NOT_UNIQUE.includes((error as { code: string }).code)) throw new WriteConflict();
        if (performance.now() - loggedAt > LOG_INTERVAL_MS) {
          loggedAt = performance.now();
          console.error(`The database failed at "${sql}":`, error);
        }
        throw new Refusal(503, "The service cannot reach its data right now. Please try again in a minute.");
      } finally {
        waiting--;
      }
    },
  };
}

/** Deletes all rows that meet the condition, a few at a time, so that other queries don't have to wait. */
export async function deleteRows({ query }: Database, table: string, key: string, condition: string, value: Value) {
  const some = `select ${key} from ${table} where ${condition} limit ${DELETE_BATCH}`;
  const deleteSome = () => query(`delete from ${table} where (${key}) in (${some}) returning 1 as deleted`, [value]);
  while ((await deleteSome()).length > 0);
}
