/** The WebSockets of all pages: signs them in, and passes their messages to the chat and the rooms. */
import type { IncomingMessage, Server } from "node:http";
import { type AddressInfo, isIPv6 } from "node:net";
import { hostname } from "node:os";
import type { Duplex } from "node:stream";
import { WebSocket, WebSocketServer } from "ws";
import {
  type ChatLine,
  LINE_LOST,
  type MessageOf,
  type PageMessage,
  type ServiceMessage,
} from "../app/game/core/online-messages.ts";
import type { Accounts } from "./accounts.ts";
import { Chat } from "./chat.ts";
import type { ClientOf } from "./clients.ts";
import type { Broadcast, Cluster } from "./cluster.ts";
import type { Leases } from "./leases.ts";
import { Page } from "./page.ts";
import { RateLimit } from "./rate-limit.ts";
import type { Results } from "./rooms/results.ts";
import { type Connection, MAX_LISTED, Rooms, sendRoomNotFound } from "./rooms/rooms.ts";
import { Refusal } from "./router.ts";
import { hashSecret } from "./secrets.ts";

/** Twice the longest list of world events. */
const MAX_MESSAGE_BYTES = 8 * 1024;
/** What a pilot may send in a second, over all of their pages. A busy fight takes 15 KB in 30 messages. */
const MAX_BYTES_PER_SECOND = 64 * 1024;
/** A shorter message counts as this long, because handling it takes time, too. */
const MIN_BYTES = 300;
/** Sockets that a client may have open. A school or a whole mobile network may be behind a single address. */
const MAX_SOCKETS = 1500;
/** Pages that one pilot may have open. */
const MAX_PAGES = 10;
/** Codes of rooms that don't exist: how many a pilot may try in a minute. */
const MAX_WRONG_CODES = 10;
/** How often pages are checked, and how long a new one may take to sign in. */
const CHECK_MS = 15_000;
/** The browser in which a pilot has just signed in closes its own old sockets within this time. */
const SIGN_IN_MS = 2000;

/** WebSocket close codes. */
const TRY_AGAIN_LATER = 1013;
const CONNECTION_LOST = 1006;

export interface SocketOptions {
  accounts: Accounts;
  leases: Leases;
  results: Results;
  clientOf: ClientOf;
  /** Signs the reconnect tokens. */
  key: string;
  /** Only if the service runs in several processes. */
  cluster?: Cluster;
  bossHull?: number;
  /** The time between two checks of the open pages; tests shorten it. */
  checkMs?: number;
}

export type Sockets = Awaited<ReturnType<typeof createSockets>>;

