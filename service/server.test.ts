/** Serving the page's files. */
import { spawnSync } from "node:child_process";
import { mkdtempSync, readdirSync, readlinkSync, rmSync, writeFileSync } from "node:fs";
import { connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { expect, onTestFinished, test } from "vitest";
import { openSqlite } from "./database-sqlite.ts";
import { startServer } from "./server.ts";

/** Starts a server whose page has one file, which `place` creates. */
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

test.skipIf(process.platform === "win32")("a file that can't be read ends the response, not the service", async () => {
  const unreadable = createServer(); // its socket is a file that can't be opened for reading
  onTestFinished(() => void unreadable.close());
  const { address } = await serve((file) => new Promise<void>((resolve) => unreadable.listen(file, resolve)));
  await expect(fetch(`${address}ship.png`)).rejects.toThrow();
  expect((await fetch(`${address}api/health`)).status).toBe(200);
});

test("each of many connections gets an answer, also right after the start", async () => {
  const { address } = await serve((file) => writeFileSync(file, "ship"));
  const request = () =>
    new Promise((resolve, reject) => {
      const socket = connect(Number(new URL(address).port), "127.0.0.1");
      socket.write("GET /ship.png HTTP/1.1\r\nhost: kalvion\r\nconnection: close\r\n\r\n");
      socket.on("error", reject).on("close", resolve).resume();
    });
  for (let round = 0; round < 8; round++) await Promise.all(Array.from({ length: 64 }, request));
});

test("requests that arrive together with earlier ones wait until those are answered", async () => {
  const { address } = await serve((file) => writeFileSync(file, "x".repeat(160_000)));
  const socket = connect(Number(new URL(address).port), "127.0.0.1");
  const file = "GET /ship.png HTTP/1.1\r\nhost: kalvion\r\n\r\n";
  const body = `POST /api/none HTTP/1.1\r\nhost: kalvion\r\ncontent-length: 4000\r\nconnection: close\r\n\r\n${" ".repeat(4000)}`;
  socket.write(file + body);
  let answers = "";
  for await (const part of socket) answers += part;
  expect(answers.match(/HTTP\/1.1 \d+/g)).toEqual(["HTTP/1.1 200", "HTTP/1.1 404"]);
});

test("only requests for a simple range of bytes get a part of the file", async () => {
  const { address } = await serve((file) => writeFileSync(file, "0123456789"));
  const ask = async (range: string, headers = {}) => {
    const response = await fetch(`${address}ship.png`, { headers: { range, ...headers } });
    return `${response.status} ${await response.text()}`;
  };
  expect(await ask("bytes=2-4")).toBe("206 234");
  expect(await ask("bytes=7-")).toBe("206 789");
  for (const range of ["bytes=-3", "bytes=5-2", "bytes=0-0", "bytes=1-2,4-5", `bytes=0-${"9".repeat(20)}`]) {
    expect(await ask(range), range).toBe("200 0123456789");
  }
  expect(await ask("bytes=2-4", { "if-range": new Date(0).toUTCString() })).toBe("200 0123456789");
});

test.runIf(process.platform === "linux")("a file is closed when the client disconnects early", async () => {
  const { address, file } = await serve((path) => writeFileSync(path, Buffer.alloc(2e7)));
  const isOpen = () =>
    readdirSync("/proc/self/fd").some((fd) => {
      try {
        return readlinkSync(`/proc/self/fd/${fd}`) === file;
      } catch {
        return false; // the descriptor that lists the folder
      }
    });
  const client = connect(Number(new URL(address).port));
  client.write("GET /ship.png HTTP/1.1\r\nHost: kalvion\r\n\r\n".repeat(2)); // the second response waits for the first
  await expect.poll(() => isOpen()).toBe(true);
  client.destroy();
  await expect.poll(() => isOpen()).toBe(false);
});

test("a service that can't start says what to change", async () => {
  const { address, file } = await serve((path) => writeFileSync(path, ""));
  const { port } = new URL(address);
  const main = fileURLToPath(new URL("main.ts", import.meta.url));
  const start = (settings: object) => {
    const env = { ...process.env, PORT: port, KALVION_DATA: `${file}-data`, ...settings };
    const { status, stderr } = spawnSync(process.execPath, ["--import", "tsx", main], { env, timeout: 120_000 });
    return [status, String(stderr)];
  };
  expect(start({})).toEqual([1, `Port ${port} is taken. Set PORT to another one.\n`]);
  const reason = `The data folder "${file}" can't be written. Set KALVION_DATA to another one.\n`;
  expect(start({ KALVION_DATA: file })).toEqual([1, reason]);
});

test("a query while the database closes doesn't crash the process", async () => {
  const database = await openSqlite(mkdtempSync(join(tmpdir(), "kalvion-end-")));
  const closed = database.close();
  database.query("select 1");
  await closed;
});
