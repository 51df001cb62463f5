/** The signed token that gives a pilot their place in a room again, even after a restart of the service. */
import { readSigned, sign } from "../secrets.ts";
import type { Room } from "./room.ts";

const VALID_MS = 86_400_000;

export interface ReconnectToken extends Pick<Room, "code" | "mode" | "difficulty" | "isPrivate"> {
  pilot: string;
  writtenAt: number;
}

export function writeReconnectToken(room: Room, pilot: string, key: string, now: number): string {
  const { code, mode, difficulty, isPrivate } = room;
  return sign({ code, mode, difficulty, isPrivate, pilot, writtenAt: now } satisfies ReconnectToken, key);
}

/** Returns `undefined` unless the token is valid and this pilot's own. */
export function readReconnectToken(token: string, pilot: string, key: string, now: number): ReconnectToken | undefined {
  const content = readSigned<ReconnectToken>(token, key);
  return content?.pilot === pilot && now - content.writtenAt < VALID_MS ? content : undefined;
}
