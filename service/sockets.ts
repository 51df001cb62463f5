/** The WebSockets of all pages: signs them in, and passes their messages to the chat and the rooms. */
import type { Server } from "node:http";
import { type AddressInfo, isIPv6 } from "node:net";
import { hostname } from "node:os";
import type { Duplex } from "node:stream";
import { WebSocket, WebSocketServer } from "ws";
import type { MessageOf, PageMessage, ServiceMessage } from "../app/game/core/online-messages.ts";
import type { Accounts } from "./accounts.ts";
import { Chat, newLine } from "./chat.ts";
import type { Broadcast, Cluster } from "./cluster.ts";
import type { Leases } from "./leases.ts";
import { Page, POLICY_VIOLATION } from "./page.ts";
import { RateLimit } from "./rate-limit.ts";
import type { Results } from "./rooms/results.ts";
import { type Connection, MOST_LISTED, Rooms } from "./rooms/rooms.ts";
import { Refusal } from "./router.ts";
import { hashSecret } from "./secrets.ts";

const MOST_FRAME_BYTES = 16 * 1024;
/** Browsers answer a ping by themselves. A page that hasn't done so by the next one is disconnected. */
const PING_MS = 15_000;
/** Pages that one pilot may have open. */
const MOST_PAGES = 10;
/** Chat lines that a pilot may send in a minute, over all of their sockets. */
const MOST_LINES = 30;
/** The browser in which a pilot has just signed in closes its own old sockets within this time. */
const SIGN_IN_MS = 2000;

/** WebSocket close codes. */
const TRY_AGAIN_LATER = 1013;
const CONNECTION_LOST = 1006;

export interface SocketOptions {
  accounts: Accounts;
  leases: Leases;
  results: Results;
  /** Signs the reconnect tokens. */
  key: string;
  /** Only if the service runs in several processes. */
  cluster?: Cluster;
  bossHull?: number;
}

export type Sockets = Awaited<ReturnType<typeof createSockets>>;

