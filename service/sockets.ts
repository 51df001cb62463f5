/**
 * The pages' sockets: who is on the line, what is let in, and what goes out. A
 * page that floods, keeps silent or does not read is cut off before others notice.
 */
import type { Server } from "node:http";
import type { Duplex } from "node:stream";
import { WebSocket, WebSocketServer } from "ws";
import type { Accounts } from "./accounts.ts";
import { Chat } from "./chat.ts";
import type { Leases } from "./leases.ts";
import { type Message, Reading } from "./rooms/messages.ts";
import type { Results } from "./rooms/results.ts";
import { type Line, Rooms } from "./rooms/rooms.ts";
import { Refusal } from "./router.ts";

const MOST_FRAME_BYTES = 16 * 1024;
/** What a page may send in a minute. Each frame counts as longer than it is: short ones are work, too. */
const MOST_BYTES = 8 * 1024 * 1024;
const FRAME_COST = 400;
/** What may wait for a page that does not read: some twenty seconds of a busy squad. */
const MOST_UNREAD_BYTES = 256 * 1024;
/** Writing is what costs most, so what a page is told within so many ms leaves together. */
const GATHER_MS = 15;
/** Pages answer in every round by themselves; who has not is gone. */
const ROUND_MS = 15_000;
/** Pages that one pilot may have open. */
const MOST_PAGES = 10;
/** The browser of a new sign-in closes its own old sockets within that time. */
const SIGN_IN_MS = 2000;

/** Close codes: what the page has done; the service's own trouble. */
const REFUSED = 1008;
const TRY_LATER = 1013;
/** The line broke: nobody said good-bye. */
const BROKEN = 1006;

export interface SocketOptions {
  accounts: Accounts;
  leases: Leases;
  results: Results;
  /** Signs the tickets back into a room. */
  key: string;
}

class Page implements Line {
  pilot = { id: "", name: "" };
  token = "";
  isHeard = true;
  /** Messages that came while the service was looking something up for this page. */
  waiting: Message[] | undefined;
  readonly #reading = new Reading();
  #minute = 0;
  #bytes = 0;

  constructor(
    readonly socket: WebSocket,
    /** What the socket writes to. */
    readonly stream: Duplex,
  ) {}

  /** `undefined` for what is not let in. */
  read(frame: Buffer, now: number): Message | undefined {
    this.isHeard = true;
    const minute = Math.floor(now / 60_000);
    if (minute !== this.#minute) this.#bytes = 0;
    this.#minute = minute;
    this.#bytes += frame.length + FRAME_COST;
    if (this.#bytes <= MOST_BYTES) return this.#reading.read(frame.toString(), now);
    this.socket.terminate();
    return undefined;
  }

  /** Takes a message, or one that is written already. */
  send(message: object | Buffer): void {
    if (this.socket.readyState !== WebSocket.OPEN) return;
    if (!this.stream.writableCorked) {
      this.stream.cork();
      setTimeout(() => this.stream.uncork(), GATHER_MS);
    }
    this.socket.send(Buffer.isBuffer(message) ? message : JSON.stringify(message), { binary: false });
    if (this.socket.bufferedAmount > MOST_UNREAD_BYTES) this.socket.terminate();
  }

  /** The account is signed in elsewhere, or nowhere: the page asks its pilot to sign in. */
  signOut(): void {
    this.send({ type: "error", code: "authentication-required", message: "Please log in again to play online." });
    this.socket.close(REFUSED);
  }
}

export function createSockets({ accounts, leases, results, key }: SocketOptions) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MOST_FRAME_BYTES });
  const rooms = new Rooms(key, results);
  const chat = new Chat();
  /** Those that are signed in. */
  const pages = new Set<Page>();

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
    const others = [...pages].filter((other) => other.pilot.id === pilot.id);
    if (others.length >= MOST_PAGES) others[0]?.socket.close(REFUSED);
    for (const other of others) if (other.token !== token) setTimeout(() => other.signOut(), SIGN_IN_MS);
    Object.assign(page, { pilot, token });
    pages.add(page);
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

  /** Does what a message asks for; a promise while that needs the service's data. */
  function follow(page: Page, message: Message): Promise<void> | undefined {
    const now = Date.now();
    if (message.type === "chat-connect") return signIn(page, message.accountToken);
    if (!page.pilot.id) {
      page.socket.close(REFUSED);
    } else if (message.type === "chat") {
      if (!message.text) return;
      const frame = Buffer.from(
        JSON.stringify({ type: "global-chat", message: chat.add(page.pilot, message.text, now) }),
      );
      for (const other of pages) other.send(frame);
    } else if (message.type === "join") {
      rooms.join(page, message, now);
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

  function serve(socket: WebSocket, stream: Duplex): void {
    const page = new Page(socket, stream);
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
    });
    const round = setInterval(() => {
      if (!page.isHeard || !page.pilot.id) return socket.terminate();
      page.isHeard = false;
      socket.ping();
    }, ROUND_MS);
  }

  return {
    rooms,
    /** Pilots who have the game open, by their accounts. */
    online: (): ReadonlySet<string> => new Set([...pages].map(({ pilot }) => pilot.id)),

    /** Takes a server's sockets at its root. Those that name a protocol are the development server's own. */
    attach(server: Server): void {
      server.on("upgrade", (request, socket, head) => {
        const [path] = (request.url ?? "").split("?", 1);
        if (path === "/" && !request.headers["sec-websocket-protocol"]) {
          sockets.handleUpgrade(request, socket, head, (opened) => serve(opened, socket));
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
