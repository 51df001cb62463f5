/** The PostgreSQL database, which several processes of the service can share. */
import pg from "pg";
import type { Database, Value } from "./database.ts";
import { migrate } from "./schema.ts";

const CONNECT_TIMEOUT_MS = 5000;
/** A query that takes longer fails. The page gives up after eight seconds. */
const QUERY_TIMEOUT_MS = 5000;
const RETRY_MS = 1000;
const CHANNEL = "kalvion";
/** Id of the lock under which a process updates the tables. Any number will do, if it is the same in all processes. */
const TABLES_LOCK = 5_271_009;
/** PostgreSQL's id for the type `bigint`. */
const BIGINT = 20;

const types = new pg.TypeOverrides();
types.setTypeParser(BIGINT, Number);

/** Has a connection of its own, because new tables may take much longer than `QUERY_TIMEOUT_MS`. */
async function updateTables(address: string): Promise<void> {
  const client = new pg.Client({ connectionString: address, types, connectionTimeoutMillis: CONNECT_TIMEOUT_MS });
  await client.connect();
  try {
    await client.query("begin");
    await client.query("select pg_advisory_xact_lock($1)", [TABLES_LOCK]);
    await migrate(async (sql, values) => (await client.query(sql, values)).rows);
    await client.query("commit");
  } finally {
    await client.end(); // otherwise a process that can't start would never end
  }
}

export async function openPostgres(address: string): Promise<Database> {
  await updateTables(address);
  const pool = new pg.Pool({
    connectionString: address,
    types,
    connectionTimeoutMillis: CONNECT_TIMEOUT_MS,
    query_timeout: QUERY_TIMEOUT_MS,
    keepAlive: true,
  });
  pool.on("error", (error) => console.error("The database has left:", error.message)); // the next query reconnects

  /** Listens on a separate connection for as long as the database is open. */
  let listenClient: pg.Client | undefined;
  let isClosed = false;
  async function listen(listener: (text: string) => void): Promise<void> {
    listenClient = new pg.Client({ connectionString: address });
    listenClient.on("notification", ({ payload = "" }) => listener(payload));
    listenClient.on("error", () => {}); // "end" follows, which reconnects
    listenClient.once("end", () => isClosed || setTimeout(listen, RETRY_MS, listener));
    await listenClient.connect().catch(() => {});
    await listenClient.query(`listen ${CHANNEL}`).catch(() => {});
  }

  return {
    channel: { send: (text) => pool.query("select pg_notify($1, $2)", [CHANNEL, text]), listen },
    async query<Row extends object>(sql: string, values: Value[] = []) {
      if (isClosed) return new Promise<Row[]>(() => {}); // nobody waits for it any more
      return (await pool.query<Row>(sql, values)).rows;
    },
    freeReserve: async () => 1, // only the database knows its disk; when that is full, it refuses what it can't store
    async close() {
      isClosed = true;
      await listenClient?.end();
      await pool.end();
    },
  };
}
