/** The WebSockets of all pages: signs them in, and passes their messages to the chat and the rooms. */
import type { IncomingMessage, Server } from "node:http";
import { type AddressInfo, isIPv6, type Socket } from "node:net";
import { hostname } from "node:os";
import { setTimeout as sleep } from "node:timers/promises";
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
import { FairQueue } from "./fair-queue.ts";
import type { Leases } from "./leases.ts";
import { OpenSockets } from "./open-sockets.ts";
import { load, MAX_FRAME_BYTES, Page, POLICY_VIOLATION, pilotLimits, processLimits, type SendLimits } from "./page.ts";
import { RateLimit } from "./rate-limit.ts";
import type { Results } from "./rooms/results.ts";
import { type Connection, MAX_LISTED, Rooms, sendRoomNotFound } from "./rooms/rooms.ts";
import { Refusal } from "./router.ts";
import { hashSecret } from "./secrets.ts";
import { textFrame } from "./text-frame.ts";

/** Pages that one pilot may have open. */
const MAX_PAGES = 10;
/** How many pages receive a line of the chat at once, and the pause before the next ones do. */
const PAGES_PER_TURN = 100;
const PAUSE_MS = { normal: 4, overloaded: 20 };
/** How many database queries all sockets may have at work. Clients take turns, so that saves hardly wait for them. */
const MAX_QUERIES = 8;
/** How long a pilot's limits are remembered after their last page has closed. */
const REMEMBERED_MS = 60_000;
/** Codes of rooms that don't exist: how many a pilot may try in a minute, and how many all pilots of one client. */
const MAX_WRONG_CODES = { pilot: 10, client: 100 };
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
  /** The time between two checks of the open sockets; tests shorten it. */
  checkMs?: number;
}

/** A pilot who has the game open. */
interface OnlinePilot {
  pages: Set<Page>;
  /** Of all these pages together. */
  limits: SendLimits;
}

export type Sockets = Awaited<ReturnType<typeof createSockets>>;

