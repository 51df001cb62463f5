/** The router: finds the handler for "METHOD /path", parses the JSON body, and sends the result as JSON. */
import type { IncomingMessage, ServerResponse } from "node:http";
import { reserveMemory } from "./memory-limit.ts";

export interface Call {
  request: IncomingMessage;
  query: URLSearchParams;
  /** The parsed JSON body; `undefined` if there was none. Check its fields before use: anybody can send anything. */
  body: unknown;
}

/** Returns the response, which is sent as JSON, or throws a `Refusal`. */
export type Handler = (call: Call) => unknown;
export type Routes = Record<`${"GET" | "POST" | "PUT" | "DELETE"} /api/${string}`, Handler>;

/** An error that is sent to the caller, as `{ error, ...details }` with the given HTTP status. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    error: string,
    readonly details: Record<string, unknown> = {},
  ) {
    super(error);
  }
}

/**
 * Another request has changed the same data first. The router then calls the handler again, so throw this before
 * anything is changed.
 */
export class WriteConflict extends Error {}

/** How often a handler is called. The second call normally finds the other request's change. */
const MAX_CALLS = 5;

/** The fields of a body, or an empty object if it isn't one. */
export function fieldsOf(body: unknown): Record<string, unknown> {
  return typeof body === "object" && body !== null ? (body as Record<string, unknown>) : {};
}

/** The value if it is a string, otherwise "". */
export function textOf(value: unknown): string {
  return typeof value === "string" ? value : "";
}

/** The value if it is an integer, otherwise 0. */
export function integerOf(value: unknown): number {
  return Number.isSafeInteger(value) ? (value as number) : 0;
}

/** The value as a number, or 0 if it isn't one. */
export function numberOf(value: unknown): number {
  return typeof value === "object" ? 0 : Number(value) || 0;
}

/** Maximum size of a request's body in bytes. */
const BODY_LIMIT = 256 * 1024;
/** Routes with a higher limit. A profile contains the pilot's progress twice. */
const LARGE_BODIES: Record<string, number> = { "PUT /api/profile": 4 * 1024 * 1024 };

/** Maximum nesting of a body's arrays and objects. The game needs only a few levels. */
const MAX_DEPTH = 40;
const BUSY = "The service is busy right now. Please try again in a minute.";

/**
 * The game is also served from other hosts. Requests are signed with a token, never with a cookie, so any site may send
 * them.
 */
const CORS_HEADERS = {
  "access-control-allow-origin": "*",
  "access-control-allow-headers": "authorization, content-type",
  "access-control-allow-methods": "GET, POST, PUT, DELETE",
  "access-control-max-age": "86400",
};

function isDeeperThan(value: unknown, levels: number): boolean {
  if (typeof value !== "object" || value === null) return false;
  return levels === 0 || Object.values(value).some((inner) => isDeeperThan(inner, levels - 1));
}

async function readBody(request: IncomingMessage, response: ServerResponse, limit: number): Promise<unknown> {
  const chunks: Buffer[] = [];
  let size = 0;
  let hasMemory = true;
  for await (const chunk of request) {
    size += chunk.length;
    // Bodies that are too large are still read to their end, but not kept: a sender that is cut off never sees the
    // response.
    if (size > limit) continue;
    hasMemory &&= reserveMemory(size, response);
    if (hasMemory) chunks.push(chunk);
  }
  if (size > limit) throw new Refusal(413, "body-too-large");
  if (!hasMemory) throw new Refusal(503, BUSY);
  if (size === 0) return undefined;
  try {
    const body = JSON.parse(Buffer.concat(chunks).toString("utf8"));
    if (!isDeeperThan(body, MAX_DEPTH)) return body;
  } catch {}
  throw new Refusal(400, "invalid-json");
}

function send(response: ServerResponse, status: number, value: unknown): void {
  const text = JSON.stringify(value ?? {});
  if (!reserveMemory(text.length, response)) {
    send(response, 503, { error: BUSY });
    return;
  }
  response.writeHead(status, {
    "content-type": "application/json; charset=utf-8",
    "cache-control": "no-store",
    ...CORS_HEADERS,
  });
  response.end(text);
}

async function callHandler(handler: Handler, call: Call, calls = 1): Promise<unknown> {
  try {
    return await handler(call);
  } catch (error) {
    if (!(error instanceof WriteConflict) || calls === MAX_CALLS) throw error;
    return callHandler(handler, call, calls + 1);
  }
}

/** Returns a function that handles requests under `/api/`. For all others it returns false and does nothing. */
export function createRouter(routeTables: Routes[], bodyLimit = BODY_LIMIT) {
  const handlers = new Map<string, Handler>(routeTables.flatMap((routes) => Object.entries(routes)));
  const paths = new Set([...handlers.keys()].map((key) => key.slice(key.indexOf(" ") + 1)));

  return async (request: IncomingMessage, response: ServerResponse): Promise<boolean> => {
    const [path = "", query] = (request.url ?? "").split("?", 2);
    if (!path.startsWith("/api/")) return false;
    if (request.method === "OPTIONS") {
      response.writeHead(204, CORS_HEADERS).end();
      return true;
    }
    try {
      const route = `${request.method} ${path}`;
      const handler = handlers.get(route);
      if (!handler) throw paths.has(path) ? new Refusal(405, "method-not-allowed") : new Refusal(404, "not-found");
      const body = await readBody(request, response, LARGE_BODIES[route] ?? bodyLimit);
      send(response, 200, await callHandler(handler, { request, query: new URLSearchParams(query), body }));
    } catch (error) {
      if (request.socket.destroyed) return true; // the caller has disconnected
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
