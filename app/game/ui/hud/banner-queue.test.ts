/*
 * Plays lists of events to a `BannerQueue`, in which time passes only through `advance`, so no
 * test has to wait. The first table follows the visible title, the second what `onEnd` reports,
 * and the last test holds a banner back with `mayShow`.
 */
import { expect, test } from "vitest";
import { type Banner, BannerQueue, type BannerSubject } from "./banner-queue";

/**
 * The title repeats the id unless `more` replaces it, so the expected lists can name ids. The
 * boss's new phase needs a title of its own, since it shares its id with the warning. Without `ms`
 * a banner lasts 1800.
 */
const banner = (id: string, about: BannerSubject, more: Partial<Banner> = {}): Banner => ({
  id,
  about,
  title: id,
  ...more,
});

/** The visible banner after each event. An event is a new banner, or a number of milliseconds that pass. */
test.each<[string, (Banner | number)[], (string | null)[]]>([
  [
    "a less important banner waits",
    [banner("boss", "boss", { ms: 2000 }), banner("event", "mission"), 2000, 1800],
    ["boss", "boss", "event", null],
  ],
  [
    "a more important banner interrupts, and the first one comes back",
    [banner("event", "mission", { ms: 3000 }), 500, banner("hit", "danger"), 1800],
    ["event", "event", "hit", "event"],
  ],
  [
    "a banner with less than a second left does not come back",
    [banner("event", "mission"), 900, banner("hit", "danger"), 1800],
    ["event", "event", "hit", null],
  ],
  [
    "the newer banner wins if both are equally important",
    [banner("one", "boss"), banner("two", "boss")],
    ["one", "two"],
  ],
  [
    "a new banner replaces the one with the same id",
    [banner("one", "boss", { ms: 5000 }), banner("one", "boss"), 1800],
    ["one", "one", null],
  ],
  [
    "a boss's new phase waits for the warning of its attack, although both have the same id",
    [banner("b2", "danger"), banner("b2", "boss", { title: "phase", ms: 2400 }), 1800, 2400],
    ["b2", "b2", "phase", null],
  ],
  [
    "a discovery interrupts a countdown, which then comes back",
    [banner("count", "countdown", { ms: Number.POSITIVE_INFINITY }), banner("unlock", "discovery"), 1800],
    ["count", "unlock", "count"],
  ],
  [
    "a countdown comes back even after a discovery that had to wait itself",
    [
      banner("hit", "danger", { ms: 4000 }),
      banner("count", "countdown", { ms: Number.POSITIVE_INFINITY }),
      banner("unlock", "discovery", { ms: 6500 }),
      4000,
      6500,
    ],
    ["hit", "hit", "hit", "unlock", "count"],
  ],
  [
    "a banner is dropped after eight seconds of waiting",
    [banner("long", "boss", { ms: 8100 }), banner("hint", "hint"), 4000, 4101],
    ["long", "long", "long", null],
  ],
  [
    "a banner that is no longer true is dropped",
    [banner("hit", "danger"), banner("gone", "boss", { isTrue: () => false }), 1800],
    ["hit", "hit", null],
  ],
])("%s", (_, events, shown) => {
  // The waiting time counts across events: the hint waits 4000 + 4101 = 8101 ms, which is over the
  // limit of 8000, so it is dropped in the same call that ends the long banner. The endless
  // countdown waits 4000 + 6500 = 10500 ms and still comes back, because the limit does not apply
  // to it.
  const queue = new BannerQueue();
  const seen = events.map((event) => {
    if (typeof event === "number") queue.advance(event);
    else queue.add(event);
    // Noted after each event, so a row needs as many expected titles as it has events; null means
    // that nothing is visible.
    return queue.current?.title ?? null;
  });
  expect(seen).toEqual(shown);
});

/** A banner of five seconds, followed by other events. `null` clears the queue, as a new run does. */
test.each<[string, (Banner | number | null)[], boolean]>([
  ["shown to its end", [5000], true],
  ["interrupted in its last second", [4100, banner("hit", "danger"), 8001], true],
  ["interrupted and shown again", [600, banner("hit", "danger"), 1800, 4400], true],
  ["replaced by one with the same id", [600, banner("news", "discovery")], false],
  ["waiting for too long", [banner("boss", "boss", { ms: 9000 }), 8001], false],
  ["ended by a new run", [3000, null], false],
])("a banner %s counts as read: %s", (_, events, wasRead) => {
  // Less than 1000 ms left counts as read. After 4100 of 5000 ms, 900 are left, so the banner is
  // read even though it never comes back. Replaced after 600 ms, it has 4400 left and is not.
  const queue = new BannerQueue();
  const ends: boolean[] = [];
  queue.add(banner("news", "discovery", { ms: 5000, onEnd: (isRead) => ends.push(isRead) }));
  for (const event of events) {
    if (event === null) queue.clear();
    else if (typeof event === "number") queue.advance(event);
    else queue.add(event);
  }
  // One entry is expected, so a second call of `onEnd` would fail the test as well.
  expect(ends).toEqual([wasRead]);
});

test("banners that may not be shown now wait", () => {
  const queue = new BannerQueue();
  queue.add(banner("event", "mission", { ms: 3000 }));
  // The visible banner first loses 100 of its 3000 ms, then goes back to the waiting ones. The
  // next call has no filter, so it returns with 2900 ms left.
  queue.advance(100, ({ about }) => about === "danger");
  expect(queue.current).toBeNull();
  queue.advance(100);
  expect(queue.current?.id).toBe("event");
});
