/** HTTP requests to the online service. Requests and answers are JSON, and every error has a message for the player. */
import { serviceRoot } from "./service-address";

const REQUEST_TIMEOUT_MS = 8000;
const TICKS = 8;
/** Maximum length of an answer: several times that of the largest profile. */
const MAX_CHARACTERS = 1024 * 1024;
export const UNREACHABLE = "The online server could not be reached.";
export const INVALID_ANSWER = "The online server returned an invalid response. Please try again later.";

/** The service refused a request. `data.error` is a code or a sentence, and `data.message` may have a sentence, too. */
export class OnlineRequestError extends Error {
  constructor(
    message: string,
    readonly status: number,
    readonly data: { error?: string; message?: string; retryAfterMs?: number; [field: string]: unknown },
  ) {
    super(message);
  }
}

interface RequestOptions {
  method?: "GET" | "POST" | "PUT";
  token?: string;
  body?: object;
  /** Lets the request finish even if the page is closed. */
  keepalive?: boolean;
  timeoutMs?: number;
}

/** Sends a request, for example to "/api/profile", and returns the answer. Throws if it fails. */
export async function askService<Answer = unknown>(path: string, options: RequestOptions = {}): Promise<Answer> {
  const { method = "GET", token, body, keepalive = false, timeoutMs = REQUEST_TIMEOUT_MS } = options;
  const timeout = new AbortController();
  // Several short ticks, because a page freezes while it draws its first frame. A single timer would then end before the
  // page has read an answer that is already there.
  let ticks = 0;
  const timer = setInterval(() => ++ticks === TICKS && timeout.abort(), timeoutMs / TICKS);
  const headers: Record<string, string> = {};
  if (token) headers.authorization = `Bearer ${token}`;
  if (body) headers["content-type"] = "application/json";
  try {
    const reply = await fetch(serviceRoot() + path, {
      method,
      headers,
      body: body && JSON.stringify(body),
      keepalive,
      cache: "no-store",
      credentials: "omit", // the token identifies the pilot
      redirect: "error",
      signal: timeout.signal,
    });
    return readAnswer(reply.ok, reply.status, await reply.text()) as Answer;
  } catch (error) {
    if (timeout.signal.aborted) throw new Error("The online server did not respond in time.");
    // The browser's own message only says that fetching failed.
    if (error instanceof TypeError) throw new Error(UNREACHABLE, { cause: error });
    throw error;
  } finally {
    clearInterval(timer);
  }
}

/** Parses an answer, or throws its error. If it isn't valid JSON, `cause` is the HTTP status. */
export function readAnswer(ok: boolean, status: number, text: string): unknown {
  if (text.length > MAX_CHARACTERS) throw new Error(INVALID_ANSWER);
  let data: unknown;
  try {
    data = JSON.parse(text);
  } catch {
    throw new Error(INVALID_ANSWER, { cause: status });
  }
  if (ok) return data;
  const fields = (typeof data === "object" && data !== null ? data : {}) as OnlineRequestError["data"];
  throw new OnlineRequestError(String(fields.error || `Online request failed (${status}).`), status, fields);
}

/** The details of a refused request. They are empty if the error has another reason, such as a broken connection. */
export function refusalOf(error: unknown): { status: number; code: string; message?: string; retryAfterMs: number } {
  const refusal = error instanceof OnlineRequestError ? error : undefined;
  return {
    status: refusal?.status ?? 0,
    code: String(refusal?.data.error ?? ""),
    message: refusal?.data.message,
    retryAfterMs: Math.max(0, Number(refusal?.data.retryAfterMs) || 0),
  };
}

/** An error message for the player. The fallback replaces error codes and the browser's own messages. */
export function messageOf(error: unknown, fallback: string): string {
  const { message } = error as Error;
  const isCode = error instanceof TypeError || /^[a-z-]+$/.test(message);
  return isCode ? refusalOf(error).message || fallback : message || fallback;
}
