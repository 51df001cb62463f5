/** The sockets as pages use them: real ones, against one process, and against two that share a world. */
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from "vitest";
import { WebSocket } from "ws";
import { DATABASES, type TestDatabase } from "../test/databases.ts";
import { startServer } from "./server.ts";

let data: TestDatabase;
let servers: Awaited<ReturnType<typeof startServer>>[] = [];
/** Each page, and each request, meets another process than the one before. */
const turns = { page: 0, request: 0 };
const addressFor = (asker: keyof typeof turns) => servers[turns[asker]++ % servers.length]?.address ?? "";
const start = async (ports: number[]) => {
  servers = await Promise.all(ports.map((port) => startServer({ port, ...data })));
};
const stop = () => Promise.all(servers.map((server) => server.close()));

// biome-ignore lint/suspicious/noExplicitAny: the tests say what they expect of it
type Answer = Record<string, any>;

async function ask(path: string, body?: object, token?: string): Promise<Answer> {
  const headers: Record<string, string> = token ? { authorization: `Bearer ${token}` } : {};
  const method = body ? "POST" : "GET";
  const response = await fetch(`${addressFor("request")}api/${path}`, { method, headers, body: JSON.stringify(body) });
  return response.json() as Promise<Answer>;
}

/** The socket of a page that is signed in with a token. */
class Page {
  readonly socket = new WebSocket(addressFor("page").replace("http", "ws"));
  readonly heard: Answer[] = [];
  closedWith = 0;
  #wake = () => {};

  constructor(readonly token: string) {
    this.socket.on("open", () => this.say({ type: "chat-connect", accountToken: token }));
    this.socket.on("message", (data) => {
      this.heard.push(JSON.parse(String(data)));
      this.#wake();
    });
    this.socket.on("close", (code) => {
      this.closedWith = code;
      this.#wake();
    });
    this.socket.on("error", () => {});
    onTestFinished(() => this.socket.terminate());
  }

  say(message: object): void {
    this.socket.send(JSON.stringify(message));
  }

  /** The next message of a type; those before it are gone then. */
  async hears(type: string, fits: (message: Answer) => boolean = () => true): Promise<Answer> {
    for (;;) {
      const index = this.heard.findIndex((message) => message.type === type && fits(message));
      if (index >= 0) return this.heard.splice(0, index + 1).at(-1) as Answer;
      if (this.closedWith) throw new Error(`Closed with ${this.closedWith} before "${type}" came.`);
      await this.#next();
    }
  }

  async closes(): Promise<number> {
    while (!this.closedWith) await this.#next();
    return this.closedWith;
  }

  #next(): Promise<void> {
    return new Promise((resolve) => {
      this.#wake = resolve;
    });
  }
}

async function newPilot(): Promise<Page & { name: string }> {
  const { token, user } = await ask("auth/guest", {});
  const page = new Page(token);
  await page.hears("chat-connected");
  return Object.assign(page, { name: user.username });
}

/** Begins a run, as a page with a lease does. */
async function takeOff(page: Page): Promise<void> {
  const { leaseToken } = await ask("session/claim", { sessionId: page.token }, page.token);
  page.say({ type: "ready", ready: true, gameSessionId: page.token, gameSessionToken: leaseToken });
}

