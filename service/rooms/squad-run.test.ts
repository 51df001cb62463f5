/** Simulated squads: whole runs and races in a millisecond. */
import { expect, test } from "vitest";
import type { MessageOf, PageMessage, SquadMode, WorldEvent } from "../../app/game/core/online-messages.ts";
import { handleRoomMessage, MessageReader } from "./messages.ts";
import { addPilot, createRoom, disconnectPilot, isFlying, type Pilot, removePilot } from "./room.ts";
import { roomState } from "./room-state.ts";
import {
  endRun,
  relayWorldEvents,
  revivePilot,
  setDowned,
  setLobbyReady,
  setReady,
  updateRoom,
  updateShip,
} from "./squad-run.ts";
import { callSupport } from "./support.ts";
import { hitWeeklyBoss } from "./weekly.ts";

/**
 * Plays squads through the room's rules on a simulated clock and checks what the pilots are sent
 * and what state the room ends up in. `createSquad` builds one room and hands out short commands,
 * which a test calls in order. Each command changes the room, applies the rules for the current
 * simulated time and moves the outbox into `sent` and `messages`. Time stands still except in
 * `wait`, which also lets the flying ships report. Order matters, as the first pilot to fly starts
 * the run and becomes the host. The last test needs no room and feeds JSON to a message reader.
 */
const STEP_MS = 100;
const NOTHING = { kills: 0, damage: 0, revives: 0 };
/**
 * The room's own bookkeeping reads just the kind "s" and the id "m1", which a later `["k", "m1"]`
 * refers to. The numbers are only passed on.
 */
const METEOR: WorldEvent = ["s", "m1", 0, 0, 9, 1, 5, 1, 0, 0, 0];

/** A room with the pilots "a", "b" and so on. `sent` lists who was sent which type of message, in `messages` are the messages. */
function createSquad(
  size: number,
  { mode = "coop" as SquadMode, difficulty = "standard", sectors = {} as Record<string, number> } = {},
) {
  const room = createRoom("AAAAAA", { mode, difficulty, isPrivate: false });
  const request = { hero: "falcon", role: "vanguard" } as MessageOf<PageMessage, "join">;
  const join = (id: string) => addPilot(room, { id, name: id.toUpperCase() }, request);
  // The ids come from "abcd", so a size above 4 still gives four pilots.
  const pilots = Object.fromEntries([..."abcd"].slice(0, size).map((id) => [id, join(id)]));
  const pilot = (id: string) => pilots[id] as Pilot;
  const sent: string[] = [];
  const messages: object[] = [];
  let now = 1_000_000;

  // The rules run right after the change, so a change and its consequences are recorded together:
  // when the last ship ends its run, `run-summary` is in `sent` as soon as the command returns.
  function after(act: () => void): void {
    act();
    updateRoom(room, now);
    // `splice(0)` empties the outbox while handing its messages over. Otherwise the next command
    // would record them again.
    for (const { to, message } of room.outbox.splice(0)) {
      sent.push(`${to.map(({ id }) => id).join("")}: ${message.type}`);
      messages.push(message);
    }
  }
  return {
    room,
    sent,
    messages,
    pilot,
    now: () => now,
    /** Lets time pass. Ships send their state ten times a second, except the silent ones. */
    wait(seconds: number, silent = "") {
      // `end` is fixed at the start while `now` grows, so `wait(2.1)` makes 21 steps. One big jump
      // would not do: ships must report in between, or all of them would seem silent.
      for (const end = now + seconds * 1000; now < end; ) {
        now += STEP_MS;
        // All ships report before the rules run once for this step, so nobody's place in the list
        // makes it look silent.
        after(() => {
          for (const ship of room.pilots) {
            // A silent ship goes on flying, but its `heardAt` grows old. This is what tells it
            // from a ship that has lost the connection.
            if (!isFlying(ship) || silent.includes(ship.id)) continue;
            const position = { x: 0, y: 0, z: 0 };
            const place = { position, yaw: 0, roll: 0, sector: sectors[ship.id] ?? 1, wave: 1 };
            updateShip(room, ship, now, { type: "input", ...place, health: 80, score: 100 });
          }
        });
      }
    },
    fly: (ids: string, achieved = {}) => {
      // The rules run after each pilot, not after all of them. With `fly("ab")`, "a" is already
      // the host when "b" joins the run.
      for (const id of ids)
        after(() => setReady(room, pilot(id), now, { ...NOTHING, ...achieved, ready: true, alone: false }));
    },
    // To the room, a run alone is "not ready" plus `alone`: the pilot doesn't join the squad's
    // stats, and the lobby doesn't wait for it unless it gets ready there.
    flyAlone: (id: string) => after(() => setReady(room, pilot(id), now, { ...NOTHING, ready: false, alone: true })),
    lobby: (ids: string, ready = true) => {
      // One by one again: if somebody is flying, "a" starts the countdown at once and "b" gets a
      // message of its own, not a shared "ab".
      for (const id of ids) after(() => setLobbyReady(room, pilot(id), now, { type: "lobby-ready", ready }));
    },
    // A score of 0 can't lower what the ship has reported before, because the room keeps the
    // higher one.
    endRun: (id: string, score = 0) => after(() => endRun(room, pilot(id), now, { type: "run-end", score })),
    rest: (id: string) => after(() => handleRoomMessage(room, pilot(id), now, { type: "rest" })),
    down: (id: string) => after(() => setDowned(room, pilot(id), now, { type: "downed", down: true })),
    revive: (id: string, target: string) => after(() => revivePilot(room, pilot(id), now, { type: "revive", target })),
    world: (id: string, ...ev: WorldEvent[]) =>
      after(() => relayWorldEvents(room, pilot(id), now, { type: "world", ev })),
    support: (id: string) => after(() => callSupport(room, pilot(id), now)),
    leave: (id: string) => after(() => removePilot(room, id)),
    // Unlike `leave`, this keeps the pilot's place in the room for a while, so the squad's report
    // still waits for it.
    disconnect: (id: string) => after(() => disconnectPilot(room, pilot(id), now)),
    // `pilots` isn't updated, so later commands go on using the pilot object from the start.
    join: (id: string) => after(() => join(id)),
  };
}
type Squad = ReturnType<typeof createSquad>;

