/** The SQLite database. A worker thread runs the statements, so that the service never waits for the disk. */
import { once } from "node:events";
import { closeSync, mkdirSync, openSync } from "node:fs";
import { statfs } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { Worker } from "node:worker_threads";
import Sqlite from "libsql/promise";
import type { Database, Value } from "./database.ts";
import { Recent } from "./recent.ts";
import { migrate } from "./schema.ts";

/** How long to wait while another process writes to the file. */
const LOCK_TIMEOUT_MS = 5000;
/** At most this many statements share a transaction. All their results are in memory at the same time. */
const MAX_BATCH = 16;
/** How many full batches the worker may have, so that it doesn't wait for this thread between them. */
const MAX_BATCHES = 4;

/** Disk space that is reserved for existing pilots: a share of the disk, but at most this many bytes. */
const RESERVED_SHARE = 0.05;
const RESERVED_BYTES = 512 * 1024 * 1024;

/** SQLite numbers the values `?1`, `?2` … */
const translate = (sql: string) => sql.replaceAll(/\$(\d+)/g, "?$1");

interface Job {
  statement: [sql: string, values: Value[]];
  resolve(rows: object[]): void;
  reject(error: Error): void;
}

type Answer = { rows: object[]; error?: undefined } | { error: { code: string; message: string } };

/**
 * Turns on write-ahead logging. If several processes open a new file at the same moment, SQLite refuses all but one at
 * once, without waiting: so this retries.
 */
async function enableWriteAheadLog(file: Sqlite): Promise<void> {
  for (const end = Date.now() + LOCK_TIMEOUT_MS; ; await setTimeout(20)) {
    try {
      await file.exec("pragma journal_mode = wal");
      return;
    } catch (error) {
      if ((error as { code?: string }).code !== "SQLITE_BUSY" || Date.now() > end) throw error;
    }
  }
}

export async function openSqlite(folder: string): Promise<Database> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const path = join(folder, "kalvion.db");
  closeSync(openSync(path, "a", 0o600)); // other users of the machine can't read it
  const file = new Sqlite(path, { timeout: LOCK_TIMEOUT_MS });
  await enableWriteAheadLog(file);
  await file.exec("begin immediate");
  await migrate(async (sql, values = []) => (await file.prepare(translate(sql))).all(values));
  await file.exec("commit");
  file.close();

  const worker = new Worker(new URL("./sqlite-worker.mjs", import.meta.url), {
    workerData: { path, patienceMs: LOCK_TIMEOUT_MS },
    resourceLimits: { maxYoungGenerationSizeMb: 4 }, // results are passed on at once, so little memory is enough
  });
  /** The batches that the worker has. Meanwhile new jobs wait until they fill another one, or until it has finished. */
  const running: Job[][] = [];
  const waiting: Job[] = [];
  let isClosed = false;
  const freeReserve = new Recent<number>();
  const send = () => {
    while (waiting.length >= (running.length > 0 ? MAX_BATCH : 1) && running.length < MAX_BATCHES) {
      const batch = waiting.splice(0, MAX_BATCH);
      running.push(batch);
      worker.postMessage(batch.map(({ statement }) => statement));
    }
  };
  const settleJobs = (done: Job[], results: Answer[]) => {
    for (const [index, { resolve, reject }] of done.entries()) {
      const result = results[index] as Answer;
      if (result.error) reject(Object.assign(new Error(result.error.message), result.error));
      else resolve(result.rows);
    }
  };
  worker.on("message", (results: Answer[]) => {
    // `setImmediate` gives other events a turn. Otherwise a quick series of responses would block everything else.
    setImmediate(settleJobs, running.shift() as Job[], results);
    send(); // the worker doesn't wait for that
  });

  return {
    query: <Row extends object>(sql: string, values: Value[] = []) =>
      new Promise<Row[]>((resolve, reject) => {
        // At this point the caller is gone, and a query to a closed file would crash the process.
        if (isClosed) return;
        waiting.push({ statement: [translate(sql), values], resolve: resolve as Job["resolve"], reject });
        send();
      }),
    freeReserve: () =>
      freeReserve.get("", async () => {
        const { bavail, blocks, bsize } = await statfs(folder);
        return Math.min(1, (bavail * bsize) / Math.min(RESERVED_BYTES, RESERVED_SHARE * blocks * bsize));
      }),
    async close() {
      while (running.length > 0) await setTimeout(5);
      isClosed = true;
      worker.postMessage([]); // tells the worker to finish
      await once(worker, "exit");
    },
  };
}