export async function createSockets(options: SocketOptions) {
  const { accounts, leases, results, clientOf, key, cluster, bossHull, checkMs } = options;
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_FRAME_BYTES });
  const open = new OpenSockets(checkMs);
  const queries = new FairQueue(MAX_QUERIES);
  const rooms = new Rooms(key, results, bossHull);
  const chat = new Chat((line) => broadcast({ chat: line }));
  const wrongCodes = new RateLimit(Number.POSITIVE_INFINITY, 60_000);
  const pilots = new Map<string, OnlinePilot>();
  let isClosing = false;

  function* signedInPages(): Iterable<Page> {
    for (const { pages } of pilots.values()) yield* pages;
  }

  /** Sends a line of the chat to all pages, a few at a time: thousands at once would delay the squads. */
  async function sendChatLine(line: ChatLine): Promise<void> {
    chat.add(line);
    const message: ServiceMessage = { type: "global-chat", message: line };
    const frame = textFrame(JSON.stringify(message)); // once for all pages
    const pages = [...signedInPages()];
    while (pages.length > 0) {
      for (const page of pages.splice(-PAGES_PER_TURN)) page.send(frame);
      await sleep(load.isHigh ? PAUSE_MS.overloaded : PAUSE_MS.normal);
    }
  }

  /** Passes a broadcast on to the pages of this process. */
  async function deliver({ chat: line, signIn }: Broadcast): Promise<void> {
    for (const page of pilots.get(signIn?.id ?? "")?.pages ?? []) {
      if (page.isSignedOut || page.token === signIn?.token) continue;
      page.isSignedOut = true;
      setTimeout(() => page.signOut(), SIGN_IN_MS);
    }
    if (line) await sendChatLine(line);
  }

  function broadcast(content: Broadcast): Promise<void> {
    cluster?.send(content);
    return deliver(content);
  }

  async function signIn(page: Page, token: string): Promise<void> {
    if (page.pilot.id) return;
    let pilot: Connection["pilot"];
    try {
      const { id, username } = await queries.run(page.client, () => accounts.byToken(token));
      pilot = { id, name: username };
    } catch (error) {
      if (error instanceof Refusal && error.status === 401) page.signOut();
      else page.close(TRY_AGAIN_LATER);
      return;
    }
    if (page.socket.readyState !== WebSocket.OPEN) return;
    const online = pilots.get(pilot.id) ?? { pages: new Set(), limits: pilotLimits() };
    if (online.pages.size >= MAX_PAGES) return page.close(TRY_AGAIN_LATER);
    pilots.set(pilot.id, online);
    online.pages.add(page);
    page.pilot = pilot;
    page.limits = online.limits;
    page.token = hashSecret(token);
    leases.socketOpened(pilot.id);
    broadcast({ signIn: { id: pilot.id, token: page.token } });
    page.send({ type: "chat-connected", accountId: pilot.id, name: pilot.name });
    page.send({ type: "global-chat-history", messages: chat.lines });
  }

  function removePage(page: Page): void {
    open.remove(page);
    const { id } = page.pilot;
    const pages = pilots.get(id)?.pages;
    if (pages?.delete(page) && !isClosing) queries.run(page.client, () => leases.socketClosed(id)).catch(() => {});
    const forget = () => pilots.get(id)?.pages.size === 0 && pilots.delete(id);
    if (pages?.size === 0) setTimeout(forget, REMEMBERED_MS).unref();
  }

  /** A pilot only flies with the squad on the page that holds their play lease. */
  async function startRun(page: Page, message: MessageOf<PageMessage, "ready">): Promise<void> {
    const { gameSessionId, gameSessionToken } = message;
    const renewal = queries.run(page.client, () => leases.renew(page.pilot, gameSessionId, gameSessionToken));
    const ready = await renewal.then(
      () => true,
      () => false,
    );
    rooms.receive(page, { ...message, ready }, Date.now());
  }

  function join(page: Page, request: MessageOf<PageMessage, "join">): void {
    if (rooms.join(page, request, Date.now())) return;
    wrongCodes.allows(page.pilot.id);
    wrongCodes.allows(page.client);
  }

  /** A pilot without wrong codes can always try one, even if others at the same address have used up its limit. */
  function hasGuessedCodes({ pilot, client }: Page): boolean {
    const own = wrongCodes.countOf(pilot.id);
    return own >= MAX_WRONG_CODES.pilot || (own > 0 && wrongCodes.countOf(client) >= MAX_WRONG_CODES.client);
  }

  /** Joins a room that may be in another process. In that case all further messages are relayed to and from there. */
  async function joinInCluster(cluster: Cluster, page: Page, request: MessageOf<PageMessage, "join">): Promise<void> {
    const found = await cluster.findRoom(page.pilot, request);
    const isGone = page.socket.readyState !== WebSocket.OPEN;
    if (!(found instanceof WebSocket)) return isGone ? undefined : join(page, found);
    if (isGone) return found.close();
    rooms.disconnect(page, true, Date.now());
    page.relay = found;
    found.on("message", (frame: Buffer) => page.send(textFrame(frame)));
    found.on("close", () => page.relay === found && page.socket.terminate()); // the page reconnects by itself
    found.send(JSON.stringify(request));
  }

  /** Returns a promise if handling the message takes a while. */
  function handle(page: Page, message: PageMessage): Promise<void> | undefined {
    const now = Date.now();
    if (message.type === "chat-connect") return signIn(page, message.accountToken);
    if (!page.pilot.id) {
      page.close(POLICY_VIOLATION);
      return;
    }
    switch (message.type) {
      case "keepalive":
        return;
      case "chat":
        chat.say(page.pilot, page.client, message.text);
        return;
      case "join":
        page.relay?.close();
        page.relay = undefined;
        if (message.room && hasGuessedCodes(page)) {
          sendRoomNotFound(page, message.room);
          return;
        }
        if (cluster && page.token && !rooms.canAnswer(page.pilot.id, message)) {
          return joinInCluster(cluster, page, message);
        }
        join(page, message);
        return;
    }
    if (page.relay) page.relay.send(JSON.stringify(message));
    else if (message.type === "ready" && message.ready) return startRun(page, message);
    else rooms.receive(page, message, now);
  }

  /** Handles a page's messages one after another, in the order in which they arrive. */
  function receive(page: Page, message: PageMessage): void {
    if (page.socket.readyState !== WebSocket.OPEN || page.isSignedOut) return;
    if (page.queue) {
      page.queue.push(message);
      return;
    }
    const work = handle(page, message);
    if (!work) return;
    page.queue = [];
    page.hold(work);
    work.catch(console.error).finally(() => {
      const queue = page.queue ?? [];
      page.queue = undefined;
      for (const next of queue) receive(page, next);
    });
  }

  function serve(socket: WebSocket, page: Page): void {
    open.add(page);
    const read = (frame: Buffer | string) => {
      if (socket.readyState !== WebSocket.OPEN) return;
      const message = page.read(frame);
      if (message) receive(page, message);
      else if (!page.pilot.id) page.reject(); // pages start with a valid message
    };
    socket.on("message", (frame: Buffer | string) => read(frame));
    socket.on("error", () => {}); // "close" follows
    socket.on("close", (code) => {
      removePage(page);
      const isLost = code === CONNECTION_LOST || code === LINE_LOST;
      rooms.disconnect(page, !isLost, Date.now());
      if (isLost) page.relay?.terminate();
      else page.relay?.close();
    });
  }

  /** Accepts a socket, or refuses it before any work has been done for it. */
  function upgrade(request: IncomingMessage, stream: Socket, head: Buffer): void {
    const relayed = cluster?.pilotOf(request);
    const client = relayed ? "" : clientOf(request);
    if (!relayed && !open.accepts(client)) {
      open.refuse(stream);
      return;
    }
    sockets.handleUpgrade(request, stream, head, (socket) => {
      const page = new Page(socket, stream, client);
      serve(socket, page);
      if (!relayed) return;
      page.pilot = relayed;
      page.limits = processLimits();
    });
  }

  accounts.onSignOut = (id) => broadcast({ signIn: { id, token: "" } });
  await cluster?.receive(deliver);
  const online = () => [...pilots].flatMap(([id, { pages }]) => (pages.size > 0 ? id : []));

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
          upgrade(request, socket as Socket, head);
        } else if (server.listenerCount("upgrade") === 1) {
          socket.destroy();
        }
      });
    },

    closeSockets(): void {
      isClosing = true;
      rooms.stop();
      open.closeAll();
    },
  };
}

/** Where other processes reach this server. If it listens on all addresses, they use the machine's name. */
function ownAddress(server: Server): string {
  const { address, port } = server.address() as AddressInfo;
  const isAny = address === "::" || address === "0.0.0.0";
  return `ws://${isAny ? hostname() : isIPv6(address) ? `[${address}]` : address}:${port}`;
}
