/** Squads on a clock of their own: whole runs and races in a millisecond. */
import { expect, test } from "vitest";
import { endRun, revive, setDowned, setLobbyReady, setReady, settle, shareWorld, takeInput } from "./flight.ts";
import { type Mode, Reading, type WorldEvent } from "./messages.ts";
import { enter, isFlying, leave, lose, openRoom, type Pilot } from "./room.ts";
import { stateOf } from "./state.ts";
import { callSupport } from "./support.ts";
import { hitBoss } from "./weekly.ts";

/**
 * The clock moves in these steps, so a test sees a deadline at the first step that reaches it.
 * `pass(2.1)` makes 21 of them, and `pass(0.1)` makes one.
 */
const STEP_MS = 100;
/**
 * Goes straight to `shareWorld`, without the field checks of a real message, so it must have all
 * its elements in their places.
 */
const METEOR: WorldEvent = ["s", "m1", 0, 0, 9, 1, 5, 1, 0, 0, 0];

/** A room with pilots "a", "b" … `told` lists who has heard which message, `words` the messages themselves. */
function squad(size: number, { mode = "coop" as Mode, difficulty = "standard" } = {}) {
  const room = openRoom("AAAAAA", { mode, difficulty, isPrivate: false });
  const join = { hero: "falcon", role: "vanguard" } as const;
  const come = (id: string) => enter(room, { id, name: id.toUpperCase() }, join as Parameters<typeof enter>[2]);
  const pilots = Object.fromEntries([..."abcd"].slice(0, size).map((id) => [id, come(id)]));
  const pilot = (id: string) => pilots[id] as Pilot;
  const told: string[] = [];
  const words: object[] = [];
  let now = 1_000_000;

  // Does what a caller of these rules must do: act, then `settle`, then send the mail. Emptying
  // `room.mail` each time keeps a message from being noted twice.
  function after(act: () => void): void {
    act();
    settle(room, now);
    for (const { to, message } of room.mail.splice(0)) {
      told.push(`${to.map(({ id }) => id).join("")}: ${(message as { type: string }).type}`);
      words.push(message);
    }
  }
  return {
    room,
    told,
    words,
    pilot,
    now: () => now,
    /** Time passes. Ships tell of themselves ten times a second, except those that are silent. */
    pass(seconds: number, silent = "") {
      // A silent ship sends no input, so its `heardAt` grows old, but the room is still settled at
      // each step and can react to that silence.
      for (const end = now + seconds * 1000; now < end; ) {
        now += STEP_MS;
        after(() => {
          for (const ship of room.pilots) {
            if (!isFlying(ship) || silent.includes(ship.id)) continue;
            const position = { x: 0, y: 0, z: 0 };
            // The score stays at 100 and a tally keeps the highest one, so any ship that has sent
            // input counts at least 100 points for the team.
            takeInput(room, ship, now, { type: "input", position, health: 80, wave: 1, score: 100, yaw: 0, roll: 0 });
          }
        });
      }
    },
    // The room is settled after each pilot, so the order of the letters matters: with an empty
    // sky, the first one gets it and begins the run.
    fly: (ids: string) => {
      for (const id of ids) after(() => setReady(room, pilot(id), now, { type: "ready", ready: true } as never));
    },
    // `ready` is false, so the ship doesn't fly for the squad; `alone` makes `launch` leave this
    // pilot out when it asks whether everybody in the lobby is ready.
    flyAlone: (id: string) =>
      after(() => setReady(room, pilot(id), now, { type: "ready", ready: false, alone: true } as never)),
    lobby: (ids: string, ready = true) => {
      for (const id of ids) after(() => setLobbyReady(room, pilot(id), now, { type: "lobby-ready", ready }));
    },
    // The default score takes nothing away, because `endRun` keeps the higher one. Don't pass this
    // function to `map` directly: the index would arrive as the score.
    land: (id: string, score = 0) => after(() => endRun(room, pilot(id), now, { type: "run-end", score })),
    down: (id: string) => after(() => setDowned(room, pilot(id), now, { type: "downed", down: true })),
    revive: (id: string, target: string) => after(() => revive(room, pilot(id), now, { type: "revive", target })),
    world: (id: string, ...ev: WorldEvent[]) => after(() => shareWorld(room, pilot(id), now, { type: "world", ev })),
    support: (id: string) => after(() => callSupport(room, pilot(id), now)),
    leave: (id: string) => after(() => leave(room, id)),
    lose: (id: string) => after(() => lose(room, pilot(id), now)),
    come: (id: string) => after(() => come(id)),
  };
}
type Squad = ReturnType<typeof squad>;

