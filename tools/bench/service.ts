/** Benchmarks the online service: a separate process with many pilots in its database. */
import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { openDatabase } from "../../service/database.ts";
import { hashSecret } from "../../service/secrets.ts";
import { freePort } from "../../test/free-port.ts";
import { report } from "./report.ts";
import { flySquads } from "./squads.ts";

const PILOTS = 200_000;
/** Pilots who save at the same time, each once per second. A real page saves every ten seconds at most. */
const WRITERS = 200;
/** Pilots who fly in squads of four. */
const FLYERS = 1000;
const SECONDS = 15;
/** A large profile. */
const PROFILE = { fill: "x".repeat(20_000) };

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
  for (let pilot = 1; pilot <= FLYERS; pilot++) {
    await query("update accounts set token = $2 where id = $1", [`id-${pilot}`, hashSecret(tokenOf(pilot))]);
  }
  await close();
}

/** Saves a pilot's profile repeatedly. Returns how long each save took in ms, without the first as a warm-up. */
async function write(address: string, pilot: number): Promise<number[]> {
  const times: number[] = [];
  await new Promise((resolve) => setTimeout(resolve, (pilot / WRITERS) * 1000));
  for (let revision = 0; revision < SECONDS; revision++) {
    const start = performance.now();
    const response = await fetch(`${address}/api/profile`, {
      method: "PUT",
      headers: { authorization: `Bearer ${tokenOf(pilot)}` },
      body: JSON.stringify({ profile: PROFILE, revision }),
    });
    const answer = (await response.json()) as { revision?: number };
    if (answer.revision !== revision + 1) throw new Error(`A write was refused: ${JSON.stringify(answer)}`);
    const time = performance.now() - start;
    times.push(time);
    await new Promise((resolve) => setTimeout(resolve, 1000 - time));
  }
  return times.slice(1);
}

const dataDir = await mkdtemp(join(tmpdir(), "kalvion-bench-"));
await fillDatabase(dataDir);
const port = await freePort();
const start = performance.now();
const service = spawn(process.execPath, ["--import", "tsx", "service/main.ts"], {
  env: { ...process.env, PORT: String(port), HOST: "127.0.0.1", KALVION_DATA: dataDir, KALVION_DATABASE: "" },
  stdio: ["ignore", "pipe", "inherit"],
});

function reportMemory(name: string, limit: number): void {
  if (process.platform === "win32") return;
  const kilobytes = execFileSync("ps", ["-o", "rss=", "-p", String(service.pid)]);
  report(name, Number(kilobytes) / 1024, "MB", limit);
}

try {
  await once(service.stdout, "data");
  report("service-start", performance.now() - start, "ms", 1000);
  const address = `http://127.0.0.1:${port}`;
  const times = await Promise.all(Array.from({ length: WRITERS }, (_, index) => write(address, index + 1)));
  const sorted = times.flat().sort((a, b) => a - b);
  report("profile-write-median", sorted[Math.floor(sorted.length * 0.5)], "ms", 50, 1);
  report("profile-write-99th", sorted[Math.floor(sorted.length * 0.99)], "ms", 50, 1);
  reportMemory("service-memory", 150);
  const tokens = Array.from({ length: FLYERS }, (_, index) => tokenOf(index + 1));
  report("relayed-message-99th", await flySquads({ address, tokens }), "ms", 50, 1);
  reportMemory("squads-memory", 400);
} finally {
  service.kill();
  await once(service, "exit");
  await rm(dataDir, { recursive: true, force: true });
}
