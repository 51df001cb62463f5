/** Kills the service repeatedly while many pilots save their profiles. */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { freePort } from "./free-port.ts";

const KILLS = 10;
const PILOTS = 24;

test("confirmed saves survive when the process is killed during a write", async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "kalvion-kills-"));
  const port = await freePort();
  const ask = async (method: string, path: string, token?: string, body?: object) => {
    const headers = { authorization: `Bearer ${token}` };
    const response = await fetch(`http://127.0.0.1:${port}/api/${path}`, {
      method,
      headers,
      body: JSON.stringify(body),
    });
    return response.json();
  };
  const start = async () => {
    const env = { ...process.env, PORT: String(port), HOST: "127.0.0.1", KALVION_DATA: dataDir };
    const service = spawn(process.execPath, ["--import", "tsx", "service/main.ts"], { env, stdio: "pipe" });
    await once(service.stdout, "data");
    return service;
  };
  let service = await start();
  onTestFinished(() => {
    service.kill("SIGKILL");
    rmSync(dataDir, { recursive: true, maxRetries: 5 });
  });

  const guests = await Promise.all(Array.from({ length: PILOTS }, () => ask("POST", "auth/guest")));
  const pilots = guests.map(({ token }) => ({ token, confirmed: 0 }));
  const fill = "x".repeat(20_000);
  for (let kills = 0; kills < KILLS; kills++) {
    const writing = pilots.map(async (pilot) => {
      for (;;) {
        const revision = pilot.confirmed;
        const body = { profile: { coins: revision + 1, fill }, revision };
        const answer = await ask("PUT", "profile", pilot.token, body).catch(() => undefined);
        if (!answer) return; // the service was killed
        expect(answer.revision).toBe(revision + 1);
        pilot.confirmed = answer.revision;
      }
    });
    await new Promise((resolve) => setTimeout(resolve, 20 + Math.random() * 100));
    service.kill("SIGKILL");
    await Promise.all(writing);

    service = await start();
    for (const pilot of pilots) {
      const { revision, profile } = await ask("GET", "profile", pilot.token);
      // The last save may have succeeded without being confirmed.
      expect(revision - pilot.confirmed).toBeOneOf([0, 1]);
      if (revision > 0) expect(profile).toEqual({ coins: revision, fill });
      pilot.confirmed = revision;
    }
  }
});
