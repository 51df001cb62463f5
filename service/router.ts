/** The way of a request through the service: one table of "METHOD /path" to handler, JSON in and out. */
import type { IncomingMessage, ServerResponse } from "node:http";
import { hasRoomFor } from "./large-calls.ts";

export interface Call {
  request: IncomingMessage;
  query: URLSearchParams;
  /** The parsed JSON body; `undefined` when there was none. It comes from outside: check it before use. */
  body: unknown;
}

/** Returns what is answered as JSON, or throws a `Refusal`. */
export type Handler = (call: Call) => unknown;
export type Routes = Record<`${"GET" | "POST" | "PUT" | "DELETE"} /api/${string}`, Handler>;

/** A failure that the caller is told about: `{ error, ...details }` under the given HTTP status. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    error: string,
    readonly details: Record<string, unknown> = {},
  ) {
    super(error);
  }
}

/** Another request was quicker, and what this one has read is no longer so. Nothing is done yet: its handler starts again. */
export class Outrun extends Error {}

/** Starts of a handler. Whoever was quicker is found by the second. */
const MOST_STARTS = 5;

/** The fields of a body; none when it is no object. */
export function fieldsOf(body: unknown): Record<string, unknown> {
  return typeof body === "object" && body !== null ? (body as Record<string, unknown>) : {};
}

/** The value if it is a text, else an empty one. */
export function textOf(value: unknown): string {
  return typeof value === "string" ? value : "";
}

/** The value if it is a whole number, else 0. */
export function wholeOf(value: unknown): number {
  return Number.isSafeInteger(value) ? (value as number) : 0;
}

/** The value as a number; 0 when it is none. */
export function numberOf(value: unknown): number {
  return typeof value === "object" ? 0 : Number(value) || 0;
}

/** Bytes of a request's body that the service takes. */
const BODY_LIMIT = 256 * 1024;
/** Routes that take more. A grown profile holds its record twice. */
const LARGE_BODIES: Record<string, number> = { "PUT /api/profile": 4 * 1024 * 1024 };

/** Lists and objects within each other that a body may have; the game's have a few. */
const MOST_LEVELS = 40;
const BUSY = "The service is busy right now. Please try again in a minute.";

/** Pages of the game also stand on other hosts. They name their pilot by token, never by cookie, so any may ask. */
const OPEN_TO_PAGES = {
  "access-control-allow-origin": "*",
  "access-control-allow-headers": "authorization, content-type",
  "access-control-allow-methods": "GET, POST, PUT, DELETE",
  "access-control-max-age": "86400",
};

function isDeeper(value: unknown, levels: number): boolean {
  if (typeof value !== "object" || value === null) return false;
  return levels === 0 || Object.values(value).some((inner) => isDeeper(inner, levels - 1));
}

async function readBody(request: IncomingMessage, response: ServerResponse, limit: number): Promise<unknown> {
  const chunks: Buffer[] = [];
  let size = 0;
  let hasRoom = true;
  for await (const chunk of request) {
    size += chunk.length;
    // Too much is read to its end all the same, and dropped: a sender that is cut off hears no answer.
    if (size > limit) continue;
    hasRoom &&= hasRoomFor(size, response);
    if (hasRoom) chunks.push(chunk);
  }
  if (size > limit) throw new Refusal(413, "body-too-large");
  if (!hasRoom) throw new Refusal(503, BUSY);
  if (size === 0) return undefined;
  try {
    const body = JSON.parse(Buffer.concat(chunks).toString("utf8"));
    if (!isDeeper(body, MOST_LEVELS)) return body;
  } catch {}
  throw new Refusal(400, "invalid-json");
}

function send(response: ServerResponse, status: number, value: unknown): void {
  const text = JSON.stringify(value ?? {});
  if (!hasRoomFor(text.length, response)) {
    send(response, 503, { error: BUSY });
    return;
  }
  response.writeHead(status, {
    "content-type": "application/json; charset=utf-8",
    "cache-control": "no-store",
    ...OPEN_TO_PAGES,
  });
  response.end(text);
}

async function answer(handler: Handler, call: Call, starts = 1): Promise<unknown> {
  try {
    return await handler(call);
  } catch (error) {
    if (!(error instanceof Outrun) || starts === MOST_STARTS) throw error;
    return answer(handler, call, starts + 1);
  }
}

/** Answers requests under `/api/`; its result is false for all others, which it leaves alone. */
export function createRouter(rooms: Routes[], bodyLimit = BODY_LIMIT) {
  const handlers = new Map<string, Handler>(rooms.flatMap((routes) => Object.entries(routes)));
  const paths = new Set([...handlers.keys()].map((key) => key.slice(key.indexOf(" ") + 1)));

  return async (request: IncomingMessage, response: ServerResponse): Promise<boolean> => {
    const [path = "", query] = (request.url ?? "").split("?", 2);
    if (!path.startsWith("/api/")) return false;
    if (request.method === "OPTIONS") {
      response.writeHead(204, OPEN_TO_PAGES).end();
      return true;
    }
    try {
      const route = `${request.method} ${path}`;
      const handler = handlers.get(route);
      if (!handler) throw paths.has(path) ? new Refusal(405, "method-not-allowed") : new Refusal(404, "not-found");
      const body = await readBody(request, response, LARGE_BODIES[route] ?? bodyLimit);
      send(response, 200, await answer(handler, { request, query: new URLSearchParams(query), body }));
    } catch (error) {
      if (request.socket.destroyed) return true; // the caller has gone
      if (error instanceof Refusal) {
        send(response, error.status, { error: error.message, ...error.details });
      } else {
        console.error(`${request.method} ${path} failed:`, error);
        send(response, 500, { error: "internal-error" });
      }
    }
    return true;
  };
}
