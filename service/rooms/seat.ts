/** A pilot's ticket back into a room. Only the service can write one, so it may believe it, also after a restart. */
import { createHmac } from "node:crypto";
import { sameSecret } from "../secrets.ts";
import type { Room } from "./room.ts";

/** Tickets from before are of no use. */
const DAY_MS = 86_400_000;

export interface Seat extends Pick<Room, "code" | "mode" | "difficulty" | "isPrivate"> {
  pilot: string;
  writtenAt: number;
}

const sign = (text: string, key: string) => createHmac("sha256", key).update(text).digest("base64url");

export function writeSeat(room: Room, pilot: string, key: string, now: number): string {
  const { code, mode, difficulty, isPrivate } = room;
  const seat: Seat = { code, mode, difficulty, isPrivate, pilot, writtenAt: now };
  const text = Buffer.from(JSON.stringify(seat)).toString("base64url");
  return `${text}.${sign(text, key)}`;
}

/** `undefined` for what is no ticket of this pilot's. */
export function readSeat(ticket: string, pilot: string, key: string, now: number): Seat | undefined {
  const [text = "", signature = ""] = ticket.split(".");
  if (!sameSecret(signature, sign(text, key))) return undefined;
  const seat: Seat = JSON.parse(Buffer.from(text, "base64url").toString());
  return seat.pilot === pilot && now - seat.writtenAt < DAY_MS ? seat : undefined;
}
