/** The socket of one page: slows it down if it sends too much, notices when it is gone, and sends messages to it. */
import type { Socket } from "node:net";
import { WebSocket } from "ws";
import type { PageMessage, ServiceMessage } from "../app/game/core/online-messages.ts";
import { Allowance } from "./allowance.ts";
import { REFUSAL_DELAY_MS } from "./refusal.ts";
import { MessageReader } from "./rooms/messages.ts";
import type { Connection } from "./rooms/rooms.ts";
import { textFrame } from "./text-frame.ts";

/** Twice the longest list of world events. */
export const MAX_FRAME_BYTES = 8 * 1024;
/** Each frame counts as some bytes more, because short frames cost time, too. */
const FRAME_OVERHEAD = 300;
/** An invalid message counts as this many extra bytes. Real pages never send one. */
const USELESS_BYTES = 16 * 1024;
/** Joining a room counts as this many: the service has to look for one, and to tell everybody in it. */
const JOIN_BYTES = 12 * 1024;
/** While the process is overloaded, each byte counts as this many. That still leaves enough for a fight. */
const BUSY_FACTOR = 3;
/** A page that would have to pause for longer has sent thousands of frames at once, and is disconnected instead. */
const MAX_REST_MS = 6000;
/** Each write to the network is expensive, so messages are collected for this long and written together. */
const WRITE_DELAY_MS = 20;
/** Checks run once a second. A silent page gets a ping every so many checks. */
const PING_CHECKS = 15;
const MAX_SIGN_IN_CHECKS = 10;
/** A page that has read none of its waiting data for this many checks is disconnected. */
const MAX_UNREAD_CHECKS = 15;
const CLOSE_MS = 2000;
/** How much may wait to be sent to the process that has the pilot's room. */
const MAX_RELAYED_BYTES = 1024 * 1024;

/** The WebSocket close code for a violated policy. */
export const POLICY_VIOLATION = 1008;

/** Limits what one sender may send. Signed-in pages of the same pilot share these. */
export interface SendLimits {
  /** Bytes, with the overhead. */
  traffic: Allowance;
  reader: MessageReader;
}

/** Before it has signed in, a page has no reason to send more than a few messages. */
export const newcomerLimits = (): SendLimits => ({
  traffic: new Allowance(4 * 1024, 16 * 1024),
  reader: new MessageReader(),
});
/** A fight takes about 15 KB a second. After a short interruption, several seconds of it arrive at once. */
export const pilotLimits = (): SendLimits => ({
  traffic: new Allowance(64 * 1024, 128 * 1024),
  reader: new MessageReader(),
});
/** Another process of the service has already limited what its pages send. */
export const processLimits = (): SendLimits => ({
  traffic: new Allowance(Number.MAX_SAFE_INTEGER, Number.MAX_SAFE_INTEGER),
  reader: new MessageReader(),
});

/** Whether the process is overloaded. The pages that send the most are then slowed down. */
export const load = { isHigh: false };

export class Page implements Connection {
  /** Empty until the page has signed in. */
  pilot = { id: "", name: "" };
  /** The hash of the account's token. Empty if this is another process of the service, speaking for a page of its own. */
  token = "";
  /** The token is no longer valid. What the page still sends is ignored. */
  isSignedOut = false;
  limits = newcomerLimits();
  /** Messages that arrive while an earlier one is still being handled; `undefined` otherwise. */
  queue: PageMessage[] | undefined;
  /** While the pilot's room is in another process: the connection to that process. */
  relay: WebSocket | undefined;
  #checks = 0;
  #unreadChecks = 0;
  #bytesRead = 0;
  /** The page has sent something since the last ping. */
  #isHeard = true;
  /** Reasons why nothing is read from the page right now. */
  #holds = 0;
  /** Frames that will be written together. */
  #unsent: Buffer[] = [];
  constructor(
    readonly socket: WebSocket,
    /** The network stream under the socket. */
    readonly stream: Socket,
    /** Who has opened the socket, as in `clients.ts`. */
    readonly client: string,
  ) {
    this.#countFrames();
  }

