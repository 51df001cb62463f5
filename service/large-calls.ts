/**
 * A large body or answer takes its size in memory several times over. So only some are under way at once, whoever asks for
 * them: all the others are small, and have their room.
 */
import type { ServerResponse } from "node:http";

/** Bytes. No pilot's profile comes near. */
const LARGE = 256 * 1024;
const MOST_LARGE = 16;

const underWay = new Set<ServerResponse>();

/** Whether a call may have so many bytes under way. A large one counts until its answer has gone out. */
export function hasRoomFor(bytes: number, response: ServerResponse): boolean {
  if (bytes <= LARGE || underWay.has(response)) return true;
  // An answer that waits for an earlier one does not close when its caller leaves.
  for (const other of underWay) if (other.req.socket.destroyed) underWay.delete(other);
  if (response.req.socket.destroyed || underWay.size >= MOST_LARGE) return false;
  underWay.add(response);
  response.once("close", () => underWay.delete(response));
  return true;
}
