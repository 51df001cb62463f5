/** The HTTP server for the built page and the online service. */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { networkInterfaces } from "node:os";
import { fileURLToPath } from "node:url";
import { pageFiles } from "./page-files.ts";
import { createService, type ServiceOptions } from "./service.ts";
import { WrongSetting } from "./wrong-setting.ts";

const PAGE = fileURLToPath(new URL("../dist", import.meta.url));

/** Connections without any traffic for this long are closed. A proxy keeps its own for a minute. */
const IDLE_TIMEOUT_MS = 120_000;
/** How long a client may take to send a request. */
const REQUEST_TIMEOUT_MS = 30_000;
/** Browsers and proxies send 2 KB at most. */
const MAX_HEADER_BYTES = 8 * 1024;
/** This includes WebSockets. */
const MAX_CONNECTIONS = 20_000;
/** After this many requests a client has to connect again. So nobody can have thousands waiting on one connection. */
const MAX_REQUESTS_PER_CONNECTION = 200;
/** Length of the queue for new connections. After a restart, all open pages connect at the same moment. */
const BACKLOG = 4096;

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

/** Explains why the server can't listen. */
function listenError(port: number, host: string, { code, message }: NodeJS.ErrnoException): Error {
  if (code === "EADDRINUSE") return new WrongSetting(`Port ${port} is taken. Set PORT to another one.`);
  if (code === "EACCES") return new WrongSetting(`Port ${port} needs more rights. Set PORT to another one.`);
  return new WrongSetting(`The address "${host}" in HOST can't be used: ${message}`);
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
  const sendFile = pageFiles(folder);
  const headers = new Headers(securityHeaders(framedBy));
  const limits = { requestTimeout: REQUEST_TIMEOUT_MS, maxHeaderSize: MAX_HEADER_BYTES };
  const server = createServer(limits, (request, response) => {
    try {
      response.setHeaders(headers);
      // A body in pieces may be endless, and Node would go on reading it after the answer. Browsers and nginx never send any.
      if (request.headers["transfer-encoding"]) response.setHeader("connection", "close");
      if (service.handle(request, response)) return;
      sendFile(request, response);
    } catch (error) {
      console.error(`${request.method} ${request.url} failed:`, error); // only this request fails
      response.destroy();
    }
  });
  server.timeout = IDLE_TIMEOUT_MS;
  server.keepAliveTimeout = IDLE_TIMEOUT_MS;
  server.maxConnections = MAX_CONNECTIONS;
  server.maxRequestsPerSocket = MAX_REQUESTS_PER_CONNECTION;
  service.attach(server);

  try {
    await new Promise<void>((resolve, reject) => {
      server.on("error", reject); // after that, an error only concerns a single connection
      server.listen({ port, host, backlog: BACKLOG }, resolve);
    });
  } catch (error) {
    await service.close(); // otherwise the process would never end
    throw listenError(port, host, error as NodeJS.ErrnoException);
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
