/** One HTTP server for the built page and the online service. */
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { networkInterfaces } from "node:os";
import type { Readable } from "node:stream";
import { fileURLToPath } from "node:url";
import sirv from "sirv";
import { createService, pathInGame, type ServiceOptions } from "./service.ts";

const PAGE = fileURLToPath(new URL("../dist", import.meta.url));

/** A caller that stands still for so long is gone, and what waits for it is dropped. */
const STILL_MS = 120_000;
/** Connections that may wait to be taken: after a restart all pages come back at the same moment. */
const MOST_COMING = 4096;
/** A file that has changed within so many ms may still be growing. */
const WRITING_MS = 2000;

export interface ServerOptions extends ServiceOptions {
  /** 0 takes a free port. */
  port: number;
  host?: string;
  /** The folder of the built page, if it is another one. */
  page?: string;
}

/** Whoever listens everywhere is found at the machine's own address in its network. */
function addressOf(host: string): string {
  if (host !== "0.0.0.0" && host !== "::") return host;
  const known = Object.values(networkInterfaces()).flat();
  return known.find((row) => row?.family === "IPv4" && !row.internal)?.address ?? "127.0.0.1";
}

/**
 * The page's files are given in parts to whoever asks for the bytes from one to another. Any other wish, also one that hangs on
 * how the file was before, is answered with the whole file.
 */
function checkRange(headers: IncomingHttpHeaders): void {
  const [, first, last] = /^bytes=(\d{1,15})-(\d{0,15})$/.exec(headers.range ?? "") ?? [];
  const isPart = first && (!last || (Number(last) > 0 && Number(last) >= Number(first)));
  if (!isPart || headers["if-range"]) delete headers.range;
}

export async function startServer({ port, host = "127.0.0.1", page: folder = PAGE, ...options }: ServerOptions) {
  const service = await createService({ ...options, page: folder });
  const page = sirv(folder, {
    dev: true, // looks at the disk for each request, so that a new build needs no restart
    etag: true,
    brotli: true, // sends the .br and .gz files that the build leaves beside the texts
    gzip: true,
    setHeaders(response, path, { mtimeMs }) {
      // Files of the bundle carry a hash of their content in their names. Of one that is just being written only a part may go out.
      const isWhole = Date.now() - mtimeMs > WRITING_MS;
      if (path.startsWith("/code/") && isWhole)
        response.setHeader("cache-control", "public, max-age=31536000, immutable");
    },
  });

  const server = createServer(async (request, response) => {
    try {
      if (await service.handle(request, response)) return;
      request.url = pathInGame(request.url);
      checkRange(request.headers);
      response.once("pipe", (file: Readable) => {
        // A file that cannot be read, as one that a new build is just taking away, costs this answer and nothing else.
        file.once("error", () => response.destroy());
        // Whoever leaves before its end would leave it open for good. Only the line tells of that while an earlier answer goes out.
        const leave = () => file.destroy();
        request.socket.once("close", leave);
        file.once("close", () => request.socket.off("close", leave));
      });
      if (request.method !== "GET" && request.method !== "HEAD") response.writeHead(405).end();
      else page(request, response);
    } catch (error) {
      console.error(`${request.method} ${request.url} failed:`, error);
      response.destroy();
    }
  });
  server.timeout = STILL_MS;
  service.attach(server);

  try {
    await new Promise<void>((resolve, reject) => {
      server.on("error", reject); // once it listens, a connection that cannot be taken is just lost
      server.listen({ port, host, backlog: MOST_COMING }, resolve);
    });
  } catch (error) {
    await service.close(); // else it would keep the process
    throw error;
  }
  const reached = addressOf(host);
  const shown = reached.includes(":") ? `[${reached}]` : reached;

  return {
    address: `http://${shown}:${(server.address() as AddressInfo).port}/`,
    async close(): Promise<void> {
      const closed = new Promise((resolve) => server.close(resolve));
      server.closeAllConnections();
      service.hangUp();
      await closed;
      await service.close();
    },
  };
}
