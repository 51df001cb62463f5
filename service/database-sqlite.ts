/** Keeps the data in one SQLite file. */
import { once } from "node:events";
import { closeSync, mkdirSync, openSync } from "node:fs";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { Worker } from "node:worker_threads";
import Sqlite from "libsql/promise";
import type { Database, Value } from "./database.ts";
import { takeSteps } from "./schema.ts";

/** How long to wait for another process that writes the same file. */
const PATIENCE_MS = 5000;
/** Statements that go to the disk together. What all of them find is in memory at once. */
const MOST_TOGETHER = 16;

/** A statement as SQLite reads it: it numbers its values `?1`, `?2` … */
const translate = (sql: string) => sql.replaceAll(/\$(\d+)/g, "?$1");

interface Job {
  statement: [sql: string, values: Value[]];
  resolve(rows: object[]): void;
  reject(error: Error): void;
}

type Answer = { rows: object[]; error?: undefined } | { error: { code: string; message: string } };

/** Of those who open a new file at the same moment all but one are refused at once, however patient they are. */
async function writeAhead(file: Sqlite): Promise<void> {
  for (const end = Date.now() + PATIENCE_MS; ; await setTimeout(20)) {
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
  closeSync(openSync(path, "a", 0o600)); // no other user reads it
  const file = new Sqlite(path, { timeout: PATIENCE_MS });
  await writeAhead(file);
  await file.exec("begin immediate");
  await takeSteps(async (sql, values = []) => (await file.prepare(translate(sql))).all(values));
  await file.exec("commit");
  file.close();

  const worker = new Worker(new URL("./sqlite-worker.mjs", import.meta.url), {
    workerData: { path, patienceMs: PATIENCE_MS },
    resourceLimits: { maxYoungGenerationSizeMb: 4 }, // what passes through is soon forgotten
  });
  /** With the worker; what comes meanwhile waits and goes together. */
  let running: Job[] = [];
  const waiting: Job[] = [];
  let isClosed = false;
  const send = () => {
    running = waiting.splice(0, MOST_TOGETHER);
    if (running.length > 0) worker.postMessage(running.map(({ statement }) => statement));
  };
  const take = (answers: Answer[]) => {
    const done = running;
    send();
    for (const [index, { resolve, reject }] of done.entries()) {
      const answer = answers[index] as Answer;
      if (answer.error) reject(Object.assign(new Error(answer.error.message), answer.error));
      else resolve(answer.rows);
    }
  };
  // After a turn of everybody else: answers that follow each other closely would keep all callers waiting.
  worker.on("message", (answers: Answer[]) => setImmediate(take, answers));

  return {
    query: <Row extends object>(sql: string, values: Value[] = []) =>
      new Promise<Row[]>((resolve, reject) => {
        // Who asks now has lost its caller, and a closed file would take the whole process with it.
        if (isClosed) return;
        waiting.push({ statement: [translate(sql), values], resolve: resolve as Job["resolve"], reject });
        if (running.length === 0) send();
      }),
    async close() {
      while (running.length > 0) await setTimeout(5);
      isClosed = true;
      worker.postMessage([]); // the end
      await once(worker, "exit");
    },
  };
}