test("a pilot is out after the squad's run, until another run starts, also one alone", () => {
  const squad = createSquad(2);
  squad.fly("ab");
  const isOut = () => squad.pilot("a").runEnded;
  squad.endRun("a");
  // "b" still flies, so the squad's run goes on and only the pilot's own flag has changed.
  expect(isOut()).toBe(true);
  squad.flyAlone("a");
  expect(isOut()).toBe(false);
});

test.each<[what: string, act: (squad: Squad) => void, hostId: string]>([
  ["the first one to fly", () => {}, "a"],
  ["the next one when its run ends", (squad) => squad.endRun("a"), "b"],
  ["the next one when it leaves", (squad) => squad.leave("a"), "b"],
  ["the next one when it loses the connection", (squad) => squad.disconnect("a"), "b"],
  [
    "still the next one when it is back after that",
    (squad) => [squad.disconnect("a"), squad.join("a"), squad.fly("a")],
    "b",
  ],
  ["the same one while it is down", (squad) => squad.down("a"), "a"],
  ["the next one when its wave ends", (squad) => squad.rest("a"), "b"],
  ["the next one when it pauses", (squad) => [Object.assign(squad.pilot("a"), { paused: true }), squad.wait(0.1)], "b"],
  ["the same one after a short silence", (squad) => squad.wait(1.5, "a"), "a"],
  ["the next one after a long silence", (squad) => squad.wait(2.1, "a"), "b"],
  ["the third one if the first two are silent", (squad) => squad.wait(2.1, "ab"), "c"],
  ["the same one if all are silent", (squad) => squad.wait(10, "abc"), "a"],
  ["nobody if only the lobby is left", (squad) => [..."abc"].map(squad.leave), ""],
])("the host is %s", (_what, act, hostId) => {
  // The fourth pilot stays in the lobby, so the room isn't empty when "a", "b" and "c" have left.
  // A pilot who doesn't fly can't become host.
  const squad = createSquad(4);
  squad.fly("abc");
  // Gives all three the same fresh `heardAt`, from which the silences in the cases are measured.
  squad.wait(1);
  act(squad);
  expect(squad.room.hostId).toBe(hostId);
});

