/** Runs the online service in a process of its own, so that journeys can kill it and start it again. */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import { freePort } from "./free-port.ts";

/** The data and the address stay the same after a restart. The process ends with the test. */
export async function runService() {
  const dataDir = mkdtempSync(join(tmpdir(), "kalvion-restart-"));
  const port = await freePort();
  let service: ChildProcess;
  async function start(): Promise<void> {
    const env = { ...process.env, PORT: String(port), HOST: "127.0.0.1", KALVION_DATA: dataDir };
    const started = spawn(process.execPath, ["--import", "tsx", "service/main.ts"], {
      env,
      stdio: ["ignore", "pipe", "inherit"],
    });
    service = started;
    await once(started.stdout, "data"); // it prints its address when it is ready
  }
  async function kill(): Promise<void> {
    const gone = once(service, "exit");
    service.kill("SIGKILL");
    await gone;
  }
  onTestFinished(() => {
    service.kill("SIGKILL");
    rmSync(dataDir, { recursive: true, maxRetries: 5 });
  });
  await start();
  return { address: `http://127.0.0.1:${port}/`, start, kill };
}
