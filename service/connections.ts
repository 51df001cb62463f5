/** Limits connections with what Node offers. */
import type { Server } from "node:http";

export function limitConnections(server: Server): void {
  server.maxConnections = 20_000; // with WebSockets
  server.maxHeadersCount = 100;
}
