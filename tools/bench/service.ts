/** Benchmarks the online service: a separate process with many pilots in its database. */
import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { openDatabase } from "../../service/database.ts";
import { hashSecret } from "../../service/secrets.ts";
import { freePort } from "../../test/free-port.ts";
import { boardTime } from "./boards.ts";
import { report } from "./report.ts";
import { flySquads } from "./squads.ts";

/**
 * Accounts are numbered from 1 up to this count; the first `FLYERS` of them also get a token that
 * the benchmark can sign in with.
 */
const PILOTS = 200_000;
/** Pilots who save at the same time, each once per second. A real page saves every ten seconds at most. */
const WRITERS = 200;
/** Pilots who fly in squads of four. */
const FLYERS = 1000;
/**
 * Each writer saves this many times and drops its first time, so 200 writers yield 200 × 9 = 1800
 * measured saves.
 */
const SECONDS = 10;
/** For the highest number of requests per second: how many are sent at the same time, and for how long. */
const CLIENTS = 50;
const FULL_LOAD_MS = 3000;
/** A large profile. */
const PROFILE = { fill: "x".repeat(20_000) };

/**
 * The clients send this plain text, while the accounts table holds its hash.
 */
const tokenOf = (pilot: number) => `token-${pilot}`;

async function fillDatabase(dataDir: string): Promise<void> {
  const { query, close } = await openDatabase({ dataDir });
  await query(
    `insert into accounts (id, username, password, token, token_at, seen_at)
      with recursive pilots (number) as (select 1 union all select number + 1 from pilots where number < $1)
      select 'id-' || number, 'Pilot ' || number, 'a hash of some length, as passwords have', 'none-' || number, $2, $2
      from pilots`,
    [PILOTS, Date.now()],
  );
  // Pilots 1 to 1000 replace their placeholder token with a hash that matches `tokenOf`. Every
  // request below has to stay within these numbers.
  await Promise.all(
    Array.from({ length: FLYERS }, (_, index) =>
      query("update accounts set token = $2 where id = $1", [`id-${index + 1}`, hashSecret(tokenOf(index + 1))]),
    ),
  );
  // Closed before the service's own process starts on the same directory.
  await close();
}

/**
 * The last revision that the service confirmed for each pilot. Both save phases share it: after
 * ten timed saves a pilot's next one sends revision 10, not 0.
 */
const revisions = new Map<number, number>();

async function save(address: string, pilot: number): Promise<void> {
  const revision = revisions.get(pilot) ?? 0;
  const response = await fetch(`${address}/api/profile`, {
    method: "PUT",
    headers: { authorization: `Bearer ${tokenOf(pilot)}` },
    body: JSON.stringify({ profile: PROFILE, revision }),
  });
  const answer = (await response.json()) as { revision?: number };
  // An accepted save answers with exactly the next revision. Anything else ends the benchmark, and
  // the map keeps its old value.
  if (answer.revision !== revision + 1) throw new Error(`A write was refused: ${JSON.stringify(answer)}`);
  revisions.set(pilot, revision + 1);
}

async function readBoard(address: string, pilot: number): Promise<void> {
  const headers = { authorization: `Bearer ${tokenOf(pilot)}` };
  const response = await fetch(`${address}/api/scoreboard/v2?period=all`, { headers });
  if (!response.ok) throw new Error(`A board was refused: ${await response.text()}`);
  // Reads the body to its end, so that a board counts only once it has arrived completely.
  await response.arrayBuffer();
}

/** How many requests a second the service answers when many pilots ask at once. */
async function requestsPerSecond(ask: (pilot: number) => Promise<void>): Promise<number> {
  const end = performance.now() + FULL_LOAD_MS;
  let answers = 0;
  const call = async (_: unknown, client: number) => {
    // Client 0 asks for pilots 1, 51, … 951 and then 1 again. Because `FLYERS` is a multiple of
    // `CLIENTS`, no two clients ever share a pilot, so a pilot's saves can't overlap and send the
    // same revision twice.
    for (let pilot = client; performance.now() < end; pilot = (pilot + CLIENTS) % FLYERS) {
      await ask(pilot + 1);
      answers++;
    }
  };
  await Promise.all(Array.from({ length: CLIENTS }, call));
  return answers / (FULL_LOAD_MS / 1000);
}

/** Saves a pilot's profile repeatedly. Returns how long each save took in ms, without the first as a warm-up. */
async function write(address: string, pilot: number): Promise<number[]> {
  const times: number[] = [];
  // Spreads the writers evenly over a second: pilot 50 starts after 250 ms, pilot 200 after 1000
  // ms. Otherwise all would save in one burst.
  await new Promise((resolve) => setTimeout(resolve, (pilot / WRITERS) * 1000));
  for (let second = 0; second < SECONDS; second++) {
    const start = performance.now();
    await save(address, pilot);
    const time = performance.now() - start;
    times.push(time);
    // Waits for the rest of the second: 970 ms after a save of 30 ms. After a save longer than a
    // second, the next follows almost at once.
    await new Promise((resolve) => setTimeout(resolve, 1000 - time));
  }
  return times.slice(1);
}

const dataDir = await mkdtemp(join(tmpdir(), "kalvion-bench-"));
await fillDatabase(dataDir);
const port = await freePort();
/**
 * Taken before the spawn, so the start time includes launching Node and loading the code.
 */
const start = performance.now();
const service = spawn(process.execPath, ["--import", "tsx", "service/main.ts"], {
  env: { ...process.env, PORT: String(port), HOST: "127.0.0.1", KALVION_DATA: dataDir, KALVION_DATABASE: "" },
  stdio: ["ignore", "pipe", "inherit"],
});

function reportMemory(name: string, limit: number): void {
  if (process.platform === "win32") return;
  // `ps` prints the resident memory in kilobytes, hence the division: 153600 becomes 150 MB.
  const kilobytes = execFileSync("ps", ["-o", "rss=", "-p", String(service.pid)]);
  report(name, Number(kilobytes) / 1024, "MB", limit);
}

try {
  // The service's first output is taken as the sign that it is ready.
  await once(service.stdout, "data");
  report("service-start", performance.now() - start, "ms", 1000);
  const address = `http://127.0.0.1:${port}`;
  const times = await Promise.all(Array.from({ length: WRITERS }, (_, index) => write(address, index + 1)));
  // With 1800 times, the median is at index 900 and the 99th percentile at index 1782.
  const sorted = times.flat().sort((a, b) => a - b);
  report("profile-write-median", sorted[Math.floor(sorted.length * 0.5)], "ms", 50, 1);
  report("profile-write-99th", sorted[Math.floor(sorted.length * 0.99)], "ms", 50, 1);
  reportMemory("service-memory", 150);
  report("saves-per-second", await requestsPerSecond((pilot) => save(address, pilot)), "");
  report("boards-per-second", await requestsPerSecond((pilot) => readBoard(address, pilot)), "");
  const tokens = Array.from({ length: FLYERS }, (_, index) => tokenOf(index + 1));
  report("relayed-message-99th", await flySquads({ address, tokens }), "ms", 50, 1);
  reportMemory("squads-memory", 400);
} finally {
  service.kill();
  // The board is measured on the same directory, so the service has to be gone first. The
  // directory is removed last.
  await once(service, "exit");
  report("board-among-100000", await boardTime(dataDir), "ms", 20, 1);
  await rm(dataDir, { recursive: true, force: true });
}
