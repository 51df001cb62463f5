import { expect, test } from "vitest";
import { invitedRoom } from "./invite";
import { readEvents, takeMessages, type WorldEvent } from "./world-events";

const METEOR = ["s", "m1", 1, 2, 9, 0.04, 17, 1.62, 0, 0.01, "iron-golden"];

test.each<[what: string, event: unknown, isTaken: boolean]>([
  ["a meteor", METEOR, true],
  ["one that is nothing special", [...METEOR.slice(0, -1), 0], true],
  ["one without its end", METEOR.slice(0, -1), false],
  ["a place that is none", METEOR.with(2, null as never), false],
  ["a hit", ["h", "m1", 3.5], true],
  ["a hit that heals", ["h", "m1", -3.5], false],
  ["a kill", ["k", "m1"], true],
  ["a shot", ["f", "s", 1, 2, 3, ""], true],
  ["a word that nobody knows", ["x", "m1"], false],
  ["no event at all", "k", false],
])("%s: %j", (_what, event, isTaken) => {
  expect(readEvents({ ev: [event, ["g", "m2"]] })).toEqual([...(isTaken ? [event] : []), ["g", "m2"]]);
});

test("many events leave in several messages, the oldest first", () => {
  const events = Array.from({ length: 85 }, (_, index): WorldEvent => ["k", `m${index}`]);
  const messages = takeMessages(events);
  expect(messages.map(({ ev }) => ev.length)).toEqual([40, 40, 5]);
  expect(messages[2]?.ev[4]).toEqual(["k", "m84"]);
  expect(events).toEqual([]);
});

test.each([
  ["?room=ab-12cd9", "AB12CD"],
  ["?room=%3Cb%3E", "B"],
  ["?x=1", ""],
  ["", ""],
])("the address %j leads into room %j", (search, room) => {
  expect(invitedRoom(search)).toBe(room);
});
