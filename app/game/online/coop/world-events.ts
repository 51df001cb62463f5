/** Packs the squad's world events into messages, and checks received ones. */
import type { MessageOf, RoomMessage, WorldEvent } from "../../core/online-messages";
import { roundTo } from "../../core/tables";

type LengthOf<Kind> = Extract<WorldEvent, readonly [Kind, ...unknown[]]>["length"];

/** How many elements each kind has at least, with the letter that it starts with. A newer page may send more. */
const LENGTHS: { readonly [Kind in WorldEvent[0]]: LengthOf<Kind> } = { s: 11, h: 3, k: 2, g: 2, c: 3, f: 6 };
/** The service refuses longer messages. */
const MAX_IN_A_MESSAGE = 40;

/** To three decimals, which keeps the messages short. */
export const rounded = (value: number) => roundTo(value, 3);

function isValid(event: unknown): event is WorldEvent {
  if (!Array.isArray(event) || !(event.length >= LENGTHS[event[0] as WorldEvent[0]])) return false;
  if (!event.every((value) => typeof value === "string" || Number.isFinite(value))) return false;
  return event[0] !== "h" || event[2] >= 0;
}

/** The valid events of a message, in their order. */
export function readEvents({ ev }: { ev?: unknown }): WorldEvent[] {
  return Array.isArray(ev) ? ev.filter(isValid) : [];
}

/** Distributes the events over as many messages as they need, and empties the list. */
export function takeMessages(events: WorldEvent[]): MessageOf<RoomMessage, "world">[] {
  const messages = [];
  while (events.length > 0) messages.push({ type: "world" as const, ev: events.splice(0, MAX_IN_A_MESSAGE) });
  return messages;
}
