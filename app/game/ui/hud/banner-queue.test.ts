import { expect, test } from "vitest";
import { type Banner, BannerQueue, type BannerSubject } from "./banner-queue";

const say = (id: string, about: BannerSubject, more: Partial<Banner> = {}): Banner => ({
  id,
  about,
  title: id,
  ...more,
});

/** What the stage shows after each event: a banner that is added, or milliseconds that pass. */
test.each<[string, (Banner | number)[], (string | null)[]]>([
  [
    "a lighter one waits",
    [say("boss", "boss", { ms: 2000 }), say("event", "mission"), 2000, 1800],
    ["boss", "boss", "event", null],
  ],
  [
    "a weightier one interrupts",
    [say("event", "mission", { ms: 3000 }), 500, say("hit", "danger"), 1800],
    ["event", "event", "hit", "event"],
  ],
  [
    "what has less than a second left is not taken up",
    [say("event", "mission"), 900, say("hit", "danger"), 1800],
    ["event", "event", "hit", null],
  ],
  ["of equal weight the newer speaks", [say("one", "boss"), say("two", "boss")], ["one", "two"]],
  [
    "a newer one of the same name replaces the older",
    [say("one", "boss", { ms: 5000 }), say("one", "boss"), 1800],
    ["one", "one", null],
  ],
  [
    "a boss's news wait for the attack that it has announced, under the same name",
    [say("b2", "danger"), say("b2", "boss", { title: "phase", ms: 2400 }), 1800, 2400],
    ["b2", "b2", "phase", null],
  ],
  [
    "a countdown lets a discovery speak and counts on",
    [say("count", "countdown", { ms: Number.POSITIVE_INFINITY }), say("unlock", "discovery"), 1800],
    ["count", "unlock", "count"],
  ],
  [
    "so it does for a discovery that had to wait, however long both take",
    [
      say("hit", "danger", { ms: 4000 }),
      say("count", "countdown", { ms: Number.POSITIVE_INFINITY }),
      say("unlock", "discovery", { ms: 6500 }),
      4000,
      6500,
    ],
    ["hit", "hit", "hit", "unlock", "count"],
  ],
  [
    "after eight seconds it is forgotten",
    [say("long", "boss", { ms: 8100 }), say("hint", "hint"), 4000, 4101],
    ["long", "long", "long", null],
  ],
  [
    "what is no longer true is not said",
    [say("hit", "danger"), say("gone", "boss", { isTrue: () => false }), 1800],
    ["hit", "hit", null],
  ],
])("%s", (_, events, shown) => {
  const queue = new BannerQueue();
  const seen = events.map((event) => {
    if (typeof event === "number") queue.pass(event);
    else queue.add(event);
    return queue.current?.title ?? null;
  });
  expect(seen).toEqual(shown);
});

/** News of five seconds among other events; `null` clears the stage for a new run. */
test.each<[string, (Banner | number | null)[], boolean]>([
  ["heard to its end", [5000], true],
  ["interrupted in its last second", [4100, say("hit", "danger"), 8001], true],
  ["interrupted and taken up again", [600, say("hit", "danger"), 1800, 4400], true],
  ["replaced by its like", [600, say("news", "discovery")], false],
  ["kept waiting too long", [say("boss", "boss", { ms: 9000 }), 8001], false],
  ["cut short by a new run", [3000, null], false],
])("news %s counts as read: %s", (_, events, wasRead) => {
  const queue = new BannerQueue();
  const ends: boolean[] = [];
  queue.add(say("news", "discovery", { ms: 5000, onEnd: (isRead) => ends.push(isRead) }));
  for (const event of events) {
    if (event === null) queue.clear();
    else if (typeof event === "number") queue.pass(event);
    else queue.add(event);
  }
  expect(ends).toEqual([wasRead]);
});

test("while the coach speaks, only what may be heard does", () => {
  const queue = new BannerQueue();
  queue.add(say("event", "mission", { ms: 3000 }));
  queue.pass(100, ({ about }) => about === "danger");
  expect(queue.current).toBeNull();
  queue.pass(100);
  expect(queue.current?.id).toBe("event");
});
