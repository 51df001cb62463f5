/** The HTTP server for the built page and the online service. */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { networkInterfaces } from "node:os";
import { fileURLToPath } from "node:url";
import { limitConnections } from "./connections.ts";
import { pageFiles } from "./page-files.ts";
import { createService, type ServiceOptions } from "./service.ts";

const PAGE = fileURLToPath(new URL("../dist", import.meta.url));

/** Connections without any traffic for this long are closed. */
const IDLE_TIMEOUT_MS = 120_000;
/** Browsers and proxies send 2 KB at most. They stay in memory while a request waits. */
const MAX_HEADER_BYTES = 8192;
/** How long a client may take to send a request's headers, and all of it. */
const HEADERS_TIMEOUT_MS = 10_000;
const REQUEST_TIMEOUT_MS = 30_000;
/** Length of the queue for new connections. After a restart, all open pages reconnect at the same moment. */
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
  const limits = {
    maxHeaderSize: MAX_HEADER_BYTES,
    headersTimeout: HEADERS_TIMEOUT_MS,
    requestTimeout: REQUEST_TIMEOUT_MS,
    connectionsCheckingInterval: HEADERS_TIMEOUT_MS / 4,
  };
  const server = createServer(limits, (request, response) => {
    if (request.socket.destroyed) return;
    try {
      response.setHeaders(headers);
      if (service.handle(request, response)) return;
      sendFile(request, response);
    } catch (error) {
      console.error(`${request.method} ${request.url} failed:`, error); // only this request fails
      response.destroy();
    }
  });
  server.timeout = IDLE_TIMEOUT_MS;
  limitConnections(server);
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
