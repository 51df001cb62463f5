/** A pilot's ticket back into a room. It is signed, so the service may believe it, also after a restart. */
import { readSigned, sign } from "../secrets.ts";
import type { Room } from "./room.ts";

/** Tickets from before are of no use. */
const DAY_MS = 86_400_000;

export interface Seat extends Pick<Room, "code" | "mode" | "difficulty" | "isPrivate"> {
  pilot: string;
  writtenAt: number;
}

export function writeSeat(room: Room, pilot: string, key: string, now: number): string {
  const { code, mode, difficulty, isPrivate } = room;
  return sign({ code, mode, difficulty, isPrivate, pilot, writtenAt: now } satisfies Seat, key);
}

/** `undefined` for what is no ticket of this pilot's. */
export function readSeat(ticket: string, pilot: string, key: string, now: number): Seat | undefined {
  const seat = readSigned<Seat>(ticket, key);
  return seat?.pilot === pilot && now - seat.writtenAt < DAY_MS ? seat : undefined;
}
