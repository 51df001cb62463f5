/**
 * The pages' sockets: who is on the line, what is let in, and what goes out. A
 * page that floods, keeps silent or does not read is cut off before others notice.
 */
import type { Server } from "node:http";
import { type AddressInfo, isIPv6 } from "node:net";
import { hostname } from "node:os";
import type { Duplex } from "node:stream";
import { WebSocket, WebSocketServer } from "ws";
import type { Accounts } from "./accounts.ts";
import { Attempts } from "./attempts.ts";
import { Chat, newLine } from "./chat.ts";
import type { Leases } from "./leases.ts";
import type { Neighbours, News } from "./neighbours.ts";
import { Page, REFUSED } from "./page.ts";
import type { Message } from "./rooms/messages.ts";
import type { Results } from "./rooms/results.ts";
import { type Line, MOST_LISTED, Rooms } from "./rooms/rooms.ts";
import { Refusal } from "./router.ts";
import { hashSecret } from "./secrets.ts";

const MOST_FRAME_BYTES = 16 * 1024;
/** Pages answer in every round by themselves; who has not is gone. */
const ROUND_MS = 15_000;
/** Pages that one pilot may have open. */
const MOST_PAGES = 10;
/** Lines that a pilot may say to all in a minute. A new socket brings no new ones. */
const MOST_LINES = 30;
/** The browser of a new sign-in closes its own old sockets within that time. */
const SIGN_IN_MS = 2000;

/** Close codes: the service's own trouble; a line that broke, so that nobody said good-bye. */
const TRY_LATER = 1013;
const BROKEN = 1006;

export interface SocketOptions {
  accounts: Accounts;
  leases: Leases;
  results: Results;
  /** Signs the tickets back into a room. */
  key: string;
  /** Where several processes share one world. */
  neighbours?: Neighbours;
  bossHull?: number;
}

export type Sockets = Awaited<ReturnType<typeof createSockets>>;

