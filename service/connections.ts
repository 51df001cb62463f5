/** Keeps connections that send or ask for too much from delaying all others. */
import type { IncomingMessage, Server, ServerResponse } from "node:http";
import type { Socket } from "node:net";
import type { CallerOf } from "./callers.ts";
import { inSlices } from "./later.ts";
import { SlowCallers } from "./slow-callers.ts";

/** How many connections may be open, not counting WebSockets. After a restart, thousands of pages open several each. */
const MAX_CONNECTIONS = 9000;
/** What a page has open. Callers with more lose theirs first when there are too many. */
const FEW_CONNECTIONS = 6;
/** Requests on one connection that aren't answered yet. Browsers and proxies send one at a time. */
const MAX_PIPELINED = 2;
/** Node ignores any further headers, also one with the length of the body. Browsers and proxies send about 30. */
const MAX_HEADERS = 100;
/**
 * Every piece of data takes time, no matter how small it is. A connection or a body may send this many of any size. If
 * it sends more, they must have at least this many bytes on average.
 */
const MAX_PIECES = 32;
const MIN_PIECE_BYTES = 64;
/** How much is parsed before checking whether the connection has been closed. Each next part is twice as long. */
const FIRST_PART_BYTES = 1024;
/**
 * Once a request has been answered, nobody needs the rest of its body, but the caller may only read the answer after
 * sending it all. So it is read slowly: each piece, of up to 64 KB, waits this long.
 */
const USELESS_PIECE_MS = 100;
/** How many bytes may wait to be parsed. Node may hold the same amount again in its own buffers. */
const MAX_UNREAD_BYTES = 8 * 1024 * 1024;

/**
 * Like `inSlices`, but callers with many connections wait apart, so that hundreds of them don't delay everybody else. In
 * a flood they soon have many, so this is checked again when it is their turn.
 */
function fewFirst(sliceMs: number): (work: () => void, caller: string, hasMany: () => boolean) => void {
  const few = inSlices(sliceMs);
  const many = inSlices(sliceMs);
  return (work, caller, hasMany) => {
    if (hasMany()) many(work, caller);
    else few(() => (hasMany() ? many(work, caller) : work()), caller);
  };
}

/** New connections wait here until HTTP starts for them. */
const startLater = fewFirst(0.25);

/** Calls `start` when it is a new connection's turn, or `close` if there are too many. */
export type NewConnections = (remoteAddress: string, start: () => void, close: () => void) => void;

interface Connection {
  socket: Socket;
  caller: string;
  unanswered: Set<ServerResponse>;
  /** The last request, if it was answered before all of its body had arrived. */
  answered?: IncomingMessage;
  /** Stops counting it. */
  release(): void;
}

/** New connections wait apart from those that have had a response, so that a flood of them can't delay open pages. */
const newQueue = { parseLater: fewFirst(0.5), unread: new SlowCallers(MAX_UNREAD_BYTES) };
const knownQueue = { parseLater: fewFirst(0.25), unread: new SlowCallers(MAX_UNREAD_BYTES) };

/**
 * Stops reading from a connection, and returns a function that goes on. `socket.pause()` alone isn't enough: Node would
 * read until its buffer is full, which takes 64 KB or thousands of single bytes.
 */
export function stopReading(socket: Socket): () => void {
  const { _handle: handle } = socket as Socket & { _handle?: { readStop?(): void; readStart?(): void } };
  socket.pause();
  queueMicrotask(() => !socket.destroyed && handle?.readStop?.()); // after Node has asked for the next piece
  return () => {
    socket.resume();
    if (!socket.destroyed) handle?.readStart?.();
  };
}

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
 * Parses what arrives, and handles the requests in it, in turn. Otherwise hundreds of requests at once would block the
 * process, which also accepts new connections only in between.
 */
