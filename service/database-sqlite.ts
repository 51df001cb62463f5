/** Keeps the data in one SQLite file. */
import { closeSync, mkdirSync, openSync } from "node:fs";
import { join } from "node:path";
import Sqlite from "libsql/promise";
import type { Database, Value } from "./database.ts";
import { takeSteps } from "./schema.ts";

/** How long to wait for another process that writes the same file. */
const PATIENCE_MS = 5000;

interface Job {
  sql: string;
  values: Value[];
  resolve(rows: object[]): void;
  reject(error: unknown): void;
}

export async function openSqlite(folder: string): Promise<Database> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const path = join(folder, "kalvion.db");
  closeSync(openSync(path, "a", 0o600)); // no other user reads it
  const file = new Sqlite(path, { timeout: PATIENCE_MS });
  await file.exec("pragma journal_mode = wal; pragma synchronous = full; pragma foreign_keys = on");

  /** Prepared statements by their text. */
  const statements = new Map<string, { all(values: Value[]): Promise<object[]> }>();
  async function run<Row extends object>(sql: string, values: Value[] = []): Promise<Row[]> {
    const statement = statements.get(sql) ?? (await file.prepare(sql.replaceAll(/\$(\d+)/g, "?$1")));
    statements.set(sql, statement);
    return statement.all(values);
  }

  /** Writing to the disk is what takes long, so all that wait share one transaction. When one of them fails, each has its own. */
  async function runTogether(jobs: Job[]): Promise<void> {
    try {
      await file.exec("begin immediate");
      const answers: object[][] = [];
      for (const { sql, values } of jobs) answers.push(await run(sql, values));
      await file.exec("commit");
      for (const [index, { resolve }] of jobs.entries()) resolve(answers[index] ?? []);
    } catch (error) {
      await file.exec("rollback").catch(() => {}); // some failures have done it already
      if (jobs.length === 1) jobs[0]?.reject(error);
      else for (const job of jobs) await runTogether([job]);
    }
  }

  let waiting: Job[] = [];
  let working: Promise<void> | undefined;
  async function work(): Promise<void> {
    while (waiting.length > 0) {
      const jobs = waiting;
      waiting = [];
      await runTogether(jobs);
    }
    working = undefined;
  }

  await file.exec("begin immediate");
  await takeSteps(run);
  await file.exec("commit");

  return {
    query: <Row extends object>(sql: string, values: Value[] = []) =>
      new Promise<Row[]>((resolve, reject) => {
        waiting.push({ sql, values, resolve: resolve as Job["resolve"], reject });
        working ??= work();
      }),
    async close() {
      await working;
      statements.clear();
      file.close();
    },
  };
}
