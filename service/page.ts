/** One open page of the game: its socket, and the pilot who has signed in there. */
import type { Duplex } from "node:stream";
import type { WebSocket } from "ws";
import type { ServiceMessage } from "../app/game/core/online-messages.ts";
import { MessageReader } from "./rooms/messages.ts";
import type { Connection } from "./rooms/rooms.ts";

/** A page that leaves more than this unread has lost the connection, or doesn't read. It is a minute of a busy fight. */
const MAX_UNREAD_BYTES = 1024 * 1024;

/** Writing to the network takes longer than all the rest, so messages are collected for this long and written together. */
const WRITE_DELAY_MS = 20;

/** The WebSocket close code for a violated policy. */
const POLICY_VIOLATION = 1008;

export class Page implements Connection {
  /** Empty until the page has signed in. */
  pilot = { id: "", name: "" };
  /** The hash of the account's token. Empty if this is another process of the service, speaking for a page of its own. */
  token = "";
  /** Which page it is, as in its requests for the play lease. Older pages don't say that. */
  sessionId = "";
  /** The token is no longer valid. What the page still sends is ignored. */
  isSignedOut = false;
  /** While the pilot's room is in another process: the connection to that process. */
  relay: WebSocket | undefined;
  /** Resolves when all messages that have arrived so far are handled. */
  work: Promise<void> = Promise.resolve();
  readonly reader = new MessageReader();
  /** The page has sent something since the last ping. */
  #isHeard = true;

  constructor(
    readonly socket: WebSocket,
    /** The network connection under the socket. */
    readonly stream: Duplex,
    /** Who has opened the socket, as in `clients.ts`. */
    readonly client: string,
  ) {
    for (const event of ["message", "pong"]) {
      socket.on(event, () => {
        this.#isHeard = true;
      });
    }
  }

  /** Disconnects the page if it is gone or doesn't read, or if the process with its room doesn't. */
  check(): void {
    const unread = Math.max(this.socket.bufferedAmount, this.relay?.bufferedAmount ?? 0);
    if (!this.#isHeard || unread > MAX_UNREAD_BYTES) {
      this.socket.terminate();
      return;
    }
    this.#isHeard = false;
    this.socket.ping(); // browsers answer by themselves
  }

  send(message: ServiceMessage | string): void {
    if (this.stream.writableCorked === 0) {
      this.stream.cork();
      setTimeout(() => this.stream.uncork(), WRITE_DELAY_MS);
    }
    this.socket.send(typeof message === "string" ? message : JSON.stringify(message));
  }

  /** The account's token is no longer valid. The page asks its pilot to log in again. */
  signOut(): void {
    this.send({ type: "error", code: "authentication-required", message: "Please log in again to play online." });
    this.socket.close(POLICY_VIOLATION);
  }
}
