/** Runs the statements of `database-sqlite.ts` in a separate thread. */
import { parentPort, workerData } from "node:worker_threads";
import Sqlite from "libsql";

const file = new Sqlite(workerData.path, { timeout: workerData.patienceMs });
file.exec("pragma synchronous = full; pragma foreign_keys = on");
file.exec("pragma cache_size = -6000"); // in KB: enough for a board's index of 100,000 pilots
/** Prepared statements by their SQL. */
const statements = new Map();

function run([sql, values]) {
  const statement = statements.get(sql) ?? file.prepare(sql);
  statements.set(sql, statement);
  return statement.all(values);
}

/**
 * Writing to the disk is slow, so all waiting statements share one transaction. If one of them fails, each is run again
 * in its own.
 */
function runTogether(jobs) {
  try {
    file.exec("begin immediate");
    const answers = jobs.map((job) => ({ rows: run(job) }));
    file.exec("commit");
    return answers;
  } catch (error) {
    if (file.inTransaction) file.exec("rollback");
    if (jobs.length > 1) return jobs.flatMap((job) => runTogether([job]));
    return [{ error: { code: error.code, message: error.message } }];
  }
}

parentPort.on("message", (jobs) => {
  if (jobs.length > 0) {
    parentPort.postMessage(runTogether(jobs));
  } else {
    statements.clear();
    file.close();
    parentPort.close();
  }
});
