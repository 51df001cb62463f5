/** Attacks on a public service. Other players must not notice them. */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { connect, type Socket } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { WebSocket } from "ws";
import { startServer } from "./server.ts";

/** The longest wait of others on a busy machine. On an idle one it is less than half a second. */
const MAX_WAIT_MS = 20_000;

const folder = mkdtempSync(join(tmpdir(), "kalvion-attacks-"));
let server: Awaited<ReturnType<typeof startServer>>;
let pilot: { token: string };
/**
 * All connections that `send` has opened in the current test.
 */
const sockets: Socket[] = [];

// The files are written before the server starts. The tests need the proxy setting: their requests
// all come from this machine, and only `x-forwarded-for` tells attackers from others.
beforeAll(async () => {
  writeFileSync(join(folder, "index.html"), "page");
  writeFileSync(join(folder, "code.js"), Buffer.alloc(1_500_000));
  const checkMs = 120_000; // on a busy machine, opening many WebSockets takes longer than they have to sign in
  server = await startServer({ port: 0, page: folder, dataDir: join(folder, "data"), proxies: "127.0.0.1", checkMs });
  pilot = await newGuest();
});
// `splice(0)` empties the list and returns what was in it. Without this, the half-sent bodies and
// unread answers of one attack would still burden the server in the next test.
afterEach(() => {
  for (const socket of sockets.splice(0)) socket.destroy();
});
afterAll(async () => {
  await server.close();
  rmSync(folder, { recursive: true });
});

/** Limits count each address, and attackers have their own. */
const ATTACKER = "10.0.0.1";
const OTHERS = "10.0.0.2";

/**
 * The server's address ends with a slash, so paths start without one. An empty token adds no
 * header, because spreading an empty string adds nothing.
 */
function ask(method: string, path: string, token = "", body?: string, client = OTHERS) {
  const headers = { "x-forwarded-for": client, ...(token && { authorization: `Bearer ${token}` }) };
  return fetch(`${server.address}${path}`, { method, headers, body });
}
const newGuest = async () => (await (await ask("POST", "api/auth/guest")).json()) as { token: string };
/**
 * Puts the body together as text, so that large profiles cost the test itself little. `from` is
 * the revision that the save is based on.
 */
const save = (token: string, profile: string, from: number, client?: string) =>
  ask("PUT", "api/profile", token, `{"profile":${profile},"revision":${from}}`, client);

/** Opens a new connection and sends bytes on it. */
function send(text: string): Socket {
  const { hostname, port } = new URL(server.address);
  const socket = connect(Number(port), hostname);
  sockets.push(socket);
  // Without a listener, an "error" event would throw, for example when the server resets the
  // connection, and end the test run.
  socket.on("error", () => {}).write(text);
  return socket;
}

/** Saves a profile and opens the page, as everybody else does, and returns the longest wait. */
async function longestWait(): Promise<number> {
  // A new guest starts at revision 0, so each round's number is the revision its save must be
  // based on. The rounds therefore run one after the other, each with a save and a page load at
  // the same time. Creating the guest isn't part of the measured time.
  const { token } = await newGuest();
  const times: number[] = [];
  const measure = async (request: Promise<Response>) => {
    const start = performance.now();
    const response = await request;
    // A quick refusal must not pass for a short wait, so only complete answers with status 200
    // count.
    expect(response.status).toBe(200);
    await response.text();
    times.push(performance.now() - start);
  };
  for (let round = 0; round < 5; round++) {
    await Promise.all([measure(save(token, "{}", round)), measure(ask("GET", ""))]);
  }
  return Math.max(...times);
}

/**
 * Very many tiny objects are small as text, but costly to parse. Each takes three characters with
 * its comma: 80,000 make about 240 KB, which is accepted, and 1,400,000 make about 4.2 MB, which
 * is too large.
 */
const manyObjects = (count: number) => `{"list":[${Array(count).fill("{}")}]}`;

test.each<[string, () => unknown]>([
  [
    "reads a profile full of objects on many connections",
    async () => {
      const { token } = await newGuest();
      expect((await save(token, manyObjects(1_400_000), 0, ATTACKER)).status).toBe(413);
      expect((await save(token, manyObjects(80_000), 0, ATTACKER)).status).toBe(200);
      // Nobody awaits these reads, so they are still running when the others' waits are measured.
      // The empty `catch` keeps cut connections from counting as unhandled rejections.
      for (let reader = 0; reader < 64; reader++) ask("GET", "api/profile", token).catch(() => {});
    },
  ],
  [
    "saves profiles full of objects from many accounts",
    async () => {
      // 30 guests with 4 saves each send 120 bodies, about 29 MB together. The saves of one guest
      // aren't awaited, so some can arrive out of order and be refused; only the load matters.
      const guests = await Promise.all(Array.from({ length: 30 }, newGuest));
      for (const { token } of guests) {
        for (let page = 0; page < 4; page++) save(token, manyObjects(80_000), page, ATTACKER).catch(() => {});
      }
    },
  ],
  [
    "asks for thousands of boards in one packet",
    () => send("GET /api/scoreboard/v2?period=all HTTP/1.1\r\nhost: kalvion\r\n\r\n".repeat(10_000)),
  ],
  [
    "leaves a thousand bodies half sent",
    async () => {
      const { token } = await newGuest();
      const head = `PUT /api/profile HTTP/1.1\r\nhost: kalvion\r\nauthorization: Bearer ${token}`;
      // The head announces 250,000 bytes, but only 12 follow, so the server waits for the rest.
      // The token is valid because an unknown one would be refused before the body.
      for (let body = 0; body < 1000; body++) send(`${head}\r\ncontent-length: 250000\r\n\r\n{"profile":"`);
    },
  ],
  [
    "sends two hundred bodies in pieces of one byte",
    async () => {
      const { token } = await newGuest();
      const head = `PUT /api/profile HTTP/1.1\r\nhost: kalvion\r\nauthorization: Bearer ${token}`;
      // Each piece takes six bytes to carry one. The closing chunk of length 0 is missing, so the
      // body never ends.
      const pieces = "1\r\nx\r\n".repeat(40_000);
      for (let body = 0; body < 200; body++) send(`${head}\r\ntransfer-encoding: chunked\r\n\r\n${pieces}`);
    },
  ],
  [
    "asks for a large file on a thousand connections",
    () => {
      // The paused sockets don't read, so answers pile up on the sender's side. A thousand copies
      // of the 1.5 MB file would be 1.5 GB if the server held them all in memory.
      for (let i = 0; i < 1000; i++) send("GET /code.js HTTP/1.1\r\nhost: kalvion\r\n\r\n").pause();
    },
  ],
])("a stranger %s, and nobody else waits", async (_name, attack) => {
  // This waits only until the attack is under way. What it has left open or unanswered overlaps
  // with the measurement.
  await attack();
  expect(await longestWait()).toBeLessThan(MAX_WAIT_MS);
});

