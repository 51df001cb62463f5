/** The page's files as browsers ask for them. */
import { mkdtempSync, readdirSync, readlinkSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { openSqlite } from "./database-sqlite.ts";
import { startServer } from "./server.ts";

/** A server whose page has one file, which `place` puts there. */
async function serve(place: (file: string) => unknown) {
  const folder = mkdtempSync(join(tmpdir(), "kalvion-page-"));
  const file = join(folder, "ship.png");
  await place(file);
  const server = await startServer({ port: 0, page: folder, dataDir: join(folder, "data") });
  onTestFinished(async () => {
    await server.close();
    rmSync(folder, { recursive: true });
  });
  return { ...server, file };
}

test.skipIf(process.platform === "win32")("a file that cannot be read ends its answer, not the service", async () => {
  const unreadable = createServer(); // its socket is there, and nobody can open it as a file
  onTestFinished(() => void unreadable.close());
  const { address } = await serve((file) => new Promise<void>((resolve) => unreadable.listen(file, resolve)));
  await expect(fetch(`${address}ship.png`)).rejects.toThrow();
  expect((await fetch(`${address}api/health`)).status).toBe(200);
});

test.runIf(process.platform === "linux")("a file is closed when its caller leaves before its end", async () => {
  const { address, file } = await serve((path) => writeFileSync(path, Buffer.alloc(2e7)));
  const isOpen = () =>
    readdirSync("/proc/self/fd").some((fd) => {
      try {
        return readlinkSync(`/proc/self/fd/${fd}`) === file;
      } catch {
        return false; // the list's own
      }
    });
  const caller = new AbortController();
  await fetch(`${address}ship.png`, { signal: caller.signal });
  expect(isOpen()).toBe(true);
  caller.abort();
  await vi.waitFor(() => expect(isOpen()).toBe(false));
});

test("a question that comes as the database closes does not bring the process down", async () => {
  const database = await openSqlite(mkdtempSync(join(tmpdir(), "kalvion-end-")));
  const closed = database.close();
  database.query("select 1");
  await closed;
});
