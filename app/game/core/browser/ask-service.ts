/** The way to ask the online service: bounded in time and size, JSON in and out, every failure with a message for the player. */
import { serviceRoot } from "./service-address";
import { afterWaiting } from "./time-limit";

const REQUEST_TIMEOUT_MS = 8000;
/** Longest answer, in characters: as long as the largest profile that the service takes. */
const MOST_CHARACTERS = 4 * 1024 * 1024;
export const INVALID_ANSWER = "The online server returned an invalid response. Please try again later.";

/** What the service refused. Its `error` is a code or a sentence; some refusals carry a `message` as well. */
export class OnlineRequestError extends Error {
  constructor(
    message: string,
    readonly status: number,
    readonly data: { error?: string; message?: string; retryAfterMs?: number; [field: string]: unknown },
  ) {
    super(message);
  }
}

export interface RequestOptions {
  method?: "GET" | "POST" | "PUT";
  token?: string;
  body?: object;
  /** Survives the closing of the page. */
  keepalive?: boolean;
  timeoutMs?: number;
}

/** The answer to a request for a path such as "/api/profile". */
export async function askService<Answer = unknown>(path: string, options: RequestOptions = {}): Promise<Answer> {
  const { method = "GET", token, body, keepalive = false, timeoutMs = REQUEST_TIMEOUT_MS } = options;
  const abort = new AbortController();
  const callOff = afterWaiting(timeoutMs, () => abort.abort());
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
      credentials: "omit", // the token says who asks
      redirect: "error",
      signal: abort.signal,
    });
    return readAnswer(reply.ok, reply.status, await reply.text()) as Answer;
  } catch (error) {
    if (abort.signal.aborted) throw new Error("The online server did not respond in time.");
    // Browsers only say that fetching failed.
    if (error instanceof TypeError) throw new Error("The online server could not be reached.", { cause: error });
    throw error;
  } finally {
    callOff();
  }
}

/** Reads an answer, or throws what it says went wrong. Of one without sense its status is the error's cause. */
export function readAnswer(ok: boolean, status: number, text: string): unknown {
  if (text.length > MOST_CHARACTERS) throw new Error(INVALID_ANSWER);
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

/** What is known of a failure: a refusal's code, status and text; nothing for a network that failed. */
export function refusalOf(error: unknown): { status: number; code: string; message?: string; retryAfterMs: number } {
  const refusal = error instanceof OnlineRequestError ? error : undefined;
  return {
    status: refusal?.status ?? 0,
    code: String(refusal?.data.error ?? ""),
    message: refusal?.data.message,
    retryAfterMs: Math.max(0, Number(refusal?.data.retryAfterMs) || 0),
  };
}

/** What a failure tells the player. A code is no sentence, nor is what the browser says of an answer without sense. */
export function messageOf(error: unknown, fallback: string): string {
  const { message } = error as Error;
  const isCode = error instanceof TypeError || /^[a-z-]+$/.test(message);
  return isCode ? refusalOf(error).message || fallback : message || fallback;
}
