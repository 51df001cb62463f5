/** Sends the files of the built page. */
import type { ReadStream } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import sirv from "sirv";
import { pathInGame } from "./service.ts";

/** A file that was changed less than this long ago may still be being written. */
const WRITING_MS = 2000;

/** Returns a function that answers a request with a file of the folder. */
export function pageFiles(folder: string) {
  const page = sirv(folder, {
    dev: true, // looks for the file on the disk for each request, so that a new build needs no restart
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

  return (request: IncomingMessage, response: ServerResponse): void => {
    request.url = pathInGame(request.url);
    delete request.headers.range; // the game only needs whole files, and sirv fails at some ranges
    response.once("pipe", (file: ReadStream) => {
      // If a file can't be read, for example because a new build is replacing it, only this request fails.
      file.once("error", () => response.destroy());
      request.once("close", () => file.destroy()); // sirv leaves it open when the client disconnects
    });
    if (request.method !== "GET" && request.method !== "HEAD") response.writeHead(405).end();
    else page(request, response);
  };
}