  /** Counts what arrives, also pings, which real pages never send. */
  #countFrames(): void {
    const count = (data: Buffer) => {
      this.#isHeard = true;
      this.#charge(data.length + FRAME_OVERHEAD);
    };
    for (const event of ["message", "ping", "pong"]) this.socket.on(event, count);
  }

  /** Slows the page down if it has sent too much. Returns false if it had to be disconnected. */
  #charge(bytes: number): boolean {
    const rest = this.limits.traffic.take(load.isHigh ? bytes * BUSY_FACTOR : bytes);
    if (rest > MAX_REST_MS) this.reject();
    else if (rest > 0) this.hold(new Promise((resolve) => setTimeout(resolve, rest)));
    return rest <= MAX_REST_MS;
  }

  /** Stops reading from the page until the promise settles. Meanwhile the network makes the page wait. */
  hold(reason: Promise<unknown>): void {
    if (this.#holds++ === 0) this.socket.pause();
    const release = () => {
      this.#isHeard = true;
      if (--this.#holds === 0) this.socket.resume();
    };
    reason.then(release, release);
  }

  /** Disconnects a page that sends what no real page does. It has to wait for that, or it would be back at once. */
  reject(): void {
    this.hold(new Promise(() => {}));
    setTimeout(() => this.socket.terminate(), REFUSAL_DELAY_MS).unref();
  }

  /** Returns `undefined` for a frame that is dropped. */
  read(frame: Buffer | string): PageMessage | undefined {
    const message = this.limits.reader.read(frame.toString(), Date.now());
    if (!message) this.#charge(USELESS_BYTES);
    else if (message.type === "join" && this.pilot.id) this.#charge(JOIN_BYTES); // the first one may come with the sign-in
    return message;
  }

  /**
   * Disconnects a page that is gone or doesn't read. It counts checks instead of seconds: otherwise all pages would
   * seem to be gone after the service itself has been suspended.
   */
  check(): void {
    const unread = this.stream.writableLength;
    const bytesRead = this.stream.bytesWritten - unread;
    this.#unreadChecks = unread === 0 || bytesRead > this.#bytesRead ? 0 : this.#unreadChecks + 1;
    this.#bytesRead = bytesRead;
    const isPingDue = ++this.#checks % PING_CHECKS === 0;
    const isGone = isPingDue && !this.#isHeard && this.#holds === 0;
    const isStuck = this.#unreadChecks > MAX_UNREAD_CHECKS || (this.relay?.bufferedAmount ?? 0) > MAX_RELAYED_BYTES;
    const isStranger = !this.pilot.id && this.#checks > MAX_SIGN_IN_CHECKS;
    if (isGone || isStuck || isStranger) {
      this.socket.terminate();
    } else if (isPingDue) {
      this.#isHeard = false;
      this.socket.ping(); // browsers answer by themselves
    }
  }

  send(message: ServiceMessage | Buffer): void {
    const frame = Buffer.isBuffer(message) ? message : textFrame(JSON.stringify(message));
    if (this.#unsent.push(frame) === 1) setTimeout(() => this.#write(), WRITE_DELAY_MS);
  }

  #write(): void {
    const frames = this.#unsent;
    this.#unsent = [];
    if (frames.length === 0 || this.socket.readyState !== WebSocket.OPEN) return;
    this.stream.write(frames.length === 1 ? (frames[0] as Buffer) : Buffer.concat(frames));
  }

  /** The account's token is no longer valid. The page asks its pilot to log in again. */
  signOut(): void {
    this.send({ type: "error", code: "authentication-required", message: "Please log in again to play online." });
    this.close(POLICY_VIOLATION);
  }

  close(code: number): void {
    this.#write();
    this.socket.close(code);
    setTimeout(() => this.socket.terminate(), CLOSE_MS).unref(); // if the page doesn't confirm it
  }
}
