/** The page's files as browsers ask for them. */
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { startServer } from "./server.ts";

test.skipIf(process.platform === "win32")("a file that cannot be read ends its answer, not the service", async () => {
  const folder = mkdtempSync(join(tmpdir(), "kalvion-page-"));
  const server = await startServer({ port: 0, page: folder, dataDir: join(folder, "data") });
  const unreadable = createServer(); // its socket is there, and nobody can open it as a file
  await new Promise<void>((resolve) => unreadable.listen(join(folder, "ship.png"), resolve));
  onTestFinished(async () => {
    unreadable.close();
    await server.close();
    rmSync(folder, { recursive: true });
  });
  await expect(fetch(`${server.address}ship.png`)).rejects.toThrow();
  expect((await fetch(`${server.address}api/health`)).status).toBe(200);
});
