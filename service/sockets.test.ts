/** Real sockets, used as pages use them, against one process of the service and against two that share a database. */
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from "vitest";
import { WebSocket } from "ws";
import { DATABASES, type TestDatabase } from "../test/databases.ts";
import { openDatabase } from "./database.ts";
import { startServer } from "./server.ts";

/** Pages have this long to sign in, also on a busy machine. */
const CHECK_MS = 3000;

let data: TestDatabase;
let servers: Awaited<ReturnType<typeof startServer>>[] = [];
/** Pages and requests are spread over the processes in turn. */
const used = { page: 0, request: 0 };
/**
 * Takes the servers in turn, with a counter of its own for pages and for requests. With two
 * servers, pages opened one after the other therefore land in different processes, and a pilot's
 * requests may reach another process than their socket.
 */
const addressFor = (client: keyof typeof used) => servers[used[client]++ % servers.length]?.address ?? "";
const start = async (ports: number[]) => {
  // The processes start at the same time on the same data, so with a shared database their
  // migrations compete as well.
  servers = await Promise.all(ports.map((port) => startServer({ port, checkMs: CHECK_MS, ...data })));
};
/**
 * Leaves the closed servers in `servers`, whose length tells a restart how many to start.
 */
const stop = () => Promise.all(servers.map((server) => server.close()));

// biome-ignore lint/suspicious/noExplicitAny: the tests say what they expect of it
type Message = Record<string, any>;

async function ask(path: string, body?: object, token?: string): Promise<Message> {
  const headers: Record<string, string> = token ? { authorization: `Bearer ${token}` } : {};
  // The body decides the method, so a POST without content needs `{}`.
  const method = body ? "POST" : "GET";
  const response = await fetch(`${addressFor("request")}api/${path}`, { method, headers, body: JSON.stringify(body) });
  return response.json() as Promise<Message>;
}

/** The socket of a page that is signed in with a token. */
class Page {
  readonly socket = new WebSocket(addressFor("page").replace("http", "ws"));
  readonly received: Message[] = [];
  closedWith = 0;
  /**
   * Holds one waiter. A second `receives` or `closes` on the same page would replace the first,
   * which then might never wake up, so wait for one thing at a time.
   */
  #wake = () => {};

  constructor(readonly token: string) {
    // The token goes out as soon as the socket opens. Whoever needs the pilot to be signed in
    // waits for `chat-connected`.
    this.socket.on("open", () => this.send({ type: "chat-connect", accountToken: token }));
    this.socket.on("message", (data) => {
      this.received.push(JSON.parse(String(data)));
      this.#wake();
    });
    this.socket.on("close", (code) => {
      this.closedWith = code;
      this.#wake();
    });
    // An error event without a listener would be thrown. Nothing is lost here, since a close event
    // follows and sets `closedWith`.
    this.socket.on("error", () => {});
    onTestFinished(() => this.socket.terminate());
  }

  /** Not typed, because some tests send invalid messages. */
  send(message: object): void {
    this.socket.send(JSON.stringify(message));
  }

  /** Waits for the next message of a type, and drops those before it. */
  async receives(type: string, fits: (message: Message) => boolean = () => true): Promise<Message> {
    for (;;) {
      // Looks at what has already arrived before waiting. With a, b, c, d received, asking for c
      // removes the first three, returns c and leaves d. The closed state is checked after this,
      // so a message that came just before the close can still be read.
      const index = this.received.findIndex((message) => message.type === type && fits(message));
      if (index >= 0) return this.received.splice(0, index + 1).at(-1) as Message;
      if (this.closedWith) throw new Error(`Closed with ${this.closedWith} before "${type}" was received.`);
      await this.#next();
    }
  }

  async closes(): Promise<number> {
    while (!this.closedWith) await this.#next();
    return this.closedWith;
  }

  #next(): Promise<void> {
    // The callers check their condition and get here without a pause in between, so no event can
    // slip through before `#wake` is set.
    return new Promise((resolve) => {
      this.#wake = resolve;
    });
  }
}

