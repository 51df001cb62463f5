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
/** Disk space that is reserved for existing pilots: a share of the disk, but at most this many bytes. */
const RESERVED_SHARE = 0.05;
const RESERVED_BYTES = 512 * 1024 * 1024;

/** SQLite numbers the values `?1`, `?2` … */
const translate = (sql: string) => sql.replaceAll(/\$(\d+)/g, "?$1");

interface Job {
  resolve(rows: object[]): void;
  reject(error: Error): void;
}

interface Answer {
  id: number;
  rows: object[];
  error?: { code: string; message: string };
}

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

  const workerData = { path, lockTimeoutMs: LOCK_TIMEOUT_MS };
  const worker = new Worker(new URL("./sqlite-worker.mjs", import.meta.url), { workerData });
  /** Jobs that the worker hasn't answered yet, by their ids. */
  const jobs = new Map<number, Job>();
  let lastId = 0;
  let isClosed = false;
  const freeReserve = new Recent<number>();
  worker.on("message", (answers: Answer[]) => {
    for (const { id, rows, error } of answers) {
      const job = jobs.get(id);
      jobs.delete(id);
      if (error) job?.reject(Object.assign(new Error(error.message), error));
      else job?.resolve(rows);
    }
  });

  return {
    query: <Row extends object>(sql: string, values: Value[] = []) =>
      new Promise<Row[]>((resolve, reject) => {
        if (isClosed) return; // nobody waits for it any more
        jobs.set(++lastId, { resolve: resolve as Job["resolve"], reject });
        worker.postMessage({ id: lastId, sql: translate(sql), values });
      }),
    freeReserve: () =>
      freeReserve.get("", async () => {
        const { bavail, blocks, bsize } = await statfs(folder);
        return Math.min(1, (bavail * bsize) / Math.min(RESERVED_BYTES, RESERVED_SHARE * blocks * bsize));
      }),
    async close() {
      isClosed = true;
      worker.postMessage("close"); // the worker finishes its jobs first
      await once(worker, "exit");
    },
  };
}
