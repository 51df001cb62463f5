/** Keeps connections that send or ask for too much from delaying all others. */
import type { IncomingMessage, Server } from "node:http";
import type { Socket } from "node:net";
import type { CallerOf } from "./callers.ts";
import { inSlices } from "./later.ts";
import { SlowCallers } from "./slow-callers.ts";

/** How many connections may be open without a request. */
const MAX_IDLE = 5000;
/** Requests on one connection that aren't answered yet. Browsers and proxies send one at a time. */
const MAX_PIPELINED = 3;
/**
 * Every piece takes time, however small it is. So this is how many a connection or a body may send, and how many bytes
 * they must have on average above that.
 */
const MAX_PIECES = 64;
const MIN_PIECE_BYTES = 64;
/** How much is parsed before checking whether the connection has been closed. Each next part is twice as long. */
const FIRST_PART_BYTES = 1024;
/** How many bytes may wait to be parsed. Node reads as much again. */
const MAX_UNREAD_BYTES = 8 * 1024 * 1024;

const parseLater = inSlices(0.25);
const unread = new SlowCallers(MAX_UNREAD_BYTES);

/** Returns a function that counts a piece, and tells whether there have been too many tiny ones. */
function tinyPieces(): (bytes: number) => boolean {
  let pieces = 0;
  let total = 0;
  return (bytes) => {
    total += bytes;
    return ++pieces > MAX_PIECES && total < pieces * MIN_PIECE_BYTES;
  };
}

/**
 * Parses what arrives, and handles the requests in it, in turn for all connections. Otherwise hundreds of requests at
 * once would block the process, which also accepts new connections only in between.
 */
function readInTurn(socket: Socket, caller: string): void {
  const [parse] = socket.listeners("data") as [(bytes: Buffer) => void];
  const areTiny = tinyPieces();
  const read = (bytes: Buffer) => {
    if (areTiny(bytes.length)) socket.destroy();
    socket.pause();
    const release = unread.hold(caller, socket, bytes.length);
    parseLater(() => {
      release();
      socket.resume(); // before parsing, since Node may pause it again
      for (let start = 0, size = FIRST_PART_BYTES; start < bytes.length && !socket.destroyed; size *= 2) {
        if (socket.listeners("data").includes(parse)) parse(bytes.subarray(start, start + size));
        else socket.destroy(); // it has become a WebSocket, and its page has sent something too early
        start += size;
      }
    });
  };
  socket.off("data", parse);
  // With this property, Node can remove the listener when the connection becomes a WebSocket.
  socket.on("data", Object.assign(read, { listener: parse }));
}

/** Disconnects callers who send a body without a declared length in thousands of tiny pieces. */
function refuseTinyPieces(request: IncomingMessage): void {
  if (!request.headers["transfer-encoding"]) return;
  const push = request.push.bind(request);
  const areTiny = tinyPieces();
  request.push = (piece: Buffer | null) => {
    if (areTiny(piece?.length ?? 0)) request.socket.destroy();
    return !request.socket.destroyed && push(piece);
  };
}

/**
 * Closes connections that send requests without waiting for the responses, and the oldest of those without a request
 * when there are too many.
 */
export function limitConnections(server: Server, callerOf: CallerOf): void {
  const idle = new SlowCallers(MAX_IDLE);
  const releases = new WeakMap<Socket, () => void>();
  const unanswered = new WeakMap<Socket, number>();
  const count = (socket: Socket, change: number) => {
    const total = (unanswered.get(socket) ?? 0) + change;
    unanswered.set(socket, total);
    releases.get(socket)?.();
    if (total === 0 && !socket.destroyed) releases.set(socket, idle.hold(callerOf({ socket, headers: {} }), socket, 1));
    if (total > MAX_PIPELINED) socket.destroy();
  };
  server.on("connection", (socket: Socket) => {
    readInTurn(socket, callerOf({ socket, headers: {} }));
    count(socket, 0);
    socket.once("close", () => releases.get(socket)?.());
  });
  server.prependListener("request", (request, response) => {
    const { socket } = request;
    refuseTinyPieces(request);
    count(socket, 1);
    response.once("close", () => count(socket, -1));
  });
  server.on("upgrade", ({ socket }) => releases.get(socket)?.());
}
