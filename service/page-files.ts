/** Sends the files of the built page. They are kept in memory, so that thousands of callers cost little. */
import { type ReadStream, readFileSync } from "node:fs";
import type { IncomingHttpHeaders, IncomingMessage, OutgoingHttpHeaders, ServerResponse } from "node:http";
import sirv from "sirv";
import { inSlices } from "./later.ts";
import { pathInGame } from "./service.ts";

/** A file that was changed less than this long ago may still be being written. */
const WRITING_MS = 2000;
/** Larger files are read from the disk each time. The game has none. */
const MAX_KEPT_BYTES = 4 * 1024 * 1024;
/** A build has about 150 files. This leaves room for the next ones. */
const MAX_KEPT_FILES = 500;
/** Large files are sent in parts of this size. Each takes up to 0.4 ms. */
const PART_BYTES = 256 * 1024;
/** Browsers load compressed files, which are smaller than this. Larger ones have a queue of their own. */
const MAX_SMALL_BYTES = 600 * 1024;
/** For this long, an answer is sent again without looking for its file on the disk, which takes longer than the rest. */
const ANSWER_MS = 1000;
const sendSmall = inSlices(0.25);
const sendLarge = inSlices(0.25);

/**
 * Only allows requests for a simple range of bytes. For anything else, including conditional ranges, the whole file is
 * sent.
 */
function simplifyRange(headers: IncomingHttpHeaders): void {
  const [, first, last] = /^bytes=(\d{1,15})-(\d{0,15})$/.exec(headers.range ?? "") ?? [];
  const isSimpleRange = first && (!last || (Number(last) > 0 && Number(last) >= Number(first)));
  if (!isSimpleRange || headers["if-range"]) delete headers.range;
}

const queueFor = (size: number) => (size > MAX_SMALL_BYTES ? sendLarge : sendSmall);

/** Callers take turns, and so do their connections, so that those with many large files don't delay the others. */
function sendInParts(content: Buffer, response: ServerResponse, caller: string, sendLater = sendSmall): void {
  if (content.length <= PART_BYTES) {
    response.end(content);
    return;
  }
  sendLater(() => {
    if (response.destroyed) return;
    const sendRest = () => sendInParts(content.subarray(PART_BYTES), response, caller, sendLater);
    if (response.write(content.subarray(0, PART_BYTES))) sendRest();
    else response.once("drain", sendRest);
    response.socket?.uncork(); // sends it now. Otherwise Node would send the parts of all connections at the same time.
  }, caller);
}

/** Returns a function that answers a request with a file of the folder. */
export function pageFiles(folder: string) {
  /** The files' contents by their paths, each with the version that it belongs to. */
  const kept = new Map<string, { version: string; content: Buffer }>();
  /** The latest answers by address and accepted encodings. */
  const answers = new Map<string, { at: number; headers: OutgoingHttpHeaders; content: Buffer }>();
  const contentOf = (path: string, version: string) => {
    const known = kept.get(path);
    if (known?.version === version) return known.content;
    const content = readFileSync(path);
    if (kept.size >= MAX_KEPT_FILES) kept.clear();
    kept.set(path, { version, content });
    return content;
  };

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

  return (request: IncomingMessage, response: ServerResponse, caller = ""): void => {
    request.url = pathInGame(request.url);
    simplifyRange(request.headers);
    const { range, "if-none-match": knownVersion, "accept-encoding": encodings } = request.headers;
    const isPlain = request.method === "GET" && !range && !knownVersion;
    const key = `${request.url} ${encodings}`;
    const answer = isPlain && answers.get(key);
    if (answer && performance.now() - answer.at < ANSWER_MS) {
      response.writeHead(200, answer.headers);
      sendInParts(answer.content, response, caller, queueFor(answer.content.length));
      return;
    }
    response.once("pipe", (file: ReadStream & { start?: number; end: number }) => {
      const version = String(response.getHeader("etag"));
      const size = Number(/\d+/.exec(version));
      // If a file can't be read, for example because a new build is replacing it, only this request fails.
      file.once("error", () => response.destroy());
      response.once("close", () => file.destroy());
      if (size > MAX_KEPT_BYTES) return;
      file.unpipe(response);
      file.destroy();
      const content = contentOf(String(file.path), version);
      if (content.length !== size) {
        response.destroy(); // a new build is replacing it
        return;
      }
      if (answers.size >= MAX_KEPT_FILES) answers.clear();
      if (isPlain) answers.set(key, { at: performance.now(), headers: response.getHeaders(), content });
      sendInParts(content.subarray(file.start, file.end + 1), response, caller, queueFor(size));
    });
    if (request.method !== "GET" && request.method !== "HEAD") response.writeHead(405).end();
    else page(request, response);
  };
}
