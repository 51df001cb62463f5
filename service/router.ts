/**
 * Handles the requests under `/api/`. Each passes these stages: the client's limits, authentication, the body, the
 * handler. Requests that are refused early cost next to nothing.
 */
import { once } from "node:events";
import type { IncomingMessage, ServerResponse } from "node:http";
import { setTimeout } from "node:timers/promises";
import underPressure from "@fastify/under-pressure";
import fastify, { type FastifyReply, type FastifyRequest } from "fastify";
import { FairQueue } from "./fair-queue.ts";
import { RateLimit } from "./rate-limit.ts";
import { BUSY, REFUSAL_DELAY_MS, Refusal } from "./refusal.ts";

export { Refusal };

declare module "fastify" {
  interface FastifyContextConfig {
    queue?: string;
  }
}

export interface Call {
  request: IncomingMessage;
  /** The client's address, for limits. */
  client: string;
  /** The parsed JSON body; `undefined` if there was none. Check its fields before use: anybody can send anything. */
  body: unknown;
}

/** Returns the response, which is sent as JSON, or throws a `Refusal`. */
export type Handler = (call: Call) => unknown;

export interface Route {
  handle: Handler;
  /** Runs before the body is read. Throws a `Refusal` if this client may not send one. */
  admit?: (call: Call) => Promise<unknown>;
  /** Maximum size of the body. */
  maxBytes?: number;
  /** The queue in which it waits; "page" by default. */
  queue?: keyof typeof PLACES;
}

export type Routes = Record<`${"GET" | "POST" | "PUT" | "DELETE"} /api/${string}`, Handler | Route>;

/**
 * Another request has changed the same data first. The router then calls the handler again, so throw this before
 * anything is changed.
 */
export class WriteConflict extends Error {}

/** JSON that is a text already. It is sent as it is, also as a field of a response. */
export class JsonText {
  constructor(readonly text: string) {}
}

/** How often a handler is called. The second call normally finds the other request's change. */
const MAX_CALLS = 5;

/** Parses the query only for handlers that need it: a long one takes longer than all the rest. */
export function queryOf({ request }: Call): URLSearchParams {
  return new URLSearchParams(request.url?.split("?", 2)[1]);
}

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

/**
 * How many requests of each queue are handled at the same time. Requests of runs in progress have their own queue, so
 * that no others delay them.
 */
const PLACES = {
  /** Saved profiles and play leases. */
  run: 48,
  page: 16,
  /** Leaderboards and lists: the first to be refused when the service is overloaded. */
  board: 2,
  /** Requests that wait for something other than the database. */
  slow: 2000,
  /** Bodies of more than `LARGE_BYTES`. */
  heavy: 2,
};

/** Maximum size of a body in bytes, unless its route has another. */
const MAX_BYTES = 16 * 1024;
/** Parsing larger bodies blocks everybody for a moment, so they have a queue of their own. */
const LARGE_BYTES = 32 * 1024;
/** After parsing one, its place rests for this many times as long. */
const HEAVY_REST = 4;
/** Maximum nesting of a body's arrays and objects. The game needs only a few levels. */
const MAX_DEPTH = 40;
/** How many bytes a sender's bodies may have in ten seconds. A page saves up to 150 KB. */
const MAX_BODY_BYTES = 2 * 1024 * 1024;
/**
 * Maximum number of requests in ten seconds; a page sends about five. `pilot` is for a signed-in pilot, `address` for
 * all others at an address. The latter counts each route separately, so that a flood of one kind doesn't keep newcomers
 * from signing in.
 */
const MAX_REQUESTS = { pilot: 300, address: 3000 };
/** The page gives up after eight seconds. */
const MAX_WAIT_MS = 6000;
/** Boards are refused while the process reacts this late on average. */
const MAX_DELAY_MS = 500;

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
const HEADERS = { ...CORS_HEADERS, "cache-control": "no-store" };

function isDeeperThan(value: unknown, levels: number): boolean {
  if (typeof value !== "object" || value === null) return false;
  if (levels === 0) return true;
  for (const name in value) if (isDeeperThan((value as Record<string, unknown>)[name], levels - 1)) return true;
  return false;
}

function parseBody(text: string): unknown {
  if (text === "") return undefined;
  try {
    const body = JSON.parse(text);
    if (!isDeeperThan(body, MAX_DEPTH)) return body;
  } catch {}
  throw new Refusal(400, "invalid-json");
}

function toJson(value: unknown): string {
  if (value instanceof JsonText) return value.text;
  if (typeof value !== "object" || value === null || Array.isArray(value)) return JSON.stringify(value ?? {});
  const fields = Object.entries(value).filter(([, field]) => field !== undefined);
  const textOfField = (field: unknown) => (field instanceof JsonText ? field.text : JSON.stringify(field));
  return `{${fields.map(([name, field]) => `${JSON.stringify(name)}:${textOfField(field)}`).join(",")}}`;
}

const tooMany = () => new Refusal(429, "Too many requests. Please wait a moment.");

const pathOf = ({ url = "" }: IncomingMessage) => url.split("?", 1)[0] ?? "";

async function callHandler(handler: Handler, call: Call, calls = 1): Promise<unknown> {
  try {
    return await handler(call);
  } catch (error) {
    if (!(error instanceof WriteConflict) || calls === MAX_CALLS) throw error;
    return callHandler(handler, call, calls + 1);
  }
}