export async function createSockets(options: SocketOptions) {
  const { accounts, leases, results, clientOf, key, cluster, bossHull, checkMs = CHECK_MS } = options;
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_MESSAGE_BYTES });
  const pages = new Set<Page>();
  const rooms = new Rooms(key, results, bossHull);
  const chat = new Chat((line) => broadcast({ chat: line }));
  const traffic = new RateLimit(MAX_BYTES_PER_SECOND, 1000);
  const wrongCodes = new RateLimit(MAX_WRONG_CODES, 60_000);
  const checking = setInterval(() => {
    for (const page of pages) page.check();
  }, checkMs);

  /** The pages that are connected to this process, not through another one. */
  const signedInPages = () => [...pages].filter(({ token }) => token !== "");
  const pagesOf = (id: string) => signedInPages().filter(({ pilot }) => pilot.id === id);

  /** Passes a broadcast on to the pages of this process. */
  function deliver({ chat: line, signIn }: Broadcast): void {
    for (const page of signIn ? pagesOf(signIn.id) : []) {
      if (page.isSignedOut || page.token === signIn?.token) continue;
      page.isSignedOut = true;
      setTimeout(() => page.signOut(), SIGN_IN_MS);
    }
    if (line) sendChatLine(line);
  }

  function sendChatLine(line: ChatLine): void {
    chat.add(line);
    const text = JSON.stringify({ type: "global-chat", message: line } satisfies ServiceMessage);
    for (const page of signedInPages()) page.send(text);
  }

  function broadcast(content: Broadcast): void {
    cluster?.send(content);
    deliver(content);
  }

  async function signIn(page: Page, message: MessageOf<PageMessage, "chat-connect">): Promise<void> {
    if (page.pilot.id) return;
    const { accountToken: token, gameSessionId = "" } = message;
    let pilot: Connection["pilot"];
    try {
      const { id, username } = await accounts.byToken(token);
      pilot = { id, name: username };
    } catch (error) {
      if (error instanceof Refusal && error.status === 401) page.signOut();
      else page.socket.close(TRY_AGAIN_LATER);
      return;
    }
    if (pagesOf(pilot.id).length >= MAX_PAGES) {
      page.socket.close(TRY_AGAIN_LATER);
      return;
    }
    page.pilot = pilot;
    page.token = hashSecret(token);
    page.sessionId = gameSessionId;
    broadcast({ signIn: { id: pilot.id, token: page.token } });
    page.send({ type: "chat-connected", accountId: pilot.id, name: pilot.name });
    page.send({ type: "global-chat-history", messages: chat.lines });
  }

  /** A pilot only flies with the squad on the page that holds their play lease. */
  async function startRun(page: Page, message: MessageOf<PageMessage, "ready">): Promise<void> {
    const ready = await leases.renew(page.pilot, message.gameSessionId, message.gameSessionToken).then(
      () => true,
      () => false,
    );
    rooms.receive(page, { ...message, ready }, Date.now());
  }

  async function joinRoom(page: Page, request: MessageOf<PageMessage, "join">): Promise<void> {
    page.relay?.close();
    page.relay = undefined;
    if (request.room && wrongCodes.countOf(page.pilot.id) >= MAX_WRONG_CODES) {
      sendRoomNotFound(page, request.room);
      return;
    }
    const isElsewhere = cluster && page.token && !rooms.canAnswer(page.pilot.id, request);
    const found = isElsewhere ? await cluster.findRoom(page.pilot, request) : request;
    if (found instanceof WebSocket) connectTo(found, page, request);
    else if (page.socket.readyState === WebSocket.OPEN && !rooms.join(page, found, Date.now())) {
      wrongCodes.allows(page.pilot.id);
    }
  }

  /** The room is in another process. All further messages are relayed to and from there. */
  function connectTo(relay: WebSocket, page: Page, request: MessageOf<PageMessage, "join">): void {
    if (page.socket.readyState !== WebSocket.OPEN) {
      relay.close();
      return;
    }
    rooms.disconnect(page, true, Date.now());
    page.relay = relay;
    relay.on("message", (frame: Buffer) => page.send(frame.toString()));
    relay.on("close", () => page.relay === relay && page.socket.terminate()); // the page reconnects by itself
    relay.send(JSON.stringify(request));
  }

  async function handle(page: Page, message: PageMessage): Promise<void> {
    if (page.socket.readyState !== WebSocket.OPEN || page.isSignedOut) return;
    if (message.type === "chat-connect") await signIn(page, message);
    else if (!page.pilot.id || message.type === "keepalive") return;
    else if (message.type === "chat") chat.say(page.pilot, message.text);
    else if (message.type === "join") await joinRoom(page, message);
    else if (page.relay) page.relay.send(JSON.stringify(message));
    else if (message.type === "ready" && message.ready) await startRun(page, message);
    else rooms.receive(page, message, Date.now());
  }

  /** A page that sends too much is read again a second later. Until then, the network makes it wait. */
  function limitTraffic({ socket, pilot, client }: Page, bytes: number): void {
    if (socket.isPaused || traffic.allows(pilot.id || client, Math.max(MIN_BYTES, bytes))) return;
    socket.pause();
    setTimeout(() => socket.resume(), 1000);
  }

  /** Handles a page's messages one after another, in the order in which they arrive. */
  function receive(page: Page, frame: Buffer): void {
    limitTraffic(page, frame.length);
    const message = page.reader.read(frame.toString(), Date.now());
    if (message) page.work = page.work.then(() => handle(page, message)).catch(console.error);
  }

  function serve(page: Page): void {
    const { socket } = page;
    pages.add(page);
    socket.on("message", (frame: Buffer) => receive(page, frame));
    socket.on("ping", (data) => limitTraffic(page, data.length));
    socket.on("close", (code) => {
      pages.delete(page);
      if (page.token && !isClosing) leases.socketClosed(page.pilot.id, page.sessionId).catch(console.error);
      const isLost = code === CONNECTION_LOST || code === LINE_LOST;
      rooms.disconnect(page, !isLost, Date.now());
      if (isLost) page.relay?.terminate();
      else page.relay?.close();
    });
    setTimeout(() => page.pilot.id || socket.terminate(), checkMs).unref();
  }

  function accept(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    sockets.handleUpgrade(request, stream, head, (socket) => {
      socket.on("error", () => {}); // "close" follows
      const relayed = cluster?.pilotOf(request);
      const page = new Page(socket, stream, relayed ? "" : clientOf(request));
      if (relayed) page.pilot = relayed;
      const open = [...pages].filter(({ client }) => client === page.client).length;
      if (relayed || open < MAX_SOCKETS) serve(page);
      else socket.close(TRY_AGAIN_LATER);
    });
  }

  let isClosing = false;
  accounts.onSignOut = (id) => broadcast({ signIn: { id, token: "" } });
  await cluster?.receive(deliver);
  const online = () => signedInPages().map(({ pilot }) => pilot.id);

  return {
    /** Ids of the accounts that have the game open. */
    online: (): ReadonlySet<string> => new Set([...online(), ...(cluster?.online ?? [])]),
    /** The rooms that anybody may join, as the page's list shows them. */
    async openRooms(): Promise<object[]> {
      if (cluster) return cluster.list();
      return rooms
        .entries()
        .flatMap(({ listed }) => listed || [])
        .slice(0, MAX_LISTED);
    },

    /** Accepts WebSockets at a server's root. Those that name a protocol belong to the development server. */
    attach(server: Server, address?: string): void {
      server.once("listening", () =>
        cluster?.open(address ?? ownAddress(server), { entries: () => rooms.entries(), online }),
      );
      server.on("upgrade", (request, socket, head) => {
        const [path] = (request.url ?? "").split("?", 1);
        if (path === "/" && !request.headers["sec-websocket-protocol"]) {
          accept(request, socket, head);
        } else if (server.listenerCount("upgrade") === 1) {
          socket.destroy();
        }
      });
    },

    closeSockets(): void {
      isClosing = true;
      clearInterval(checking);
      chat.stop();
      rooms.stop();
      for (const { socket } of pages) socket.terminate();
    },
  };
}

/** Where other processes reach this server. If it listens on all addresses, they use the machine's name. */
function ownAddress(server: Server): string {
  const { address, port } = server.address() as AddressInfo;
  const isAny = address === "::" || address === "0.0.0.0";
  return `ws://${isAny ? hostname() : isIPv6(address) ? `[${address}]` : address}:${port}`;
}
