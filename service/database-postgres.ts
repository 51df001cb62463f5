/** Keeps the data in a PostgreSQL, which several processes of the service may share. */
import pg from "pg";
import type { Database, Value } from "./database.ts";
import { takeSteps } from "./schema.ts";

const PATIENCE_MS = 10_000;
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

  return {
    query: async <Row extends object>(sql: string, values: Value[] = []) => (await pool.query<Row>(sql, values)).rows,
    close: () => pool.end(),
  };
}
