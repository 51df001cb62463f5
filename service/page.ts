/** The socket of one page: limits what it may send, and sends messages to it. */
import type { Duplex } from "node:stream";
import { WebSocket } from "ws";
import type { PageMessage, ServiceMessage } from "../app/game/core/online-messages.ts";
import { MessageReader } from "./rooms/messages.ts";
import type { Connection } from "./rooms/rooms.ts";

/** What a page may send in a minute. Each frame counts as some bytes more, because short frames cost time, too. */
const MOST_BYTES = 8 * 1024 * 1024;
const FRAME_OVERHEAD = 400;
/** The most that may wait for a page that doesn't read: about twenty seconds of a busy squad. */
const MOST_UNREAD_BYTES = 256 * 1024;
/** Each write to the network is expensive, so messages are collected for this long and written together. */
const WRITE_DELAY_MS = 15;

/** The WebSocket close code for a violated policy. */
export const POLICY_VIOLATION = 1008;

export class Page implements Connection {
  /** Empty until the page has signed in. */
  pilot = { id: "", name: "" };
  /** The hash of the account's token. Empty if this is another process of the service, speaking for a page of its own. */
  token = "";
  /** The page has sent something since the last ping. */
  isAlive = true;
  /** Messages that arrive while an earlier one is still being handled; `undefined` otherwise. */
  queue: PageMessage[] | undefined;
  /** While the pilot's room is in another process: the connection to that process. */
  relay: WebSocket | undefined;
  readonly #reader = new MessageReader();
  #minute = 0;
  #bytes = 0;

  constructor(
    readonly socket: WebSocket,
    /** The network stream under the socket. */
    readonly stream: Duplex,
  ) {}

  /** Returns `undefined` for a frame that is dropped. */
  read(frame: Buffer, now: number): PageMessage | undefined {
    this.isAlive = true;
    const minute = Math.floor(now / 60_000);
    if (minute !== this.#minute) this.#bytes = 0;
    this.#minute = minute;
    this.#bytes += frame.length + FRAME_OVERHEAD;
    if (this.#bytes <= MOST_BYTES) return this.#reader.read(frame.toString(), now);
    this.socket.terminate();
    return undefined;
  }

  send(message: ServiceMessage | Buffer): void {
    if (this.socket.readyState !== WebSocket.OPEN) return;
    if (!this.stream.writableCorked) {
      this.stream.cork();
      setTimeout(() => this.stream.uncork(), WRITE_DELAY_MS);
    }
    this.socket.send(Buffer.isBuffer(message) ? message : JSON.stringify(message), { binary: false });
    if (this.socket.bufferedAmount > MOST_UNREAD_BYTES) this.socket.terminate();
  }

  /** The account's token is no longer valid. The page asks its pilot to log in again. */
  signOut(): void {
    this.send({ type: "error", code: "authentication-required", message: "Please log in again to play online." });
    this.socket.close(POLICY_VIOLATION);
  }
}