async function signInPilot(): Promise<Page & { name: string }> {
  const { token, user } = await ask("auth/guest", {});
  const page = new Page(token);
  await page.receives("chat-connected");
  return Object.assign(page, { name: user.username });
}

/** Starts a run, with the play lease that it needs. */
async function startRun(page: Page): Promise<void> {
  // The page's token doubles as the session id. Any text would do, as long as the claim and the
  // `ready` message name the same one.
  const { leaseToken } = await ask("session/claim", { sessionId: page.token }, page.token);
  page.send({ type: "ready", ready: true, gameSessionId: page.token, gameSessionToken: leaseToken });
}

describe.each([
  [1, DATABASES[0]],
  [2, DATABASES[1]],
])("processes: %i", (processes, database) => {
  beforeAll(async () => {
    if (database) data = await database[1]();
    // Port 0 once per process, so each gets a free port of its own.
    await start(Array(processes).fill(0));
  });
  afterAll(async () => {
    // The servers have to let go of the database before it is removed.
    await stop();
    await data.remove();
  });

  test("pilots chat, fly together, and are back in their room after a restart", async () => {
    const ann = await signInPilot();
    const ben = await signInPilot();
    // The message claims to come from Ben, but the name that arrives is that of Ann's account. The
    // null character and the line break are reduced to a single space, while the markup stays as
    // plain text.
    ann.send({ type: "chat", text: "<b>Hi</b>\u0000\n there", name: "Ben" });
    const { message } = await ben.receives("global-chat");
    expect(message).toMatchObject({ name: ann.name, text: "<b>Hi</b> there" });

    ann.send({ type: "join", quick: true });
    const joined = [await ann.receives("joined")];
    const room = { code: joined[0]?.room, players: 1, maxPlayers: 4 };
    // The list must hold exactly this room. It is polled because the request may reach the process
    // that doesn't host the room and hears of it later.
    await expect.poll(() => ask("rooms")).toMatchObject({ rooms: [room] });
    ben.send({ type: "join", quick: true });
    joined.push(await ben.receives("joined"));
    expect(joined[1]?.room).toBe(joined[0]?.room);
    await expect.poll(() => ask("online")).toEqual({ onlinePlayers: 2 });

    const areAllReady = ({ players }: Message) => players.every(({ ready }: { ready: boolean }) => ready);
    // A lease token that the service didn't issue must not make Ben ready. The check follows once
    // Ann's own `ready` has come through.
    ben.send({ type: "ready", ready: true, gameSessionId: "a", gameSessionToken: "forged" });
    await startRun(ann);
    const { players } = await ben.receives("room-state", ({ players }) => players[0].ready);
    expect(players).toMatchObject([{ authority: true }, { ready: false }]);
    await startRun(ben);
    await ben.receives("room-state", areAllReady);
    // The malformed event is dropped and the valid one passed on. The made-up `from` gives way to
    // the id that Ann got when she joined.
    ann.send({ type: "world", ev: [["k", "ab1"], ["oops"]], from: "somebody" });
    expect(await ben.receives("world")).toEqual({ type: "world", from: joined[0]?.id, ev: [["k", "ab1"]] });

    await stop();
    expect(await ann.closes()).toBe(1006); // so the pages reconnect by themselves
    await start(servers.map(() => 0)); // another program may have taken the old ports
    // They return in reverse order, so Ben at index 0 uses `joined[1]` and Ann at index 1 uses
    // `joined[0]`. The squad grows from one player to two. No earlier process is left, so the way
    // back can't depend on a process's memory.
    for (const [index, { token }] of [ben, ann].entries()) {
      const page = new Page(token);
      await page.receives("chat-connected");
      page.send({ type: "join", quick: true, reconnectToken: joined[1 - index]?.reconnectToken });
      expect(await page.receives("joined")).toMatchObject({ room: joined[0]?.room });
      const { players } = await page.receives("room-state");
      expect(players).toHaveLength(index + 1);
    }
  });

  test("quick play doesn't lead back to a squad that the pilot has left", async () => {
    const mate = await signInPilot();
    // The mate stays in this room, so it still exists when quick play has to avoid it.
    mate.send({ type: "join", mode: "race" });
    const { room } = await mate.receives("joined");
    await expect.poll(async () => JSON.stringify(await ask("rooms"))).toContain(room);
    const { token } = await signInPilot();
    // Joins with a fresh page and leaves again. Waiting for the close matters, because the next
    // join is meant to come from a pilot who is gone.
    const join = async (request: object) => {
      const page = new Page(token);
      await page.receives("chat-connected");
      page.send({ type: "join", ...request });
      const joined = await page.receives("joined");
      page.socket.close();
      await page.closes();
      return joined;
    };
    const { reconnectToken } = await join({ room });
    // Each join opens one page and pages take the servers in turn, so this asks every process
    // once.
    for (let process = 0; process < processes; process++) {
      expect((await join({ quick: true, reconnectToken })).room).not.toBe(room);
    }
  });

  test.runIf(processes > 1)("a room that ends while the database is down disappears from the list later", async () => {
    const pilot = await signInPilot();
    pilot.send({ type: "join", mode: "race" });
    const { room } = await pilot.receives("joined");
    const listed = async () => JSON.stringify(await ask("rooms"));
    await expect.poll(listed).toContain(room);
    // A connection of the test's own, which can change the tables while the servers keep using
    // them.
    const outside = await openDatabase(data);
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    // With the table gone, statements on `rooms` fail, and so does the one that should remove the
    // ended room.
    await outside.query("alter table rooms rename to lost");
    pilot.socket.close();
    // The failed deletion has to be logged before the table returns. Otherwise it might succeed at
    // the first attempt, and the test would show nothing.
    await expect.poll(() => log.mock.calls.join()).toContain("delete from rooms");
    log.mockRestore();
    await outside.query("alter table lost rename to rooms");
    await outside.close();
    await expect.poll(listed).not.toContain(room);
  });

  test.runIf(processes > 1)("when a process ends, its squads continue in another one", async () => {
    const pages = [await signInPilot(), await signInPilot()];
    pages[0]?.send({ type: "join", private: true });
    const { room } = (await pages[0]?.receives("joined")) ?? {};
    pages[1]?.send({ type: "join", room });
    const { reconnectToken } = (await pages[1]?.receives("joined")) ?? {};
    // Takes the first page's server out of the list, so that later pages and requests don't go to
    // it. Addresses end with a slash, so port 1234 can't be mistaken for the beginning of 12345.
    const [home] = servers.splice(
      servers.findIndex(({ address }) => pages[0]?.socket.url.startsWith(address.replace("http", "ws"))),
      1,
    );
    await home?.close();
    // The second page was connected to the other process, yet it is disconnected too, because its
    // squad's process has ended.
    for (const page of pages) expect(await page.closes()).toBe(1006);
    expect(servers).toHaveLength(processes - 1);
    const back = new Page(pages[1]?.token ?? "");
    await back.receives("chat-connected");
    back.send({ type: "join", quick: true, reconnectToken });
    expect(await back.receives("joined")).toMatchObject({ room });
    const mate = await signInPilot();
    mate.send({ type: "join", room });
    const { players } = await mate.receives("room-state");
    // The returned pilot and the new mate. The first page hasn't come back and takes up no place.
    expect(players).toHaveLength(2);
    // Later tests expect the full number of processes again.
    servers.push(await startServer({ port: 0, checkMs: CHECK_MS, ...data }));
  });

  test("pages that send too much at once or do not read are disconnected, and their squad notices nothing", async () => {
    const [ann, ben, idler] = [await signInPilot(), await signInPilot(), await signInPilot()];
    ann.send({ type: "join", private: true });
    const { room } = await ann.receives("joined");
    for (const page of [ben, idler]) page.send({ type: "join", room });
    for (const page of [ann, ben, idler]) await startRun(page);
    await ben.receives(
      "room-state",
      ({ players }) => players.length === 3 && players.every((pilot: Message) => pilot.ready),
    );

    const flood = await signInPilot();
    const large = await signInPilot();
    const forged = new Page("forged");
    // From now on the idler reads nothing, so what the squad sends it piles up on the way.
    idler.socket.pause();
    for (let i = 0; i < 30_000; i++) flood.socket.ping();
    large.socket.send("x".repeat(20_000));
    // Ann sends broken JSON, JSON that isn't an object, a type named like an inherited method and
    // an input without a position. None of these may cost her the connection, as the last check
    // shows.
    for (const text of ["", "[", "null", "[]", '{"type":"toString"}', '{"type":"input","position":null}']) {
      ann.socket.send(text);
    }

    // With the `k` event in front, a message has 40 events and about 2.3 KB, which fills up the
    // idler's connection quickly.
    const hits = Array.from({ length: 39 }, (_, i) => ["h", `${"m".repeat(38)}${10 + i}`, 1234.567]);
    let sent = 0;
    let received = 0;
    const isIdlerThere = () => ben.received.findLast(({ type }) => type === "room-state")?.players.length !== 2;
    while (isIdlerThere()) {
      // Sends 20 messages, then waits until Ben has read them before sending more. So neither Ann
      // nor Ben builds up a backlog, and the idler is the one who falls behind. The first round is
      // m0 to m19; the running number proves that none is lost or out of order.
      for (const end = sent + 20; sent < end; sent++) ann.send({ type: "world", ev: [["k", `m${sent}`], ...hits] });
      while (received < sent) expect((await ben.receives("world")).ev[0][1]).toBe(`m${received++}`);
    }
    // 1009 is the WebSocket code for a message that is too big, and 1008 the one for a broken
    // policy.
    expect(await large.closes()).toBe(1009);
    expect((await forged.receives("error")).code).toBe("authentication-required");
    expect(await forged.closes()).toBe(1008);
    expect([ann.closedWith, ben.closedWith]).toEqual([0, 0]);
  });

  test.runIf(processes === 1)(
    "codes of rooms can't be guessed, and only pilots who try too many are stopped",
    async () => {
      const [host, friend, guesser] = [await signInPilot(), await signInPilot(), await signInPilot()];
      host.send({ type: "join", private: true });
      const { room } = await host.receives("joined");
      // After ten wrong codes, even the right one gets the answer for an unknown room, so the
      // guesser can't tell that it exists.
      for (let i = 0; i < 10; i++) guesser.send({ type: "join", room: `AAAAA${i}` });
      guesser.send({ type: "join", room });
      // Skips the errors for the ten guesses, which name other codes.
      const { message } = await guesser.receives("error", (error) => error.message.includes(room));
      expect(message).toBe(`There is no room ${room}. Its squad may have left.`);
      // The friend connects from the same address as the guesser and still gets in, so the
      // attempts aren't counted by address.
      friend.send({ type: "join", room });
      await friend.receives("joined");
    },
  );

  test("after a log-out, an open page no longer speaks for its pilot", async () => {
    const [listener, pilot] = [await signInPilot(), await signInPilot()];
    await ask("auth/logout", {}, pilot.token);
    await new Promise((resolve) => setTimeout(resolve, 1000)); // the other process hears of it
    pilot.send({ type: "chat", text: "still here" });
    listener.send({ type: "chat", text: "gone?" });
    // The pilot's line was sent first. If it were still passed on, it could arrive here in place
    // of the listener's own.
    const { message } = await listener.receives("global-chat", ({ message }) => message.text !== "over");
    expect(message.text).toBe("gone?");
    expect(await pilot.closes()).toBe(1008);
  });

  test("sockets that don't sign in are closed", async () => {
    // An empty message, an unknown type and a chat line without a sign-in. There is no `expect`: a
    // socket that stays open leaves its promise pending, and the test runs out of time.
    const opened = ["", '{"type":"nothing"}', '{"type":"chat","text":"Hi"}'].map((first) => {
      const socket = new WebSocket(addressFor("page").replace("http", "ws"));
      socket.on("open", () => socket.send(first));
      return new Promise((resolve) => socket.on("close", resolve));
    });
    await Promise.all(opened);
  });

  test.runIf(processes === 1)("the limit of chat lines holds for a pilot, not for a socket", async () => {
    const listener = await signInPilot();
    const { token } = await signInPilot();
    const pages = [new Page(token), new Page(token)];
    for (const page of pages) await page.receives("chat-connected");
    for (const [index, page] of pages.entries()) {
      for (let line = 1; line <= 16; line++) page.send({ type: "chat", text: `line ${16 * index + line}` });
      // The answer to the join shows that the chat lines before it have been handled, so the
      // second page's lines come after the first's.
      page.send({ type: "join", private: true });
      await page.receives("joined");
    }
    await listener.receives("global-chat", ({ message }) => message.text === "line 30");
    listener.send({ type: "chat", text: "over" });
    expect((await listener.receives("global-chat")).message.text).toBe("over");
  });

  test("a new sign-in ends the older one", async () => {
    const { token, guestKey } = await ask("auth/guest", {});
    const old = new Page(token);
    await old.receives("chat-connected");
    // The guest key signs in to the same account again and returns a new token, which ends the old
    // one.
    const { token: next } = await ask("auth/guest", { guestKey });
    const [tab, other] = [new Page(next), new Page(next)];
    expect((await old.receives("error")).code).toBe("authentication-required");
    expect(await old.closes()).toBe(1008);
    // Two pages with the current token may stay open side by side.
    expect([tab.closedWith, other.closedWith]).toEqual([0, 0]);
  });

  test.runIf(processes === 1)("however much others send at once, nobody is disconnected or kept waiting", async () => {
    const [noisy, mate] = [await signInPilot(), await signInPilot()];
    noisy.send({ type: "join", private: true });
    const { room } = await noisy.receives("joined");
    mate.send({ type: "join", room });
    for (const page of [noisy, mate]) await startRun(page);
    await mate.receives("room-state", ({ players }) => players.every(({ ready }: Message) => ready));
    const guests = await Promise.all(Array.from({ length: 20 }, signInPilot));

    const hits = Array.from({ length: 40 }, (_, i) => ["h", `${"m".repeat(38)}${10 + i}`, 1234.567]);
    let relayed = 0;
    // Counts the frames as they arrive, independently of `receives`, which drops messages.
    mate.socket.on("message", (frame: Buffer) => {
      if (frame.includes('"type":"world"')) relayed++;
    });
    for (let i = 0; i < 400; i++) noisy.send({ type: "world", ev: hits });
    for (const guest of guests)
      for (let i = 0; i < 30; i++) guest.send({ type: "chat", text: `line ${i} `.repeat(20) });
    // Makes sure that the crowd's lines are already coming in before the mate speaks.
    await mate.receives("global-chat");
    mate.send({ type: "chat", text: "Hi" });
    await mate.receives("global-chat", ({ message }) => message.text === "Hi");
    // Each ping waits for its own pong. If pongs had to queue behind the squad's noise, all 400
    // messages would have been relayed by the end of this loop.
    for (let t = 0; t < 10; t++) {
      mate.send({ type: "ping", t, ms: 0 });
      await mate.receives("pong", (pong) => pong.t === t);
    }
    expect(relayed).toBeLessThan(400); // the noise is still on its way
    // An open page has `closedWith` 0 and is filtered out, so a failure shows the pages that were
    // disconnected.
    expect([noisy, mate, ...guests].filter(({ closedWith }) => closedWith)).toEqual([]);
  });
});
