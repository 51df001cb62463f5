/**
 * Handles the requests under `/api/`. Each passes these stages: the client's limits, authentication, the body, the
 * handler. So a request that is refused costs next to nothing.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import fastify, { type FastifyReply, type FastifyRequest } from "fastify";
import { Queue } from "./queue.ts";
import { RateLimit } from "./rate-limit.ts";
import { Refusal } from "./refusal.ts";

export { Refusal };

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
  /** Leaderboards and lists. They wait for each other, so that saves don't have to wait for them. */
  isBoard?: boolean;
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

/** The parameters after the address's question mark. */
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

/** Maximum size of a body in bytes, unless its route has another. */
const MAX_BYTES = 16 * 1024;
/** Maximum nesting of a body's arrays and objects. The game needs only a few levels. */
const MAX_DEPTH = 40;
/** How many leaderboards are read at the same time, and how many requests may wait for that. */
const BOARDS = { running: 2, waiting: 1000 };

/**
 * Parsing a larger body blocks everybody for a moment. So these wait for each other, and other requests get their turn in
 * between.
 */
const LARGE_BYTES = 32 * 1024;
const MAX_WAITING_BODIES = 200;

/** The next two limits hold for this period. */
const PERIOD_MS = 10_000;
/**
 * Maximum number of requests; a page sends about five. `pilot` is for a signed-in pilot, `address` for all others at an
 * address. The latter counts each route separately, so that a flood of one kind doesn't keep newcomers from signing in.
 */
const MAX_REQUESTS = { pilot: 300, address: 3000 };
/** The same for the size of all bodies. A page saves up to 150 KB. */
const MAX_BODY_BYTES = { pilot: 2 * 1024 * 1024, address: 16 * 1024 * 1024 };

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
}

/** Returns a function that handles requests under `/api/`. For all others it returns false and does nothing. */
export async function createRouter(
  routeTables: Routes[],
  { clientOf = () => "", pilotOf = () => undefined }: RouterOptions = {},
) {
  const routes = new Map(routeTables.flatMap((table) => Object.entries(table)));
  const paths = new Set([...routes.keys()].map((key) => key.slice(key.indexOf(" ") + 1)));
  const boards = new Queue(BOARDS.running, BOARDS.waiting);
  const largeBodies = new Queue(1, MAX_WAITING_BODIES);
  const pilotRequests = new RateLimit(MAX_REQUESTS.pilot, PERIOD_MS);
  const addressRequests = new RateLimit(MAX_REQUESTS.address, PERIOD_MS);
  const pilotBytes = new RateLimit(MAX_BODY_BYTES.pilot, PERIOD_MS);
  const addressBytes = new RateLimit(MAX_BODY_BYTES.address, PERIOD_MS);
  const app = fastify({ exposeHeadRoutes: false });
  app.removeAllContentTypeParsers();
  app.addContentTypeParser("*", { parseAs: "string" }, async (_: FastifyRequest, text: string) => text);
  const send = (reply: FastifyReply, value: unknown) => {
    return reply.headers(HEADERS).type("application/json; charset=utf-8").send(toJson(value));
  };

  for (const [key, route] of routes) {
    const options: Route = typeof route === "function" ? { handle: route } : route;
    const { handle, admit, isBoard, maxBytes: bodyLimit = MAX_BYTES } = options;
    const [method = "", url = ""] = key.split(" ");
    const callOf = (request: IncomingMessage): Call => ({ request, client: clientOf(request), body: undefined });
    app.route({
      method,
      url,
      bodyLimit,
      async onRequest({ raw }) {
        const client = clientOf(raw);
        const pilot = pilotOf(raw);
        if (!(pilot ? pilotRequests.allows(pilot) : addressRequests.allows(`${client} ${url}`))) throw tooMany();
        await admit?.(callOf(raw));
        const { "content-length": length, "transfer-encoding": encoding } = raw.headers;
        const bytes = encoding ? bodyLimit : Number(length ?? 0);
        if (bytes > bodyLimit) throw new Refusal(413, "body-too-large");
        if (!(pilot ? pilotBytes.allows(pilot, bytes) : addressBytes.allows(client, bytes))) throw tooMany();
      },
      async handler({ raw, body }, reply) {
        const text = typeof body === "string" ? body : "";
        const call = callOf(raw);
        const answer = async () => callHandler(handle, { ...call, body: parseBody(text) });
        const queue = isBoard ? boards : text.length > LARGE_BYTES ? largeBodies : undefined;
        return send(reply, await (queue?.run(call, answer) ?? answer()));
      },
    });
  }

  // A hook, because Fastify would read the body before it calls the handler for unknown addresses.
  app.addHook("onRequest", async ({ is404, raw }) => {
    if (!is404) return;
    throw paths.has(pathOf(raw)) ? new Refusal(405, "method-not-allowed") : new Refusal(404, "not-found");
  });
  app.setErrorHandler(async (error: Error & { statusCode?: number }, { raw }, reply) => {
    let refusal = error;
    if (error.statusCode === 413) refusal = new Refusal(413, "body-too-large");
    else if (error.statusCode && error.statusCode < 500) refusal = new Refusal(400, "invalid-json");
    if (!(refusal instanceof Refusal)) {
      console.error(`${raw.method} ${pathOf(raw)} failed:`, error);
      refusal = new Refusal(500, "internal-error");
    }
    const { status, message, details } = refusal as Refusal;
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
