/*
 * Compares only the ids that remain and their order, with the current time fixed at 0, so that a
 * line's age comes from its `sentAt` alone.
 */
import { expect, test } from "vitest";
import { addLine, mergeLine, type ShownLine } from "./chat-lines";

const line = (id: string, text = id, sentAt = 0): ShownLine => ({ id, playerId: "", name: "", text, sentAt });
const own = (id: string, text: string, sentAt = 0): ShownLine => ({ ...line(id, text, sentAt), pending: true });

// The late echo is exactly 15,000 ms old: 0 - (-15,000) is not below the limit, so "a" is appended
// and "p1" stays pending.
test.each([
  ["a new line", [line("a")], line("b"), ["a", "b"]],
  ["a line that is known", [line("a"), line("b")], line("a", "again"), ["a", "b"]],
  ["a line without an id", [line("a")], line(""), ["a"]],
  ["the echo of the first of two equal lines", [own("p1", "hi"), own("p2", "hi")], line("a", "hi"), ["a", "p2"]],
  ["an echo that is too late", [own("p1", "hi", -15_000)], line("a", "hi"), ["p1", "a"]],
  [
    "the 51st line",
    Array.from({ length: 50 }, (_, n) => line(`${n}`)),
    line("new"),
    [...Array(49).keys()].map((n) => `${n + 1}`).concat("new"),
  ],
])("merges %s", (_, lines, received, ids) => {
  expect(mergeLine(lines, received, 0).map(({ id }) => id)).toEqual(ids);
});

test("an own line drops the oldest one, too", () => {
  const full = Array.from({ length: 50 }, (_, n) => line(`${n}`));
  expect(addLine(full, own("mine", "hi"))).toHaveLength(50);
});
