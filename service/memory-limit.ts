/**
 * Large request bodies and responses need several times their size in memory. So only a few of them may be in progress
 * at the same time; smaller ones always may.
 */
import type { ServerResponse } from "node:http";

/** In bytes. Profiles are much smaller. */
const LARGE_BYTES = 256 * 1024;
const MAX_LARGE = 16;

const largeRequests = new Set<ServerResponse>();

/**
 * Returns false if a request must be rejected because too many large ones are in progress. A large one counts until its
 * response has been sent.
 */
export function reserveMemory(bytes: number, response: ServerResponse): boolean {
  if (bytes <= LARGE_BYTES || largeRequests.has(response)) return true;
  // Requests whose caller has gone don't always emit "close": remove them here.
  for (const other of largeRequests) if (other.req.socket.destroyed) largeRequests.delete(other);
  if (response.req.socket.destroyed || largeRequests.size >= MAX_LARGE) return false;
  largeRequests.add(response);
  response.once("close", () => largeRequests.delete(response));
  return true;
}
