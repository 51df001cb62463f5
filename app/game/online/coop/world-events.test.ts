/*
 * Checks that readEvents leaves out invalid events without losing the others, and that
 * takeMessages splits a long list in order.
 */
import { expect, test } from "vitest";
import type { WorldEvent } from "../../core/online-messages";
import { readEvents, takeMessages } from "./world-events";

/**
 * The meteor cases each change one element of this list, on a copy.
 */
const METEOR = ["s", "m1", 1, 2, 9, 0.04, 17, 1.62, 0, 0.01, "iron-golden"];

test.each<[what: string, event: unknown, isValid: boolean]>([
  ["a meteor", METEOR, true],
  ["an ordinary meteor", [...METEOR.slice(0, -1), 0], true],
  ["a meteor without its last element", METEOR.slice(0, -1), false],
  ["a position that is not a number", METEOR.with(2, null as never), false],
  ["a hit", ["h", "m1", 3.5], true],
  ["a hit that heals", ["h", "m1", -3.5], false],
  ["a kill", ["k", "m1"], true],
  ["a shot", ["f", "s", 1, 2, 3, ""], true],
  ["an unknown kind", ["x", "m1"], false],
  ["something else than a list", "k", false],
])("reads %s: %j", (_what, event, isValid) => {
  // The valid event at the end must survive in each case, even after an invalid one.
  expect(readEvents({ ev: [event, ["g", "m2"]] })).toEqual([...(isValid ? [event] : []), ["g", "m2"]]);
});

test("many events are sent in several messages, the oldest first", () => {
  const events = Array.from({ length: 85 }, (_, index): WorldEvent => ["k", `m${index}`]);
  const messages = takeMessages(events);
  expect(messages.map(({ ev }) => ev.length)).toEqual([40, 40, 5]);
  // The first two messages hold 80 events, so index 4 of the third is number 84. The list passed
  // in is emptied.
  expect(messages[2]?.ev[4]).toEqual(["k", "m84"]);
  expect(events).toEqual([]);
});