test("a stranger can only open a limited number of WebSockets", async () => {
  const open = () => {
    // Connections over the limit may also fail with an error, which would throw without this
    // listener. "close" passes its code on, and the race returns the first one. The long `checkMs`
    // keeps the server from closing sockets for not signing in before all are open.
    const socket = new WebSocket(server.address.replace("http", "ws")).on("error", () => {});
    return new Promise((resolve) => socket.on("close", resolve));
  };
  expect(await Promise.race(Array.from({ length: 1501 }, open))).toBe(1013);
});

test("a body is refused before it is sent if its client or address is unknown, or if it is too large", async () => {
  // Sends the head alone, so any answer has come without the body. In "HTTP/1.1 401", the
  // characters 9 to 11 are the status. If the connection closes without an answer, the result is
  // "closed".
  const refusal = async (headers: string, path = "/api/profile") => {
    const socket = send(`PUT ${path} HTTP/1.1\r\nhost: kalvion\r\n${headers}\r\n\r\n`);
    return new Promise((resolve) => {
      socket.once("data", (answer) => resolve(String(answer).slice(9, 12))).once("close", () => resolve("closed"));
    });
  };
  expect(await refusal("authorization: Bearer guessed\r\ncontent-length: 9000")).toBe("401");
  // This token is valid, so here only the announced size can be the reason.
  expect(await refusal(`authorization: Bearer ${pilot.token}\r\ncontent-length: 9000000`)).toBe("413");
  expect(await refusal("content-length: 9000", "/api/nothing")).toBe("404");
  expect(await refusal(`x: ${"y".repeat(8192)}`)).toBe("431");
});

test("the pupils of a school, behind one address, can all sign up and log in", async () => {
  const send = async (route: string, pupil: number) => {
    const body = `{"username":"Pupil ${pupil}","password":"long enough"}`;
    return (await ask("POST", `api/auth/${route}`, undefined, body)).status;
  };
  // All 70 registrations must be finished before the logins, which need the accounts. The set
  // shrinks equal answers to one, so a single refusal among them fails the test.
  for (const route of ["register", "login"]) {
    const answers = await Promise.all(Array.from({ length: 70 }, (_, pupil) => send(route, pupil)));
    expect(new Set(answers)).toEqual(new Set([200]));
  }
});

test("other sites can't show the sign-in in a frame", async () => {
  const { headers } = await ask("GET", "");
  expect(headers.get("content-security-policy")).toBe("frame-ancestors 'self'");
  expect(headers.get("x-content-type-options")).toBe("nosniff");
});

test("strangers try forty passwords at once, and others play and log in meanwhile", async () => {
  const logIn = (client: string) =>
    ask("POST", "api/auth/login", "", '{"username":"Pilot","password":"long enough"}', client);
  const guesses = Array.from({ length: 40 }, (_, stranger) => logIn(`10.0.1.${stranger}`));
  expect(await longestWait()).toBeLessThan(MAX_WAIT_MS);
  // No test here registers "Pilot", so the expected answer is a 401: the login was checked, and
  // not turned away because of the strangers' guesses.
  expect((await logIn(OTHERS)).status).toBe(401);
  await Promise.all(guesses);
});

test("a stranger tries thirty passwords at once, and the next pilot who logs in doesn't wait for them", async () => {
  let unanswered = 30;
  const logIn = async (name: string, client: string) => {
    await ask("POST", "api/auth/login", "", `{"username":"${name}","password":"long enough"}`, client);
    unanswered--;
  };
  // All guesses share one address but use different names, so they don't add up to many attempts
  // on one pilot.
  const guesses = Array.from({ length: unanswered }, (_, pilot) => logIn(`Pilot ${pilot}`, ATTACKER));
  await logIn("Other pilot", OTHERS);
  // The other pilot's own login has lowered the count by one, too. More than 10 left means that at
  // most 18 of the 30 guesses were answered before it. Served strictly in order of arrival, it
  // would come after all of them.
  expect(unanswered).toBeGreaterThan(10);
  await Promise.all(guesses);
});