test.each<[what: string, act: (squad: Squad) => void, holder: string]>([
  ["the first one in the air has it", () => {}, "a"],
  ["its run ends", (all) => all.land("a"), "b"],
  ["its page closes", (all) => all.leave("a"), "b"],
  ["its line breaks", (all) => all.lose("a"), "b"],
  ["it is back after that", (all) => [all.lose("a"), all.come("a"), all.fly("a")], "b"],
  ["it is down", (all) => all.down("a"), "a"],
  ["it is silent for a moment", (all) => all.pass(1.5, "a"), "a"],
  ["it is silent for long", (all) => all.pass(2.1, "a"), "b"],
  ["it and the next are silent", (all) => all.pass(2.1, "ab"), "c"],
  ["all are silent", (all) => all.pass(10, "abc"), "a"],
  ["all have left but the pilot in the lobby", (all) => [..."abc"].map(all.leave), ""],
])("who holds the sky: %s", (_what, act, holder) => {
  // The fourth pilot never flies, so it must not get the sky even when the other three have left.
  const all = squad(4);
  all.fly("abc");
  // Everybody is heard up to this moment, so the silence in a case is counted from here.
  all.pass(1);
  act(all);
  expect(all.room.authority).toBe(holder);
});

// Each list is all the mail in its order, so an empty one means that nobody heard a thing. The
// countdown lasts 3 seconds: after 4 it is over and has reset who was ready, so one pilot alone
// starts no other. A ship silent for 60 seconds no longer holds up the report. With a broken line
// the report comes before that, between 29 and 31 seconds, because the lost place is given up.
test.each<[what: string, act: (squad: Squad) => unknown, told: string[]]>([
  ["one of three is not ready", (all) => all.lobby("ab"), []],
  ["all are", (all) => all.lobby("abc"), ["abc: start-countdown"]],
  ["the third one flies", (all) => [all.fly("c"), all.lobby("ab")], ["ab: start-countdown"]],
  ["the third one has a run alone", (all) => [all.flyAlone("c"), all.lobby("ab")], ["ab: start-countdown"]],
  ["the third one leaves", (all) => [all.lobby("ab"), all.leave("c")], ["ab: start-countdown"]],
  ["one has thought better of it", (all) => [all.lobby("ab"), all.lobby("a", false), all.lobby("c")], []],
  [
    "one has thought twice",
    (all) => [all.lobby("abc"), all.lobby("a", false), all.lobby("a")],
    ["abc: start-countdown", "a: start-countdown"],
  ],
  [
    "all have thought better of it, and one twice",
    (all) => [all.lobby("abc"), all.lobby("abc", false), all.lobby("a")],
    ["abc: start-countdown"],
  ],
  ["they wait for the next start", (all) => [all.lobby("abc"), all.pass(4), all.lobby("a")], ["abc: start-countdown"]],

  ["one is out, two fly", (all) => [all.fly("abc"), all.land("a"), all.pass(70)], []],
  ["all are out", (all) => [all.fly("abc"), [..."abc"].map((id) => all.land(id))], ["abc: run-summary"]],
  ["the last one is silent", (all) => [all.fly("ab"), all.land("a"), all.pass(61, "b")], ["a: run-summary"]],
  ["the last one closes the page", (all) => [all.fly("ab"), all.land("a"), all.leave("b")], ["a: run-summary"]],
  ["the last one's line breaks", (all) => [all.fly("ab"), all.land("a"), all.lose("b"), all.pass(29)], []],
  ["and stays broken", (all) => [all.fly("ab"), all.land("a"), all.lose("b"), all.pass(31)], ["a: run-summary"]],
  ["one tries again", (all) => [all.fly("ab"), all.land("a"), all.fly("a"), all.land("b")], []],
  ["nobody is out, all are in a menu", (all) => [all.fly("ab"), all.pass(70, "ab")], []],

  ["a mate is up", (all) => [all.fly("ab"), all.down("b"), all.revive("a", "b")], ["b: revived"]],
  ["nobody is down", (all) => [all.fly("ab"), all.revive("a", "b")], []],
  ["a ship revives itself", (all) => [all.fly("ab"), all.down("b"), all.revive("b", "b")], []],

  [
    "support",
    (all) => [all.fly("ab"), all.support("a"), all.support("a"), all.support("c")],
    ["ab: support-used", "a: support-cooldown"],
  ],
  [
    "support in a minute",
    (all) => [all.fly("a"), all.support("a"), all.pass(60), all.support("a")],
    ["a: support-used", "a: support-used"],
  ],
  [
    "two at once",
    (all) => [all.fly("ab"), all.support("a"), all.pass(4), all.support("b")],
    ["ab: support-used", "ab: support-used", "ab: team-combo"],
  ],
  [
    "two one after the other",
    (all) => [all.fly("ab"), all.support("a"), all.pass(5), all.support("b")],
    ["ab: support-used", "ab: support-used"],
  ],

  ["the holder tells of a meteor", (all) => [all.fly("ab"), all.world("a", METEOR)], ["b: world"]],
  ["another one does", (all) => [all.fly("ab"), all.world("b", METEOR, ["c", "0" as never, 9])], []],
  ["somebody in the lobby does", (all) => [all.fly("ab"), all.world("c", ["h", "m", 5])], []],
])("what three pilots hear when %s", (_what, act, told) => {
  const all = squad(3);
  act(all);
  expect(all.told).toEqual(told);
});