export async function createSockets({ accounts, leases, results, key, neighbours, bossHull }: SocketOptions) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MOST_FRAME_BYTES });
  const rooms = new Rooms(key, results, bossHull);
  const chat = new Chat();
  const lines = new Attempts(MOST_LINES, 60_000);
  /** Those that are signed in. */
  const pages = new Set<Page>();

  /** What concerns all pages, wherever it happens. */
  function hear({ chat: line, signIn }: News): void {
    if (line) {
      chat.keep(line);
      const frame = Buffer.from(JSON.stringify({ type: "global-chat", message: line }));
      for (const page of pages) page.send(frame);
    }
    for (const page of signIn ? pages : []) {
      if (page.pilot.id === signIn?.id && page.token !== signIn.token) setTimeout(() => page.signOut(), SIGN_IN_MS);
    }
  }

  function tellAll(news: News): void {
    hear(news);
    neighbours?.tell(news);
  }

  async function signIn(page: Page, token: string): Promise<void> {
    if (page.pilot.id) return;
    let pilot: Line["pilot"];
    try {
      const { id, username } = await accounts.byToken(token);
      pilot = { id, name: username };
    } catch (error) {
      if (error instanceof Refusal && error.status === 401) page.signOut();
      else page.socket.close(TRY_LATER);
      return;
    }
    if (page.socket.readyState !== WebSocket.OPEN) return;
    const own = [...pages].filter((other) => other.pilot.id === pilot.id);
    if (own.length >= MOST_PAGES) return page.socket.close(TRY_LATER);
    page.pilot = pilot;
    page.token = hashSecret(token);
    pages.add(page);
    tellAll({ signIn: { id: pilot.id, token: page.token } });
    page.send({ type: "chat-connected", accountId: pilot.id, name: pilot.name });
    page.send({ type: "global-chat-history", messages: chat.lines });
  }

  /** Only the page that holds the pilot's lease flies. */
  async function takeOff(page: Page, message: Message<"ready">): Promise<void> {
    const { gameSessionId, gameSessionToken } = message;
    const renewal = leases.renew(page.pilot, gameSessionId, gameSessionToken);
    const ready = await renewal.then(
      () => true,
      () => false,
    );
    rooms.take(page, { ...message, ready }, Date.now());
  }

  /** Joins a room that may be in another process. Then the page's words go there, and what is said there comes to it. */
  async function seek(neighbours: Neighbours, page: Page, wish: Message<"join">): Promise<void> {
    const found = await neighbours.seek(page.pilot, wish);
    const isGone = page.socket.readyState !== WebSocket.OPEN;
    if (!(found instanceof WebSocket)) return isGone ? undefined : rooms.join(page, found, Date.now());
    if (isGone) return found.close();
    rooms.close(page, true, Date.now());
    page.passage = found;
    found.on("message", (frame: Buffer) => page.send(frame));
    found.on("close", () => page.passage === found && page.socket.terminate()); // the page comes back by itself
    found.send(JSON.stringify(wish));
  }

  /** Does what a message asks for; a promise while that needs the service's data. */
  function follow(page: Page, message: Message): Promise<void> | undefined {
    const now = Date.now();
    if (message.type === "chat-connect") return signIn(page, message.accountToken);
    if (!page.pilot.id) {
      page.socket.close(REFUSED);
    } else if (message.type === "chat") {
      if (message.text && lines.allows(page.pilot.id)) tellAll({ chat: newLine(page.pilot, message.text) });
    } else if (message.type === "join") {
      page.passage?.close();
      page.passage = undefined;
      if (neighbours && page.token && !rooms.has(page.pilot.id, message)) return seek(neighbours, page, message);
      rooms.join(page, message, now);
    } else if (page.passage) {
      page.passage.send(JSON.stringify(message));
    } else if (message.type === "ready" && message.ready) {
      return takeOff(page, message);
    } else {
      rooms.take(page, message, now);
    }
  }

  /** One after another, in the order in which they came. */
  function take(page: Page, message: Message): void {
    if (page.socket.readyState !== WebSocket.OPEN) return;
    if (page.waiting) {
      page.waiting.push(message);
      return;
    }
    const work = follow(page, message);
    if (!work) return;
    page.waiting = [];
    work.catch(console.error).finally(() => {
      const waiting = page.waiting ?? [];
      page.waiting = undefined;
      for (const next of waiting) take(page, next);
    });
  }

  /** A page's socket, or that of another process which speaks for a pilot's page. */
  function serve(socket: WebSocket, stream: Duplex, pilot?: Line["pilot"]): void {
    const page = new Page(socket, stream);
    if (pilot) page.pilot = pilot;
    socket.on("message", (frame: Buffer) => {
      const message = page.read(frame, Date.now());
      if (message) take(page, message);
    });
    socket.on("pong", () => {
      page.isHeard = true;
    });
    socket.on("error", () => {}); // "close" follows
    socket.on("close", (code) => {
      clearInterval(round);
      pages.delete(page);
      rooms.close(page, code !== BROKEN, Date.now());
      if (code === BROKEN) page.passage?.terminate();
      else page.passage?.close();
    });
    const round = setInterval(() => {
      if (!page.isHeard || !page.pilot.id) return socket.terminate();
      page.isHeard = false;
      socket.ping();
    }, ROUND_MS);
  }

  await neighbours?.hear(hear);
  const online = () => [...pages].map(({ pilot }) => pilot.id);

  return {
    /** Pilots who have the game open, by their accounts. */
    online: (): ReadonlySet<string> => new Set([...online(), ...(neighbours?.online ?? [])]),
    /** The rooms that anybody may join, as pages list them. */
    async openRooms(): Promise<object[]> {
      if (neighbours) return neighbours.list();
      return rooms
        .entries()
        .flatMap(({ listed }) => listed || [])
        .slice(0, MOST_LISTED);
    },

    /** Takes a server's sockets at its root. Those that name a protocol are the development server's own. */
    attach(server: Server, address?: string): void {
      server.once("listening", () =>
        neighbours?.open(address ?? ownAddress(server), { entries: () => rooms.entries(), online }),
      );
      server.on("upgrade", (request, socket, head) => {
        const [path] = (request.url ?? "").split("?", 1);
        if (path === "/" && !request.headers["sec-websocket-protocol"]) {
          sockets.handleUpgrade(request, socket, head, (opened) => serve(opened, socket, neighbours?.pilotOf(request)));
        } else if (server.listenerCount("upgrade") === 1) {
          socket.destroy();
        }
      });
    },

    hangUp(): void {
      rooms.stop();
      for (const socket of sockets.clients) socket.terminate();
    },
  };
}

/** Where other processes reach a server; on another machine its name has to do. */
function ownAddress(server: Server): string {
  const { address, port } = server.address() as AddressInfo;
  const isAny = address === "::" || address === "0.0.0.0";
  return `ws://${isAny ? hostname() : isIPv6(address) ? `[${address}]` : address}:${port}`;
}
