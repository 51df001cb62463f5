/** Keeps the data in a PostgreSQL, which several processes of the service may share. */
import pg from "pg";
import type { Database, Value } from "./database.ts";
import { takeSteps } from "./schema.ts";

const PATIENCE_MS = 10_000;
const RETRY_MS = 1000;
const CHANNEL = "kalvion";
/** Any number, the same in all processes: whoever holds it changes the tables. */
const TABLES_LOCK = 5_271_009;
/** The database's name for the type `bigint`. */
const BIGINT = 20;

export async function openPostgres(address: string): Promise<Database> {
  const types = new pg.TypeOverrides();
  types.setTypeParser(BIGINT, Number);
  const pool = new pg.Pool({ connectionString: address, types, connectionTimeoutMillis: PATIENCE_MS });
  pool.on("error", (error) => console.error("The database has left:", error.message)); // the next statement connects anew

  const client = await pool.connect();
  await client.query("begin");
  await client.query("select pg_advisory_xact_lock($1)", [TABLES_LOCK]);
  await takeSteps(async (sql, values) => (await client.query(sql, values)).rows);
  await client.query("commit");
  client.release();

  /** Listens on a connection of its own, for as long as the database is open. */
  let ear: pg.Client | undefined;
  let isClosed = false;
  async function hear(listener: (text: string) => void): Promise<void> {
    ear = new pg.Client({ connectionString: address });
    ear.on("notification", ({ payload = "" }) => listener(payload));
    ear.on("error", () => {}); // "end" follows
    ear.once("end", () => isClosed || setTimeout(hear, RETRY_MS, listener));
    await ear.connect().catch(() => {});
    await ear.query(`listen ${CHANNEL}`).catch(() => {});
  }

  return {
    news: { tell: (text) => pool.query("select pg_notify($1, $2)", [CHANNEL, text]), hear },
    query: async <Row extends object>(sql: string, values: Value[] = []) => (await pool.query<Row>(sql, values)).rows,
    async close() {
      isClosed = true;
      await ear?.end();
      await pool.end();
    },
  };
}
