/** Serving the page's files. */
import { execFile } from "node:child_process";
import { mkdtempSync, readdirSync, readlinkSync, rmSync, writeFileSync } from "node:fs";
import { connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { promisify } from "node:util";
import { expect, onTestFinished, test } from "vitest";
import { emptyPostgres } from "../test/postgres.ts";
import { openSqlite } from "./database-sqlite.ts";
import { startServer } from "./server.ts";

/** Starts a server whose page has one file, which `place` creates. */
async function serve(place: (file: string) => unknown) {
  // The data folder lies inside the page folder, so one recursive removal at the end clears both.
  const folder = mkdtempSync(join(tmpdir(), "kalvion-page-"));
  const file = join(folder, "ship.png");
  // Awaited, because `place` may need time: a socket file exists only once its server listens.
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
  // Listening on a path instead of a port creates a Unix socket there, so `ship.png` exists, but
  // opening it fails.
  const { address } = await serve((file) => new Promise<void>((resolve) => unreadable.listen(file, resolve)));
  // The connection breaks off, so fetch rejects. The health request after it shows that the same
  // process still answers.
  await expect(fetch(`${address}ship.png`)).rejects.toThrow();
  expect((await fetch(`${address}api/health`)).status).toBe(200);
});

test("each of many connections gets an answer, also right after the start", async () => {
  const { address } = await serve((file) => writeFileSync(file, "ship"));
  // Resolves when the connection has closed, whatever the answer says; a refused or reset
  // connection rejects. `resume` throws the data away, because a socket that nobody reads might
  // not get to its close event.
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
  // `connection: close` stands only in this second request. The server hangs up after answering
  // it, and that ends the loop that collects the answers.
  const body = `POST /api/none HTTP/1.1\r\nhost: kalvion\r\ncontent-length: 4000\r\nconnection: close\r\n\r\n${" ".repeat(4000)}`;
  socket.write(file + body);
  let answers = "";
  for await (const part of socket) answers += part;
  expect(answers.match(/HTTP\/1.1 \d+/g)).toEqual(["HTTP/1.1 200", "HTTP/1.1 404"]);
});

test("a request for a part of a file gets all of it", async () => {
  const { address } = await serve((file) => writeFileSync(file, "0123456789"));
  // The range runs backwards, from byte 5 to byte 2. The answer is a plain 200 with all ten bytes,
  // neither 206 nor 416.
  const response = await fetch(`${address}ship.png`, { headers: { range: "bytes=5-2" } });
  expect([response.status, await response.text()]).toEqual([200, "0123456789"]);
});

test.runIf(process.platform === "linux")("a file is closed when the client disconnects early", async () => {
  const { address, file } = await serve((path) => writeFileSync(path, Buffer.alloc(2e7)));
  // The server runs in the test's own process, so its open files are among the descriptors that
  // Linux lists as links in `/proc/self/fd`.
  const isOpen = () =>
    readdirSync("/proc/self/fd").some((fd) => {
      try {
        return readlinkSync(`/proc/self/fd/${fd}`) === file;
      } catch {
        return false; // the descriptor that lists the folder
      }
    });
  // This client never reads, so the server can't get rid of the 20 MB, and the file stays open
  // until the client goes.
  const client = connect(Number(new URL(address).port));
  client.write("GET /ship.png HTTP/1.1\r\nHost: kalvion\r\n\r\n".repeat(2)); // the second response waits for the first
  // Without waiting for this first, the last check could pass before the file was ever opened.
  await expect.poll(() => isOpen()).toBe(true);
  client.destroy();
  await expect.poll(() => isOpen()).toBe(false);
});

test("a service that can't start says what to change", async () => {
  const { address, file } = await serve((path) => writeFileSync(path, ""));
  const { port } = new URL(address);
  const main = fileURLToPath(new URL("main.ts", import.meta.url));
  const KALVION_DATABASE = "postgres://127.0.0.1:1/none";
  const postgres = await emptyPostgres();
  onTestFinished(postgres.remove);
  // Transactions on this connection are read-only by default, so connecting works and the first
  // `create table` fails.
  const readOnly = `${postgres.address}?options=-c%20default_transaction_read_only%3Don`;
  // The last case has two wrong settings. The proxies are reported, because `createService` reads
  // them before it opens the database.
  const cases: [settings: object, reason: string][] = [
    [{}, `Port ${port} is taken. Set PORT to another one.`],
    [{ KALVION_DATA: file }, `The data folder "${file}" can't be written. Set KALVION_DATA to another one.`],
    [{ PORT: "abc" }, 'PORT must be a number up to 65535, not "abc".'],
    [{ KALVION_DATABASE: "mysql://127.0.0.1" }, 'KALVION_DATABASE must be an address that begins with "postgres://".'],
    [{ KALVION_DATABASE }, "The database in KALVION_DATABASE can't be used: connect ECONNREFUSED 127.0.0.1:1"],
    [
      { KALVION_DATABASE: readOnly },
      "The database in KALVION_DATABASE can't be used: cannot execute CREATE TABLE in a read-only transaction",
    ],
    [
      { KALVION_DATABASE, KALVION_PROXIES: "nginx" },
      'KALVION_PROXIES must list addresses, such as "127.0.0.1, 10.0.0.0/8", not "nginx".',
    ],
  ];
  const starts = cases.map(async ([settings, reason]) => {
    // `PORT` is the running server's port, which makes the empty case fail. The other cases that
    // keep it must fail earlier, or the taken port would be reported instead.
    const env = { ...process.env, PORT: port, KALVION_DATA: `${file}-data`, ...settings };
    const start = promisify(execFile)(process.execPath, ["--import", "tsx", main], { env });
    // The whole error output is compared, so a stack trace or an extra line would fail too.
    await expect(start).rejects.toMatchObject({ code: 1, stderr: `${reason}\n` });
  });
  await Promise.all(starts);
});

test("a query while the database closes doesn't crash the process", async () => {
  const folder = mkdtempSync(join(tmpdir(), "kalvion-end-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const database = await openSqlite(folder);
  const closed = database.close();
  // Nobody awaits this query or catches its error. If its promise rejected, Vitest would count the
  // unhandled rejection as a failure.
  database.query("select 1");
  await closed;
});