test("a silent host is replaced by the most advanced pilot, whose next break is the furthest away", () => {
  const squad = createSquad(4, { sectors: { a: 5, b: 1, c: 30, d: 2 } });
  squad.fly("abcd");
  // "a" counts as silent after 2 s. Of the others, "c" is in sector 30, ahead of "d" in 2 and "b"
  // in 1.
  squad.wait(3, "a");
  expect(squad.room.hostId).toBe("c");
  // "a" reports again here, but a responsive host keeps its role, so the role doesn't jump back
  // and forth.
  squad.wait(3);
  expect(squad.room.hostId).toBe("c");
});

// Many waits lie just beside a limit. Support is free again after exactly 60 s, as no time
// remains, and a combo still counts at exactly 4 s but not at 5 s. The report stops waiting for a
// silent ship after 60 s, hence 61. If all ships are silent, nobody has finished and no report is
// sent, even after 70 s.
test.each<[what: string, act: (squad: Squad) => unknown, sent: string[]]>([
  ["one of three is not ready", (squad) => squad.lobby("ab"), []],
  [
    "one of three is still not ready after 15 s",
    (squad) => [squad.lobby("ab"), squad.wait(15)],
    ["ab: start-countdown"],
  ],
  ["one is ready, one idles, one is flying", (squad) => [squad.fly("a"), squad.lobby("c")], ["c: start-countdown"]],
  [
    "one gets ready during a run alone",
    (squad) => [squad.flyAlone("a"), squad.lobby("a"), squad.flyAlone("a"), squad.lobby("bc")],
    ["abc: start-countdown"],
  ],
  ["all three are ready", (squad) => squad.lobby("abc"), ["abc: start-countdown"]],
  [
    "the third one is flying",
    (squad) => [squad.fly("c"), squad.lobby("ab")],
    ["a: start-countdown", "b: start-countdown"],
  ],
  ["the third one flies alone", (squad) => [squad.flyAlone("c"), squad.lobby("ab")], ["ab: start-countdown"]],
  ["the third one leaves", (squad) => [squad.lobby("ab"), squad.leave("c")], ["ab: start-countdown"]],
  ["one is no longer ready", (squad) => [squad.lobby("ab"), squad.lobby("a", false), squad.lobby("c")], []],
  [
    "one is ready again during the countdown",
    (squad) => [squad.lobby("abc"), squad.lobby("a", false), squad.lobby("a")],
    ["abc: start-countdown", "a: start-countdown"],
  ],
  [
    "one is ready again after the countdown was cancelled",
    (squad) => [squad.lobby("abc"), squad.lobby("abc", false), squad.lobby("a")],
    ["abc: start-countdown"],
  ],
  [
    "one is ready again after the countdown",
    (squad) => [squad.lobby("abc"), squad.wait(4), squad.lobby("a")],
    ["abc: start-countdown"],
  ],
  [
    "one gets ready at the very moment of the launch",
    (squad) => {
      // With "a" flying, "b" needn't wait for "c", so its countdown starts at once.
      squad.fly("a");
      squad.lobby("b");
      squad.wait(1);
      // Moves the launch to the current moment, so that "c" gets ready exactly when the countdown
      // ends.
      squad.room.countdownAt = squad.now();
      // `countdownAt` is no longer in the future, so "c" is not told of this launch. The launch
      // clears the readiness of "b", who was ready a second earlier, but keeps that of "c".
      squad.lobby("c");
      // The first step starts a new countdown for "c" alone. It lasts 3 s, so no second launch
      // gets in here.
      squad.wait(1);
    },
    ["b: start-countdown", "c: start-countdown"],
  ],

  ["two of three still fly", (squad) => [squad.fly("abc"), squad.endRun("a"), squad.wait(70)], []],
  [
    "all runs have ended",
    (squad) => [squad.fly("abc"), [..."abc"].map((id) => squad.endRun(id))],
    ["abc: run-summary"],
  ],
  [
    "the last one flying is silent",
    (squad) => [squad.fly("ab"), squad.endRun("a"), squad.wait(61, "b")],
    ["a: run-summary"],
  ],
  ["the last one flying leaves", (squad) => [squad.fly("ab"), squad.endRun("a"), squad.leave("b")], ["a: run-summary"]],
  [
    "the last one flying has just lost the connection",
    (squad) => [squad.fly("ab"), squad.endRun("a"), squad.disconnect("b"), squad.wait(29)],
    [],
  ],
  [
    "the last one flying does not reconnect",
    (squad) => [squad.fly("ab"), squad.endRun("a"), squad.disconnect("b"), squad.wait(31)],
    ["a: run-summary"],
  ],
  ["one starts again", (squad) => [squad.fly("ab"), squad.endRun("a"), squad.fly("a"), squad.endRun("b")], []],
  ["all are in a menu", (squad) => [squad.fly("ab"), squad.wait(70, "ab")], []],

  ["one revives another", (squad) => [squad.fly("ab"), squad.down("b"), squad.revive("a", "b")], ["b: revived"]],
  ["one revives another who is not down", (squad) => [squad.fly("ab"), squad.revive("a", "b")], []],
  ["one revives itself", (squad) => [squad.fly("ab"), squad.down("b"), squad.revive("b", "b")], []],

  [
    "one calls support twice, and another from the lobby",
    (squad) => [squad.fly("ab"), squad.support("a"), squad.support("a"), squad.support("c")],
    ["ab: support-used", "a: support-cooldown"],
  ],
  [
    "one calls support again after a minute",
    (squad) => [squad.fly("a"), squad.support("a"), squad.wait(60), squad.support("a")],
    ["a: support-used", "a: support-used"],
  ],
  [
    "two call support within 4 s",
    (squad) => [squad.fly("ab"), squad.support("a"), squad.wait(4), squad.support("b")],
    ["ab: support-used", "ab: support-used", "ab: team-combo"],
  ],
  [
    "two call support within 5 s",
    (squad) => [squad.fly("ab"), squad.support("a"), squad.wait(5), squad.support("b")],
    ["ab: support-used", "ab: support-used"],
  ],

  ["the host reports a meteor", (squad) => [squad.fly("ab"), squad.world("a", METEOR)], ["b: world"]],
  [
    "a client reports a meteor and the carrier",
    (squad) => [squad.fly("ab"), squad.world("b", METEOR, ["c", 0, 9])],
    [],
  ],
  ["a pilot in the lobby reports a hit", (squad) => [squad.fly("ab"), squad.world("c", ["h", "m", 5])], []],
])("what three pilots are sent when %s", (_what, act, sent) => {
  const squad = createSquad(3);
  act(squad);
  // The whole list is compared, so a message too many, a wrong recipient or another order fails as
  // well.
  expect(squad.sent).toEqual(sent);
});

