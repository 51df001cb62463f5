/** The line to one page: what is let in, and what goes out. */
import type { Duplex } from "node:stream";
import { WebSocket } from "ws";
import { type Message, Reading } from "./rooms/messages.ts";
import type { Line } from "./rooms/rooms.ts";

/** What a page may send in a minute. Each frame counts as longer than it is: short ones are work, too. */
const MOST_BYTES = 8 * 1024 * 1024;
const FRAME_COST = 400;
/** What may wait for a page that does not read: some twenty seconds of a busy squad. */
const MOST_UNREAD_BYTES = 256 * 1024;
/** Writing is what costs most, so what a page is told within so many ms leaves together. */
const GATHER_MS = 15;

/** The close code for a page that may not do what it does. */
export const REFUSED = 1008;

export class Page implements Line {
  pilot = { id: "", name: "" };
  /** The hash of what it has signed in with; empty when another process speaks for it. */
  token = "";
  isHeard = true;
  /** Messages that came while the service was looking something up for this page. */
  waiting: Message[] | undefined;
  /** Leads into another process, while the pilot is in a room there. */
  passage: WebSocket | undefined;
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
