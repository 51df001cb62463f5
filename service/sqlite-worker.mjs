/** Runs the statements of `database-sqlite.ts` in a thread of its own: whoever asks for something else never waits for the disk. */
import { parentPort, workerData } from "node:worker_threads";
import Sqlite from "libsql";

const file = new Sqlite(workerData.path, { timeout: workerData.patienceMs });
file.exec("pragma synchronous = full; pragma foreign_keys = on");
file.exec("pragma cache_size = -6000"); // KB: a board's index among 100,000 pilots stays in memory
/** Prepared statements by their text. */
const statements = new Map();

function run([sql, values]) {
  const statement = statements.get(sql) ?? file.prepare(sql);
  statements.set(sql, statement);
  return statement.all(values);
}

/**
 * Writing to the disk is what takes long, so all that have come together share one
 * transaction. When one of them fails, each has its own.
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
