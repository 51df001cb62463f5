/** The HTTP server for the built page and the online service. */
import {
  createServer,
  type IncomingHttpHeaders,
  type IncomingMessage,
  type Server,
  type ServerResponse,
} from "node:http";
import type { AddressInfo, Socket } from "node:net";
import { networkInterfaces } from "node:os";
import type { Readable } from "node:stream";
import { fileURLToPath } from "node:url";
import sirv from "sirv";
import { callersBehind } from "./callers.ts";
import { doLater } from "./later.ts";
import { createService, pathInGame, type ServiceOptions } from "./service.ts";
import { SlowCallers } from "./slow-callers.ts";

const PAGE = fileURLToPath(new URL("../dist", import.meta.url));

/** Connections without any traffic for this long are closed. */
const IDLE_TIMEOUT_MS = 120_000;
/** How long a caller may take to send a request's headers, and all of it. */
const HEADERS_TIMEOUT_MS = 10_000;
const REQUEST_TIMEOUT_MS = 30_000;
/** How many connections may be open without a request, and how many files may be on their way. */
const MAX_IDLE = 5000;
const MAX_FILES = 600;
/** Requests on one connection that aren't answered yet. Browsers and proxies send one at a time. */
const MAX_PIPELINED = 3;
/** Length of the queue for new connections. After a restart, all open pages reconnect at the same moment. */
const BACKLOG = 4096;
/** A file that was changed less than this long ago may still be being written. */
const WRITING_MS = 2000;

export interface ServerOptions extends ServiceOptions {
  /** 0 = any free port. */
  port: number;
  host?: string;
  /** The folder of the built page; `dist/` by default. */
  page?: string;
  /** Hosts of the sites that may show the game in a frame, separated by spaces or commas. */
  framedBy?: string;
}

/**
 * Returns the address to open. If the server listens on all addresses, that is the machine's own address in its
 * network.
 */
function addressOf(host: string): string {
  if (host !== "0.0.0.0" && host !== "::") return host;
  const known = Object.values(networkInterfaces()).flat();
  return known.find((row) => row?.family === "IPv4" && !row.internal)?.address ?? "127.0.0.1";
}

/**
 * Only allows requests for a simple range of bytes. For anything else, including conditional ranges, the whole file is
 * sent.
 */
function simplifyRange(headers: IncomingHttpHeaders): void {
  const [, first, last] = /^bytes=(\d{1,15})-(\d{0,15})$/.exec(headers.range ?? "") ?? [];
  const isSimpleRange = first && (!last || (Number(last) > 0 && Number(last) >= Number(first)));
  if (!isSimpleRange || headers["if-range"]) delete headers.range;
}

/**
 * Closes connections that send requests without waiting for the responses, and the oldest of those without a request
 * when there are too many.
 */
function limitConnections(server: Server, callerOf: (socket: Socket) => string): void {
  const idle = new SlowCallers(MAX_IDLE);
  const releases = new WeakMap<Socket, () => void>();
  const unanswered = new WeakMap<Socket, number>();
  const count = (socket: Socket, change: number) => {
    const total = (unanswered.get(socket) ?? 0) + change;
    unanswered.set(socket, total);
    releases.get(socket)?.();
    if (total === 0 && !socket.destroyed) releases.set(socket, idle.hold(callerOf(socket), socket, 1));
    if (total > MAX_PIPELINED) socket.destroy();
  };
  server.on("connection", (socket: Socket) => {
    count(socket, 0);
    socket.once("close", () => releases.get(socket)?.());
  });
  server.prependListener("request", ({ socket }, response) => {
    count(socket, 1);
    response.once("close", () => count(socket, -1));
  });
  server.on("upgrade", ({ socket }) => releases.get(socket)?.());
}

/** Browsers don't guess what a file is, and other sites can't put the sign-in into a frame of theirs. */
function securityHeaders(framedBy: string): Record<string, string> {
  const hosts = framedBy.split(/[\s,]+/).filter((host) => /^[\w.-]+$/.test(host));
  const sites = hosts.flatMap((host) => [`https://${host}`, `https://*.${host}`]);
  return {
    "x-content-type-options": "nosniff",
    "content-security-policy": ["frame-ancestors 'self'", ...sites].join(" "),
  };
}

export async function startServer({
  port,
  host = "127.0.0.1",
  page: folder = PAGE,
  framedBy = "",
  ...options
}: ServerOptions) {
  const service = await createService({ ...options, page: folder });
  const page = sirv(folder, {
    dev: true, // reads files from the disk for each request, so that a new build needs no restart
    etag: true,
    brotli: true, // sends the .br and .gz files that the build has created
    gzip: true,
    setHeaders(response, path, { mtimeMs }) {
      // Files of the bundle have a hash in their names, so browsers may keep them forever. Not while they are being
      // written, when only a part may be sent.
      const isWhole = Date.now() - mtimeMs > WRITING_MS;
      if (path.startsWith("/code/") && isWhole)
        response.setHeader("cache-control", "public, max-age=31536000, immutable");
    },
  });

  const callerOf = callersBehind(options.proxies);
  const files = new SlowCallers(MAX_FILES);
  const headers = new Headers(securityHeaders(framedBy));
  const timeouts = {
    headersTimeout: HEADERS_TIMEOUT_MS,
    requestTimeout: REQUEST_TIMEOUT_MS,
    connectionsCheckingInterval: HEADERS_TIMEOUT_MS / 4,
  };
  const sendFile = (request: IncomingMessage, response: ServerResponse) => {
    request.url = pathInGame(request.url);
    simplifyRange(request.headers);
    response.once("pipe", (file: Readable) => {
      // If a file can't be read, for example because a new build is replacing it, only this request fails.
      file.once("error", () => response.destroy());
      // Closes the file if the caller disconnects early. While an earlier response is being sent, only the socket's
      // event tells.
      const closeFile = () => file.destroy();
      request.socket.once("close", closeFile);
      file.once("close", () => request.socket.off("close", closeFile));
    });
    if (request.method !== "GET" && request.method !== "HEAD") response.writeHead(405).end();
    else page(request, response);
  };
  /** If this fails, only this request does. */
  const attempt = (request: IncomingMessage, response: ServerResponse, work: typeof sendFile) => {
    if (request.socket.destroyed) return;
    try {
      work(request, response);
    } catch (error) {
      console.error(`${request.method} ${request.url} failed:`, error);
      response.destroy();
    }
  };
  const server = createServer(timeouts, (...call) =>
    attempt(...call, (request, response) => {
      response.setHeaders(headers);
      if (service.handle(request, response)) return;
      response.once("close", files.hold(callerOf(request), request.socket, 1));
      doLater(() => attempt(request, response, sendFile)); // finding a file blocks everybody for a moment
    }),
  );
  server.timeout = IDLE_TIMEOUT_MS;
  limitConnections(server, (socket) => callerOf({ socket, headers: {} }));
  service.attach(server);

  try {
    await new Promise<void>((resolve, reject) => {
      server.on("error", reject); // after that, an error only concerns a single connection
      server.listen({ port, host, backlog: BACKLOG }, resolve);
    });
  } catch (error) {
    await service.close(); // otherwise the process would never end
    throw error;
  }
  const visibleHost = addressOf(host);
  const urlHost = visibleHost.includes(":") ? `[${visibleHost}]` : visibleHost;

  return {
    address: `http://${urlHost}:${(server.address() as AddressInfo).port}/`,
    async close(): Promise<void> {
      const closed = new Promise((resolve) => server.close(resolve));
      server.closeAllConnections();
      service.closeSockets();
      await closed;
      await service.close();
    },
  };
}
