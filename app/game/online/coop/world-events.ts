/**
 * What the pages of a squad tell each other of the sky that they share. Each event is a short list that begins with its
 * kind; numbers are rounded to thousandths.
 */
import { roundTo } from "../../core/tables";

/** A meteor falls: its id, x, z and y, fall speed, health, size, 1 for a boss, drift, and what it is (0: nothing special). */
export type MeteorTold = readonly [
  "s",
  id: string,
  x: number,
  z: number,
  y: number,
  speed: number,
  health: number,
  size: number,
  isBoss: number,
  drift: number,
  marks: string | 0,
];
/** It has lost so much health. */
export type HitTold = readonly ["h", id: string, damage: number];
/** It was shot down in the air. */
export type KillTold = readonly ["k", id: string];
/** It has gone otherwise. */
export type LossTold = readonly ["g", id: string];
/** The carrier's integrity, now and at most. */
export type CarrierTold = readonly ["c", integrity: number, most: number];
/** What a pilot does: a shot to a place ("s"), an ability ("a"), a dodge ("d"), or a repair of the carrier ("rp"). */
export type ActTold = readonly ["f", act: string, x: number, y: number, z: number, word: string];

export type WorldEvent = MeteorTold | HitTold | KillTold | LossTold | CarrierTold | ActTold;

/** Elements of each kind, its name included. */
const LENGTHS: Readonly<Record<WorldEvent[0], number>> = { s: 11, h: 3, k: 2, g: 2, c: 3, f: 6 };
const MOST_IN_A_MESSAGE = 40;

export const rounded = (value: number) => roundTo(value, 3);

function isSound(event: unknown): event is WorldEvent {
  if (!Array.isArray(event) || event.length !== LENGTHS[event[0] as WorldEvent[0]]) return false;
  if (!event.every((value) => typeof value === "string" || Number.isFinite(value))) return false;
  return event[0] !== "h" || event[2] >= 0;
}

/** The events of a message that can be followed, in their order. */
export function readEvents(message: { ev?: unknown }): WorldEvent[] {
  return Array.isArray(message.ev) ? message.ev.filter(isSound) : [];
}

/** Shares events out to as many messages as they need, and leaves the list empty. */
export function takeMessages(events: WorldEvent[]): { type: "world"; ev: WorldEvent[] }[] {
  const messages = [];
  while (events.length > 0) messages.push({ type: "world" as const, ev: events.splice(0, MOST_IN_A_MESSAGE) });
  return messages;
}