function readInTurn(connection: Connection, isProxy: boolean, hasMany: () => boolean): void {
  const { socket, caller } = connection;
  const [parse] = socket.listeners("data") as [(bytes: Buffer) => void];
  const areTiny = tinyPieces();
  const read = (bytes: Buffer) => {
    if (areTiny(bytes.length)) socket.destroy();
    const readOn = stopReading(socket);
    const isNew = socket.bytesWritten === 0;
    const { parseLater, unread } = isNew ? newQueue : knownQueue;
    const release = unread.hold(caller, socket, bytes.length);
    const parseAll = () => {
      release();
      readOn(); // before parsing, since Node may pause it again
      for (let start = 0, size = FIRST_PART_BYTES; start < bytes.length && !socket.destroyed; size *= 2) {
        if ((socket as Socket & { _paused?: boolean })._paused) {
          socket.unshift(bytes.subarray(start)); // Node waits until responses have been sent, and fails if it gets more
          return;
        }
        if (socket.listeners("data").includes(parse)) parse(bytes.subarray(start, start + size));
        else socket.destroy(); // it has become a WebSocket, and its page has sent something too early
        start += size;
      }
    };
    // Open pages that share an address don't wait for each other.
    const takeTurn = () => (isProxy ? setImmediate(parseAll) : parseLater(parseAll, isNew ? caller : "", hasMany));
    if (connection.answered?.complete === false) setTimeout(takeTurn, USELESS_PIECE_MS);
    else takeTurn();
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

/** Ends a half-sent request without an error, which nobody needs. Thousands of errors at once would block the process. */
function forget(request: IncomingMessage): void {
  if (request.complete) return;
  request.removeAllListeners("error");
  request.destroy();
}

/**
 * Closes connections that send requests without waiting for the responses. When there are too many connections, it also
 * closes the one that has been idle, or busy with the same request, for the longest time. Returns the queue for new ones.
 * Trusted proxies don't queue up, since all players share their connections. Their requests are limited by caller.
 */
export function limitConnections(
  server: Server,
  callerOf: CallerOf,
  isProxy: (address: string) => boolean = () => false,
): NewConnections {
  const connections = new SlowCallers(MAX_CONNECTIONS, FEW_CONNECTIONS);
  const open = new WeakMap<Socket, Connection>();
  const restartTime = (connection: Connection) => {
    connection.release();
    connection.release = connections.hold(connection.caller, connection.socket, 1);
  };
  const hasMany = (caller: string) => connections.totalOf(caller) > FEW_CONNECTIONS;
  const [startHttp] = server.listeners("connection") as [(socket: Socket) => void];
  server.off("connection", startHttp);
  server.on("connection", (socket: Socket) => {
    const caller = callerOf({ socket, headers: {} });
    const unanswered = new Set<ServerResponse>();
    const connection: Connection = { socket, caller, unanswered, release: connections.hold(caller, socket, 1) };
    open.set(socket, connection);
    socket.on("error", () => {}); // "close" follows
    socket.on("close", () => {
      connection.release();
      for (const response of unanswered) {
        forget(response.req);
        // Node only emits this event for the first response. The others would count as unread forever.
        response.emit("close");
      }
    });
    socket.on("end", () => {
      if (![...unanswered].some(({ req }) => req.complete)) socket.destroy(); // nobody waits for a response
    });
    startHttp.call(server, socket);
    readInTurn(connection, isProxy(socket.remoteAddress ?? ""), () => hasMany(caller));
  });
  server.maxHeadersCount = MAX_HEADERS;
  server.prependListener("request", (request, response) => {
    const connection = open.get(request.socket) as Connection;
    const { socket, unanswered } = connection;
    refuseTinyPieces(request);
    restartTime(connection);
    unanswered.add(response);
    response.once("finish", () => {
      connection.answered = request.complete ? undefined : request;
    });
    const hasTooManyHeaders = request.rawHeaders.length >= 2 * MAX_HEADERS; // names and values
    if (unanswered.size > MAX_PIPELINED || hasTooManyHeaders) socket.destroy();
    response.once("close", () => {
      unanswered.delete(response);
      restartTime(connection);
    });
  });
  // Node would answer these by itself, and read on without any of the limits. Browsers never send them.
  server.on("checkExpectation", (request, response) => server.emit("request", request, response));
  server.on("upgrade", ({ socket }) => open.get(socket)?.release());

  /** New connections that wait for their turn, by caller. Each caller has one place in the queue. */
  const waiting = new Map<string, Set<() => void>>();
  const queueUp = (caller: string) => {
    const startNext = () => {
      const own = waiting.get(caller) as Set<() => void>;
      const [start] = own;
      start?.();
      if (own.size > 0) queueUp(caller);
      else waiting.delete(caller);
    };
    startLater(startNext, caller, () => hasMany(caller));
  };
  return (remoteAddress, start, close) => {
    if (isProxy(remoteAddress)) return start();
    const caller = callerOf({ socket: { remoteAddress } as Socket, headers: {} });
    if (!waiting.has(caller)) queueUp(caller);
    const own = waiting.get(caller) ?? new Set();
    waiting.set(caller, own);
    const startNow = () => {
      own.delete(startNow);
      release();
      start();
    };
    own.add(startNow);
    const destroy = () => {
      own.delete(startNow);
      close();
    };
    const release = connections.hold(caller, { destroyed: false, destroy }, 1);
  };
}