export interface RouterOptions {
  /** Returns a request's address. */
  clientOf?: (request: IncomingMessage) => string;
  /** Returns the account that a request belongs to, if it is known without a database query. */
  pilotOf?: (request: IncomingMessage) => string | undefined;
  maxBytes?: number;
}

/** Returns a function that handles requests under `/api/`. For all others it returns false and does nothing. */
export async function createRouter(
  routeTables: Routes[],
  { clientOf = () => "", pilotOf = () => undefined, maxBytes = MAX_BYTES }: RouterOptions = {},
) {
  const routes = new Map(routeTables.flatMap((table) => Object.entries(table)));
  const paths = new Set([...routes.keys()].map((key) => key.slice(key.indexOf(" ") + 1)));
  const queues = new Map(Object.entries(PLACES).map(([name, places]) => [name, new FairQueue(places)]));
  const pilots = new RateLimit(MAX_REQUESTS.pilot, 10_000);
  const addresses = new RateLimit(MAX_REQUESTS.address, 10_000);
  const bodies = new RateLimit(MAX_BODY_BYTES, 10_000);
  const senderOf = (request: IncomingMessage) => pilotOf(request) ?? clientOf(request);
  const app = fastify({ exposeHeadRoutes: false, routerOptions: { querystringParser: () => ({}) } }); // see queryOf
  await app.register(underPressure, {
    maxEventLoopDelay: MAX_DELAY_MS,
    pressureHandler({ routeOptions }) {
      if (routeOptions.config.queue === "board") throw new Refusal(503, BUSY);
    },
  });
  app.removeAllContentTypeParsers();
  app.addContentTypeParser("*", { parseAs: "string" }, async (_: FastifyRequest, text: string) => text);
  const send = (reply: FastifyReply, value: unknown) => {
    return reply.headers(HEADERS).type("application/json; charset=utf-8").send(toJson(value));
  };

  for (const [key, route] of routes) {
    const options: Route = typeof route === "function" ? { handle: route } : route;
    const { handle, admit, queue = "page", maxBytes: limit = maxBytes } = options;
    const [method = "", url = ""] = key.split(" ");
    const places = queues.get(queue) as FairQueue;
    /** Waits for a free place in the queue. Clients that have left in the meantime are skipped. */
    const takeTurn = (request: IncomingMessage, work: () => Promise<unknown>, line = places) => {
      const start = performance.now();
      const job = async () => {
        if (request.socket.destroyed) throw new Refusal(499, "gone");
        if (performance.now() - start > MAX_WAIT_MS) throw new Refusal(503, BUSY);
        return work();
      };
      return line.run(clientOf(request), job, pilotOf(request));
    };
    const callOf = (raw: IncomingMessage, body?: unknown): Call => ({
      request: raw,
      client: clientOf(raw),
      body,
    });
    app.route({
      method,
      url,
      bodyLimit: limit,
      config: { queue },
      async onRequest({ raw }) {
        const pilot = pilotOf(raw);
        const isAllowed = pilot ? pilots.allows(pilot) : addresses.allows(`${clientOf(raw)} ${url}`);
        const { "content-length": length, "transfer-encoding": encoding } = raw.headers;
        const bytes = encoding ? limit : Number(length ?? 0);
        if (!isAllowed) throw tooMany();
        if (bytes > limit) throw new Refusal(413, "body-too-large");
        if (admit) await takeTurn(raw, () => admit(callOf(raw)));
        if (bytes > 0 && !bodies.allows(senderOf(raw), bytes)) throw tooMany();
      },
      async handler({ raw, body }, reply) {
        const text = typeof body === "string" ? body : "";
        const isHeavy = text.length > LARGE_BYTES;
        const work = async () => {
          const start = performance.now();
          const parsed = parseBody(text);
          if (isHeavy) await setTimeout(HEAVY_REST * (performance.now() - start));
          return callHandler(handle, callOf(raw, parsed));
        };
        return send(reply, await takeTurn(raw, work, isHeavy ? (queues.get("heavy") as FairQueue) : places));
      },
    });
  }

  // A hook, because Fastify would read the body before it calls the handler for unknown addresses.
  app.addHook("onRequest", async ({ is404, raw }) => {
    if (!is404) return;
    throw paths.has(pathOf(raw)) ? new Refusal(405, "method-not-allowed") : new Refusal(404, "not-found");
  });
  app.setErrorHandler(async (error: Error & { statusCode?: number }, { raw }, reply) => {
    if (raw.socket.destroyed) return reply.send(); // the client has left
    let refusal = error;
    if (error.statusCode === 413) refusal = new Refusal(413, "body-too-large");
    else if (error.statusCode && error.statusCode < 500) refusal = new Refusal(400, "invalid-json");
    if (!(refusal instanceof Refusal)) {
      console.error(`${raw.method} ${pathOf(raw)} failed:`, error);
      refusal = new Refusal(500, "internal-error");
    }
    const { status, message, details } = refusal as Refusal;
    if (status === 429 || status === 413) {
      // The request, with what has arrived of its body, must not stay in memory after the client has left.
      await once(reply.raw, "close", { signal: AbortSignal.timeout(REFUSAL_DELAY_MS) }).catch(() => {});
    }
    return send(reply.code(status), { error: message, ...details });
  });
  await app.ready();

  return (request: IncomingMessage, response: ServerResponse): boolean => {
    if (!request.url?.startsWith("/api/")) return false;
    if (request.method === "OPTIONS") {
      response.writeHead(204, CORS_HEADERS).end();
      return true;
    }
    app.routing(request, response);
    return true;
  };
}
