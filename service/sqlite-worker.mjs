/** Runs the statements of `database-sqlite.ts` in a separate thread. */
import { parentPort, workerData } from "node:worker_threads";
import Sqlite from "libsql";

/** At most this many statements share a transaction. All their results are in memory at the same time. */
const MAX_BATCH = 50;

const file = new Sqlite(workerData.path, { timeout: workerData.lockTimeoutMs });
file.exec("pragma synchronous = full; pragma foreign_keys = on");
file.exec("pragma cache_size = -6000"); // in KB: enough for a board's index of 100,000 pilots
/** Prepared statements by their SQL. */
const statements = new Map();
/** Jobs that haven't been run yet. */
let waiting = [];

function run({ sql, values }) {
  const statement = statements.get(sql) ?? file.prepare(sql);
  statements.set(sql, statement);
  return statement.all(values);
}

/**
 * Writing to the disk is slow, so jobs that arrive together share one transaction. If one of them fails, each is run
 * again in its own.
 */
function runTogether(jobs) {
  try {
    file.exec("begin immediate");
    const answers = jobs.map((job) => ({ id: job.id, rows: run(job) }));
    file.exec("commit");
    return answers;
  } catch (error) {
    if (file.inTransaction) file.exec("rollback");
    if (jobs.length > 1) return jobs.flatMap((job) => runTogether([job]));
    return [{ id: jobs[0].id, error: { code: error.code, message: error.message } }];
  }
}

function runWaiting() {
  const jobs = waiting;
  waiting = [];
  while (jobs.length > 0) parentPort.postMessage(runTogether(jobs.splice(0, MAX_BATCH)));
}

parentPort.on("message", (job) => {
  if (job === "close") {
    runWaiting();
    statements.clear();
    file.close();
    parentPort.close();
  } else if (waiting.push(job) === 1) {
    setImmediate(runWaiting); // after all jobs that have already arrived
  }
});