test("a pilot who was disconnected when the race ended learns it on return and starts no new race", () => {
  const race = createSquad(2, { mode: "race" });
  race.fly("ab");
  race.wait(170);
  // 10 s before the end of the race. "b" is still in the room when it ends, so the room can note
  // that it missed this.
  race.disconnect("b");
  race.wait(15);
  race.join("b");
  // Empties the array in place, because `after` goes on writing to this same one.
  race.sent.length = 0;
  race.fly("b");
  expect([race.sent, race.room.raceEndsAt, race.pilot("b").flying]).toEqual([["b: race-over"], 0, false]);
  // The note was cleared by the first attempt, so this one starts a new race.
  race.fly("b");
  expect(race.pilot("b").flying).toBe(true);
});

test("a race ends for all at once and is won by kills, each counted once", () => {
  const race = createSquad(3, { mode: "race" });
  race.fly("ab");
  const meteor = (id: string): WorldEvent => ["s", id, 0, 0, 9, 1, 5, 1, 0, 0, 0];
  // "a" is the host, so its meteors are accepted. It ends up with 1 kill and 40 damage.
  race.world("a", meteor("m1"), meteor("m2"), meteor("m3"), ["h", "m1", 40], ["k", "m1"]);
  // "m1" is already gone and "m4" was never reported, so only "m2" and "m3" count: 2 kills for
  // "b".
  race.world("b", ["k", "m1"], ["k", "m2"], ["k", "m3"], ["k", "m4"]);
  race.wait(179);
  race.endRun("a", 700);
  race.fly("a"); // another try belongs to the same race
  expect(race.sent.filter((message) => !message.endsWith("world"))).toEqual([]);
  // Reaches exactly 180 s. The end of the race and the report fall into the same update, so they
  // are the last two messages. The team's score is 700 + 100: the 100 that "a" reports in its new
  // try doesn't replace its 700.
  race.wait(1);
  expect(race.messages.slice(-2)).toMatchObject([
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
  race.endRun("a"); // the pages also report the end themselves
  // A late report must not get as far as `joinRun`, which would start a new race with empty stats.
  expect(race.room.stats).toEqual([]);
});

test("after a restart of the service, what the pilots have achieved before still counts, but only once", () => {
  const squad = createSquad(2);
  const achieved = { kills: 7, damage: 90, revives: 2 };
  squad.fly("a", achieved);
  squad.fly("b", { kills: 10 });
  // Raises "a" from the 7 kills it brought along to 8.
  squad.world("a", METEOR, ["k", "m1"]);
  squad.disconnect("a");
  squad.join("a");
  // The page reports the same achievements again, but "a" is already in the stats, so they are not
  // added a second time.
  squad.fly("a", achieved);
  squad.endRun("a");
  squad.endRun("b");
  // "b" leads the list with 10 kills, but a revive is worth 5 in the choice of the MVP: "a" has 8
  // + 2 × 5 = 18 points.
  expect(squad.messages.at(-1)).toMatchObject({
    mvp: "a",
    players: [
      { id: "b", kills: 10 },
      { id: "a", kills: 8, damage: 90, revives: 2 },
    ],
  });
});

test("a squad destroys the weekly boss in about ten minutes, and the next run starts with a new one", () => {
  const weekly = createSquad(3, { difficulty: "weekly" });
  weekly.fly("abc");
  let seconds = 0;
  // Without a boss the loop would end at once, and the check for more than 7 minutes would fail.
  for (; weekly.room.weeklyBoss?.hull; seconds++) {
    for (let hit = 0; hit < 10; hit++) {
      weekly.wait(0.1);
      // Hits closer than 250 ms don't count. In steps of 100 ms every third one does, so three
      // pilots make about 10 hits a second.
      for (const id of "abc") hitWeeklyBoss(weekly.room, weekly.pilot(id), weekly.now());
    }
  }
  // At 10 hits a second, a hull of 8000 takes 800 s with a closed core. The three cores raise the
  // average damage by a factor of 1.33, 1.5 or 1.25, which gives about 10, 9 or 11 minutes. The
  // limits leave room for each.
  expect(seconds / 60).toBeGreaterThan(7);
  expect(seconds / 60).toBeLessThan(13);
  const bossHealth = () => roomState(weekly.room, weekly.now()).expedition.operation?.bossHealth;
  expect(bossHealth()).toBe(0);
  weekly.wait(11); // the next sector has its usual boss
  expect(bossHealth()).toBeUndefined();
  // The run must be over first, since the boss is only replaced when a pilot joins empty stats.
  for (const id of "abc") weekly.endRun(id);
  weekly.fly("a");
  expect(bossHealth()).toBe(8000);
});

test("scores are read as whole numbers, because the leaderboards refuse others", () => {
  // A new reader for each score keeps the cases independent of each other.
  const read = (score: unknown) => new MessageReader().read(JSON.stringify({ type: "run-end", score }), 0);
  expect([0, 10.7, -1, "9"].map(read)).toEqual([
    { type: "run-end", score: 0 },
    { type: "run-end", score: 10 },
    undefined,
    undefined,
  ]);
});