describe.each([
  [1, DATABASES[0]],
  [2, DATABASES[1]],
])("with %i of the service's processes", (processes, database) => {
  beforeAll(async () => {
    if (database) data = await database[1]();
    await start(Array(processes).fill(0));
  }, 120_000);
  afterAll(async () => {
    await stop();
    await data.remove();
  });

  test("pilots chat, fly together, and find each other again after a restart", async () => {
    const ann = await newPilot();
    const ben = await newPilot();
    ann.say({ type: "chat", text: "<b>Hi</b>\u0000\n there", name: "Ben" });
    const { message } = await ben.hears("global-chat");
    expect(message).toMatchObject({ name: ann.name, text: "<b>Hi</b> there" });

    ann.say({ type: "join", quick: true });
    const seats = [await ann.hears("joined")];
    const room = { code: seats[0]?.room, players: 1, maxPlayers: 4 };
    await expect.poll(() => ask("rooms")).toMatchObject({ rooms: [room] });
    ben.say({ type: "join", quick: true });
    seats.push(await ben.hears("joined"));
    expect(seats[1]?.room).toBe(seats[0]?.room);
    await expect.poll(() => ask("online"), { timeout: 10_000 }).toEqual({ onlinePlayers: 2 });

    const isUp = ({ players }: Answer) => players.every(({ ready }: { ready: boolean }) => ready);
    ben.say({ type: "ready", ready: true, gameSessionId: "a", gameSessionToken: "forged" });
    await takeOff(ann);
    const { players } = await ben.hears("room-state", ({ players }) => players[0].ready);
    expect(players).toMatchObject([{ authority: true }, { ready: false }]);
    await takeOff(ben);
    await ben.hears("room-state", isUp);
    ann.say({ type: "world", ev: [["k", "ab1"], ["oops"]], from: "somebody" });
    expect(await ben.hears("world")).toEqual({ type: "world", from: seats[0]?.id, ev: [["k", "ab1"]] });

    const ports = servers.map(({ address }) => Number(new URL(address).port));
    await stop();
    expect(await ann.closes()).toBe(1006); // so the pages come back by themselves
    await start(ports);
    for (const [index, { token }] of [ben, ann].entries()) {
      const page = new Page(token);
      await page.hears("chat-connected");
      page.say({ type: "join", quick: true, reconnectToken: seats[1 - index]?.reconnectToken });
      expect(await page.hears("joined")).toMatchObject({ room: seats[0]?.room });
      const { players } = await page.hears("room-state");
      expect(players).toHaveLength(index + 1);
    }
  });

  test.runIf(processes > 1)("when a process ends, its squads go on in another", async () => {
    const pages = [await newPilot(), await newPilot()];
    pages[0]?.say({ type: "join", private: true });
    const { room } = (await pages[0]?.hears("joined")) ?? {};
    pages[1]?.say({ type: "join", room });
    const { reconnectToken } = (await pages[1]?.hears("joined")) ?? {};
    const [home] = servers.splice(
      servers.findIndex(({ address }) => pages[0]?.socket.url.startsWith(address.replace("http", "ws"))),
      1,
    );
    await home?.close();
    for (const page of pages) expect(await page.closes()).toBe(1006);
    expect(servers).toHaveLength(processes - 1);
    const back = new Page(pages[1]?.token ?? "");
    await back.hears("chat-connected");
    back.say({ type: "join", quick: true, reconnectToken });
    expect(await back.hears("joined")).toMatchObject({ room });
    const mate = await newPilot();
    mate.say({ type: "join", room });
    const { players } = await mate.hears("room-state");
    expect(players).toHaveLength(2);
    servers.push(await startServer({ port: 0, ...data }));
  });

  test("whoever floods, sends nonsense or does not read is cut off, and a squad flies on unmoved", async () => {
    const [ann, ben, idler] = [await newPilot(), await newPilot(), await newPilot()];
    ann.say({ type: "join", private: true });
    const { room } = await ann.hears("joined");
    for (const page of [ben, idler]) page.say({ type: "join", room });
    for (const page of [ann, ben, idler]) await takeOff(page);
    await ben.hears(
      "room-state",
      ({ players }) => players.length === 3 && players.every((pilot: Answer) => pilot.ready),
    );

    const flood = await newPilot();
    const large = await newPilot();
    const forged = new Page("forged");
    idler.socket.pause();
    for (let i = 0; i < 30_000; i++) flood.socket.send('{"type":"ping","t":1,"ms":1}');
    large.socket.send("x".repeat(20_000));
    for (const text of ["", "[", "null", "[]", '{"type":"toString"}', '{"type":"input","position":null}']) {
      ann.socket.send(text);
    }

    const hits = Array.from({ length: 39 }, (_, i) => ["h", `${"m".repeat(38)}${10 + i}`, 1234.567]);
    let sent = 0;
    let slowest = 0;
    const isComplete = () => ben.heard.findLast(({ type }) => type === "room-state")?.players.length !== 2;
    while (isComplete()) {
      const start = performance.now();
      for (const end = sent + 20; sent < end; sent++) ann.say({ type: "world", ev: [["k", `m${sent}`], ...hits] });
      await ben.hears("world", ({ ev }) => ev[0][1] === `m${sent - 1}`);
      slowest = Math.max(slowest, performance.now() - start);
    }
    expect(slowest).toBeLessThan(2000);
    expect(await flood.closes()).toBe(1006);
    expect(await large.closes()).toBe(1009);
    expect((await forged.hears("error")).code).toBe("authentication-required");
    expect(await forged.closes()).toBe(1008);
  });

  test.runIf(processes === 1)("a new socket brings a pilot no new lines in the chat", async () => {
    const listener = await newPilot();
    const { token } = await newPilot();
    for (const first of [0, 20]) {
      const page = new Page(token);
      await page.hears("chat-connected");
      for (let line = first; line < first + 20; line++) page.say({ type: "chat", text: `line ${line}` });
      page.say({ type: "join", private: true });
      await page.hears("joined");
    }
    await listener.hears("global-chat", ({ message }) => message.text === "line 29");
    listener.say({ type: "chat", text: "over" });
    expect((await listener.hears("global-chat")).message.text).toBe("over");
  });

  test("a sign-in elsewhere ends the older one", async () => {
    const { token, guestKey } = await ask("auth/guest", {});
    const old = new Page(token);
    await old.hears("chat-connected");
    const { token: next } = await ask("auth/guest", { guestKey });
    const [tab, other] = [new Page(next), new Page(next)];
    expect((await old.hears("error")).code).toBe("authentication-required");
    expect(await old.closes()).toBe(1008);
    expect([tab.closedWith, other.closedWith]).toEqual([0, 0]);
  });
});