test("a race that ended while a line was broken ends for that page when it is back, and no other begins", () => {
  const race = squad(2, { mode: "race" });
  race.fly("ab");
  race.pass(170);
  // The race ends at 180 seconds, 10 after the line breaks, while the place is still kept.
  // `settle` then notes in `missedEnd` that this pilot wasn't there to hear of it.
  race.lose("b");
  race.pass(15);
  race.come("b");
  race.told.length = 0;
  // This uses up `missedEnd`: `setReady` answers with the end of the race and returns before
  // `tallyOf`, which would begin another race.
  race.fly("b");
  expect([race.told, race.room.raceEndsAt, race.pilot("b").flying]).toEqual([["b: race-over"], 0, false]);
  race.fly("b");
  expect(race.pilot("b").flying).toBe(true);
});

test("a race goes to most kills, each counted once, and ends for all at once", () => {
  const race = squad(3, { mode: "race" });
  race.fly("ab");
  const meteor = (id: string): WorldEvent => ["s", id, 0, 0, 9, 1, 5, 1, 0, 0, 0];
  // The first pilot holds the sky, so its meteors are the ones that can be killed. Its own kill
  // removes "m1"; the other pilot's claims then count for "m2" and "m3", but not for "m1", which
  // is gone, or "m4", which was never announced.
  race.world("a", meteor("m1"), meteor("m2"), meteor("m3"), ["h", "m1", 40], ["k", "m1"]);
  race.world("b", ["k", "m1"], ["k", "m2"], ["k", "m3"], ["k", "m4"]);
  race.pass(179);
  race.land("a", 700);
  race.fly("a"); // another try belongs to the same race
  expect(race.told.filter((word) => !word.endsWith("world"))).toEqual([]);
  race.pass(1);
  // The team score is the 700 of the landing plus the other ship's 100. The later input of 100
  // doesn't lower the 700.
  expect(race.words.slice(-2)).toMatchObject([
    { type: "race-over" },
    {
      type: "run-summary",
      winner: "b",
      teamScore: 800,
      players: [
        { id: "b", name: "B", kills: 2 },
        { id: "a", name: "A", kills: 1, damage: 40 },
      ],
    },
  ]);
  // `endRun` must ignore a pilot who has landed already: a tally made here would begin a new run.
  race.land("a"); // the pages say so themselves as well
  expect(race.room.tallies).toEqual([]);
});

test("a squad brings the weekly boss down in some ten minutes, and the next run finds a whole one", () => {
  const weekly = squad(3, { difficulty: "weekly" });
  weekly.fly("abc");
  let seconds = 0;
  // Each round is one second in which every ship hits ten times. Without a siege the loop would
  // end at once, and the lower limit below would fail.
  for (; weekly.room.siege?.hull; seconds++) {
    for (let hit = 0; hit < 10; hit++) {
      weekly.pass(0.1);
      for (const id of "abc") hitBoss(weekly.room, weekly.pilot(id), weekly.now());
    }
  }
  expect(seconds / 60).toBeGreaterThan(7);
  expect(seconds / 60).toBeLessThan(13);
  const bossHealth = () => {
    const { expedition } = stateOf(weekly.room, weekly.now()) as { expedition: { operation?: { bossHealth: number } } };
    return expedition.operation?.bossHealth;
  };
  expect(bossHealth()).toBe(0);
  weekly.pass(11); // the next sector's boss is an ordinary one
  expect(bossHealth()).toBeUndefined();
  // The last landing brings the report, which empties the tallies. The next ship in the air
  // therefore counts as the first of a new run, and `tallyOf` prepares the siege again.
  for (const id of "abc") weekly.land(id);
  weekly.fly("a");
  expect(bossHealth()).toBe(8000);
});

test("a page's odd score does not keep the squad's result from the boards", () => {
  // A new `Reading` for each score, so that no message affects the next. Fractions are rounded
  // down, and 0 is a valid score, not a missing one.
  const read = (score: unknown) => new Reading().read(JSON.stringify({ type: "run-end", score }), 0);
  expect([0, 10.7, -1, "9"].map(read)).toEqual([
    { type: "run-end", score: 0 },
    { type: "run-end", score: 10 },
    undefined,
    undefined,
  ]);
});