export async function createSockets({ accounts, leases, results, key, cluster, bossHull }: SocketOptions) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MOST_FRAME_BYTES });
  const rooms = new Rooms(key, results, bossHull);
  const chat = new Chat();
  const chatLimit = new RateLimit(MOST_LINES, 60_000);
  const signedInPages = new Set<Page>();

  /** Passes a broadcast on to the pages of this process. */
  function deliver({ chat: line, signIn }: Broadcast): void {
    if (line) {
      chat.add(line);
      const message: ServiceMessage = { type: "global-chat", message: line };
      const frame = Buffer.from(JSON.stringify(message)); // once for all pages
      for (const page of signedInPages) page.send(frame);
    }
    for (const page of signIn ? signedInPages : []) {
      if (page.pilot.id === signIn?.id && page.token !== signIn.token) setTimeout(() => page.signOut(), SIGN_IN_MS);
    }
  }

  function broadcast(content: Broadcast): void {
    deliver(content);
    cluster?.send(content);
  }

  async function signIn(page: Page, token: string): Promise<void> {
    if (page.pilot.id) return;
    let pilot: Connection["pilot"];
    try {
      const { id, username } = await accounts.byToken(token);
      pilot = { id, name: username };
    } catch (error) {
      if (error instanceof Refusal && error.status === 401) page.signOut();
      else page.socket.close(TRY_AGAIN_LATER);
      return;
    }
    if (page.socket.readyState !== WebSocket.OPEN) return;
    const own = [...signedInPages].filter((other) => other.pilot.id === pilot.id);
    if (own.length >= MOST_PAGES) return page.socket.close(TRY_AGAIN_LATER);
    page.pilot = pilot;
    page.token = hashSecret(token);
    signedInPages.add(page);
    broadcast({ signIn: { id: pilot.id, token: page.token } });
    page.send({ type: "chat-connected", accountId: pilot.id, name: pilot.name });
    page.send({ type: "global-chat-history", messages: chat.lines });
  }

  /** A pilot only flies with the squad on the page that holds their play lease. */
  async function startRun(page: Page, message: MessageOf<PageMessage, "ready">): Promise<void> {
    const { gameSessionId, gameSessionToken } = message;
    const renewal = leases.renew(page.pilot, gameSessionId, gameSessionToken);
    const ready = await renewal.then(
      () => true,
      () => false,
    );
    rooms.receive(page, { ...message, ready }, Date.now());
  }

  /** Joins a room that may be in another process. In that case all further messages are relayed to and from there. */
  async function joinInCluster(cluster: Cluster, page: Page, request: MessageOf<PageMessage, "join">): Promise<void> {
    const found = await cluster.findRoom(page.pilot, request);
    const isGone = page.socket.readyState !== WebSocket.OPEN;
    if (!(found instanceof WebSocket)) return isGone ? undefined : rooms.join(page, found, Date.now());
    if (isGone) return found.close();
    rooms.disconnect(page, true, Date.now());
    page.relay = found;
    found.on("message", (frame: Buffer) => page.send(frame));
    found.on("close", () => page.relay === found && page.socket.terminate()); // the page reconnects by itself
    found.send(JSON.stringify(request));
  }

  /** Returns a promise if handling the message takes a while. */
  function handle(page: Page, message: PageMessage): Promise<void> | undefined {
    const now = Date.now();
    if (message.type === "chat-connect") return signIn(page, message.accountToken);
    if (!page.pilot.id) {
      page.socket.close(POLICY_VIOLATION);
      return;
    }
    switch (message.type) {
      case "keepalive":
        return;
      case "chat":
        if (message.text && chatLimit.allows(page.pilot.id)) broadcast({ chat: newLine(page.pilot, message.text) });
        return;
      case "join":
        page.relay?.close();
        page.relay = undefined;
        if (cluster && page.token && !rooms.canAnswer(page.pilot.id, message)) {
          return joinInCluster(cluster, page, message);
        }
        rooms.join(page, message, now);
        return;
    }
    if (page.relay) page.relay.send(JSON.stringify(message));
    else if (message.type === "ready" && message.ready) return startRun(page, message);
    else rooms.receive(page, message, now);
  }

  /** Handles a page's messages one after another, in the order in which they arrive. */
  function receive(page: Page, message: PageMessage): void {
    if (page.socket.readyState !== WebSocket.OPEN) return;
    if (page.queue) {
      page.queue.push(message);
      return;
    }
    const work = handle(page, message);
    if (!work) return;
    page.queue = [];
    work.catch(console.error).finally(() => {
      const queue = page.queue ?? [];
      page.queue = undefined;
      for (const next of queue) receive(page, next);
    });
  }

  /** Serves a page's socket, or one that another process has opened for a pilot's page. */
  function serve(socket: WebSocket, stream: Duplex, pilot?: Connection["pilot"]): void {
    const page = new Page(socket, stream);
    if (pilot) page.pilot = pilot;
    socket.on("message", (frame: Buffer) => {
      const message = page.read(frame, Date.now());
      if (message) receive(page, message);
    });
    socket.on("pong", () => {
      page.isAlive = true;
    });
    socket.on("error", () => {}); // "close" follows
    socket.on("close", (code) => {
      clearInterval(pings);
      signedInPages.delete(page);
      rooms.disconnect(page, code !== CONNECTION_LOST, Date.now());
      if (code === CONNECTION_LOST) page.relay?.terminate();
      else page.relay?.close();
    });
    const pings = setInterval(() => {
      if (!page.isAlive || !page.pilot.id) return socket.terminate();
      page.isAlive = false;
      socket.ping();
    }, PING_MS);
  }

  await cluster?.receive(deliver);
  const online = () => [...signedInPages].map(({ pilot }) => pilot.id);

  return {
    /** Ids of the accounts that have the game open. */
    online: (): ReadonlySet<string> => new Set([...online(), ...(cluster?.online ?? [])]),
    /** The rooms that anybody may join, as the page's list shows them. */
    async openRooms(): Promise<object[]> {
      if (cluster) return cluster.list();
      return rooms
        .entries()
        .flatMap(({ listed }) => listed || [])
        .slice(0, MOST_LISTED);
    },

    /** Accepts WebSockets at a server's root. Those that name a protocol belong to the development server. */
    attach(server: Server, address?: string): void {
      server.once("listening", () =>
        cluster?.open(address ?? ownAddress(server), { entries: () => rooms.entries(), online }),
      );
      server.on("upgrade", (request, socket, head) => {
        const [path] = (request.url ?? "").split("?", 1);
        if (path === "/" && !request.headers["sec-websocket-protocol"]) {
          sockets.handleUpgrade(request, socket, head, (opened) => serve(opened, socket, cluster?.pilotOf(request)));
        } else if (server.listenerCount("upgrade") === 1) {
          socket.destroy();
        }
      });
    },

    closeSockets(): void {
      rooms.stop();
      for (const socket of sockets.clients) socket.terminate();
    },
  };
}

/** Where other processes reach this server. If it listens on all addresses, they use the machine's name. */
function ownAddress(server: Server): string {
  const { address, port } = server.address() as AddressInfo;
  const isAny = address === "::" || address === "0.0.0.0";
  return `ws://${isAny ? hostname() : isIPv6(address) ? `[${address}]` : address}:${port}`;
}
