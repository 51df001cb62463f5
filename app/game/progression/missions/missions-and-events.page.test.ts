/** Wave missions and sector events in the browser: how they are won and lost, what they change and what they pay. */
import { beforeAll, beforeEach, describe, expect, it } from "vitest";
import { holdFire, meteorAt, startRun, stopSpawning } from "../../../../test/fight";
import { advance, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { seedRandom } from "../../core/values/random";
import type { EventId } from "../events/events.data";
import { startBreak } from "../run/wave-break";
import { prepareWave } from "../run/wave-start";
import type { CargoEscort } from "./cargo-escort";
import type { MissionId } from "./missions.data";

// The page is opened once and shared, so counters carry over from test to test. The tests
// therefore compare with values they read beforehand.
beforeAll(() => openGame());

/**
 * `advance()` counts steps of a sixtieth of a second.
 */
const SECOND = 60;
/**
 * Looked up at each call, because the services needn't exist yet when this module is loaded.
 */
const missions = () => services.virizaMissions as NonNullable<typeof services.virizaMissions>;
const events = () => services.virizaEvents as NonNullable<typeof services.virizaEvents>;
const counted = (key: string) => services.virizaLive?.get(key) ?? 0;
/**
 * Undefined while the card is hidden. Runs of white space from the template are collapsed, so that
 * the text can be compared.
 */
const cardText = () => document.querySelector<HTMLElement>("#msnCard:not([hidden])")?.textContent?.replace(/\s+/g, " ");

beforeEach(() => {
  // A fixed seed makes the random choices repeatable, including those in the tests that count how
  // often something happens.
  seedRandom(5);
  progress.maxSector = 5;
  fly(5);
  advance(2 * SECOND); // by now, a random mission would have started
  // Enough integrity for the carrier to survive all the deck hits of a test.
  Object.assign(run, { carrierIntegrity: 1e6, carrierMaxIntegrity: 1e6 });
});

/** Starts a run in which nothing spawns by itself and the ship doesn't fire. */
function fly(sector: number): void {
  startRun(sector);
  hold();
}

/**
 * Also called after `prepareWave()`, so that the newly prepared wave is held back as well.
 */
function hold(): void {
  stopSpawning();
  holdFire();
  // No time since the start of the wave can ever add up, as any time minus infinity stays below
  // zero.
  run.waveStartedAt = Number.POSITIVE_INFINITY;
}

/**
 * Sets the meteor off directly instead of letting it fall, so a hit takes no simulation time.
 */
const hitDeck = (x = 8, z = 0, extra = {}) => ops.detonateVirizaOnPlatform(meteorAt(x, 9, z, extra));
const repeat = (times: number, act: () => void) => {
  for (let i = 0; i < times; i++) act();
};

const hitDeckUncounted = () => hitDeck(8, 0, { excludeWaveProgress: true });

/**
 * Offset along z alone, so `distance` is exactly what the mission measures. The table uses 2.55
 * and 2.65, on either side of the limit of 2.6.
 */
function hitNearCargo(distance: number): void {
  const { at } = missions().current as CargoEscort;
  hitDeck(at.x, at.z + distance);
}

const spawnRammer = () => services.virizaTypesV2?.spawn("rammer") as VirizaRecord;
const shootRammer = () => ops.destroyViriza(spawnRammer(), true);

/**
 * Sets the phase by hand instead of waiting for the charge. Such a rammer no longer counts for the
 * mission.
 */
function shootChargingRammer(): void {
  const rammer = spawnRammer();
  if (rammer.__mt) rammer.__mt.phase = "charge";
  ops.destroyViriza(rammer, true);
}

/**
 * Clears both kinds of brief invulnerability, or the damage might be ignored. The hull of 90
 * survives the 30 points even without armour, so the run goes on.
 */
const hurtShip = (armor: number) => {
  Object.assign(run, { playerArmor: armor, playerHitGraceUntil: 0, dashInvulnerableUntil: 0, playerHealth: 90 });
  ops.applyPlayerDamage(30);
};
const endWave = () => startBreak("wave");

describe("missions", () => {
  // Each row has the mission, a description, the outcome, the actions and the text on the card.
  // Some rows are still undecided after their actions and are settled by the end of the wave: the
  // escort that is hit out of range wins at 0% of the way.
  it.each<[MissionId, string, "done" | "failed", () => void, string]>([
    ["hold", "three hits", "done", () => repeat(3, hitDeck), "3/3 meteors on the deck"],
    ["hold", "more than three hits", "failed", () => repeat(6, hitDeck), "4/3 meteors on the deck"],
    [
      "hold",
      "hits that don't count for the wave",
      "done",
      () => repeat(9, hitDeckUncounted),
      "0/3 meteors on the deck",
    ],
    ["rammers", "four rammers shot", "done", () => repeat(4, shootRammer), "4/4 Rammers destroyed"],
    ["rammers", "four that had charged", "failed", () => repeat(4, shootChargingRammer), "0/4 Rammers destroyed"],
    ["untouched", "a hard hit on the armour", "done", () => hurtShip(90), "No hull damage yet"],
    ["untouched", "a hit that exceeds the armour", "failed", () => hurtShip(2), "Hull was hit"],
    ["untouched", "a hit on the hull", "failed", () => hurtShip(0), "Hull was hit"],
    ["escort", "the drone arrives", "done", () => advance(42 * SECOND + 2), "Cargo 3/3 hull - 100% of the way"],
    [
      "escort",
      "hits out of range",
      "done",
      () => repeat(5, () => hitNearCargo(2.65)),
      "Cargo 3/3 hull - 0% of the way",
    ],
    ["escort", "three hits", "failed", () => repeat(3, () => hitNearCargo(2.55)), "Cargo 0/3 hull - 0% of the way"],
  ])("%s: %s", (id, _, outcome, play, text) => {
    const hasWon = outcome === "done";
    missions().start(id);
    // A copy, because the game goes on changing the original object.
    const stats = { ...missions().stats, counted: counted("missions") };
    play();
    // Read after the actions, so that only what the end of the wave pays is measured.
    const before = { coins: progress.coins, score: run.score };
    const isDecided = missions().current?.state !== "active";
    endWave();
    endWave(); // it must be paid only once
    ops.updateHud();
    expect([missions().current?.state, cardText()]).toEqual([outcome, expect.stringContaining(text)]);
    // A mission decided during the actions has been paid before `before` was read, so there is
    // nothing to compare here.
    if (!isDecided) {
      // The runs are in sector 5: 40 + 12 * 5 = 100 coins and 200 * 5 = 1000 points.
      expect([progress.coins - before.coins, run.score - before.score]).toEqual(hasWon ? [100, 1000] : [0, 0]);
    }
    expect({ ...missions().stats, counted: counted("missions") }).toEqual({
      done: stats.done + (hasWon ? 1 : 0),
      failed: stats.failed + (hasWon ? 0 : 1),
      counted: stats.counted + (hasWon ? 1 : 0),
    });
    // Some seconds into the break, the decided mission must be gone and its card hidden.
    advance(4 * SECOND);
    ops.updateHud();
    expect([missions().current, cardText()]).toEqual([null, undefined]);
  });

  it("pays at once if it is won during the wave, and improves the next perk offer", () => {
    missions().start("escort");
    const { coins } = progress;
    // The crossing takes 42 seconds; the two extra steps are a margin. The wave isn't ended here,
    // so the pay can only come from the arrival.
    advance(42 * SECOND + 2);
    expect([progress.coins - coins, services.virizaPerks?.run.rareNext]).toEqual([100, true]);
  });

  it("start in the waves before the boss, once unlocked, and never during the training", () => {
    // Counts in how many of 20 fresh runs the given wave gets a mission. `wave` is counted from 0,
    // and 3 is the boss wave.
    const hasMission = (sector: number, wave: number, prepare = {}) => {
      let count = 0;
      for (let i = 0; i < 20; i++) {
        fly(sector);
        Object.assign(run, { waveIndex: wave }, prepare);
        prepareWave();
        hold();
        advance(75);
        if (missions().current) count++;
      }
      return count;
    };
    // In sector 1 nothing is left to chance: the wave with index 1 has no mission in any run, the
    // one with index 2 has one in all 20.
    expect([hasMission(1, 1), hasMission(1, 2), hasMission(5, 3)]).toEqual([0, 20, 0]);
    // Here it is random, so the count must lie strictly between the two limits.
    expect(hasMission(5, 1)).toBeGreaterThan(6);
    expect(hasMission(5, 1)).toBeLessThan(20);
    expect(hasMission(5, 1, { tutorialMode: true })).toBe(0);
    fly(1);
    // With this progress missions are still locked, so the same wave that gave 20 of 20 above
    // gives none.
    Object.assign(progress, { maxSector: 4, bestSector: 1, sectorBossKills: {} });
    expect(hasMission(1, 2)).toBe(0);
  });

  it("ends with the run, and then counts neither as won nor as lost", () => {
    const stats = { ...missions().stats };
    missions().start("escort");
    ops.gameOver("The hull gave way.");
    expect([missions().current, missions().stats]).toEqual([null, stats]);
  });
});

const newMeteor = () => ops.spawnObstacle(clock.now()) as VirizaRecord;

/** The same meteor, spawned during an event and without it. */
function newMeteors(id: EventId): [VirizaRecord, VirizaRecord] {
  // The same seed before each spawn gives both meteors the same random values, so any difference
  // comes from the event.
  const make = () => {
    seedRandom(11);
    return newMeteor();
  };
  // Must be spawned before the event starts, or it would be changed too.
  const plain = make();
  events().start(id);
  return [make(), plain];
}

describe("events", () => {
  it("golden shower: some meteors pay coins when shot down, even after the event, but not on the deck", () => {
    events().start("golden");
    const golden = Array.from({ length: 40 }, newMeteor).filter(({ __golden }) => __golden);
    // With a chance of 0.45, about 18 of 40 are expected.
    expect(golden.length).toBeGreaterThan(10);
    expect(golden.length).toBeLessThan(27);
    // Ended before the first shot, to show that the mark on the meteor is what pays, not the
    // running event.
    events().stop();
    const isPlain = (meteor: VirizaRecord) => !meteor.specialVirizaType;
    const [shot, landed] = golden.filter(isPlain) as [VirizaRecord, VirizaRecord];
    const pay = (act: () => void) => {
      const { coins } = progress;
      act();
      return progress.coins - coins;
    };
    // The usual pay for a plain meteor is subtracted below, which leaves the bonus of 10 + 2 * 5 =
    // 20 coins. Special meteors are left out, to compare like with like.
    const usual = pay(() =>
      ops.destroyViriza(run.obstacles.find((meteor) => isPlain(meteor) && !meteor.__golden) as VirizaRecord, true),
    );
    expect(pay(() => ops.destroyViriza(shot, true)) - usual).toBe(20);
    // Destroying the same meteor again must not pay a second time.
    expect(pay(() => ops.destroyViriza(shot, true))).toBe(0);
    expect(pay(() => ops.detonateVirizaOnPlatform(landed))).toBe(0);
  });

  it("ion storm: meteors fall faster, and kills give 50 % more points", () => {
    const [fast, plain] = newMeteors("ion");
    expect(fast.speed / plain.speed).toBeCloseTo(1.2);
    expect(ops.getShipSkillBonuses().scoreMultiplier).toBe(1.5);
    // One step more than the event's 14 seconds, so that its end has been reached.
    advance(14 * SECOND + 1);
    expect([events().state.id, ops.getShipSkillBonuses().scoreMultiplier ?? 1]).toEqual(["", 1]);
  });

  it("viriza rain: many small, weak, fast meteors", () => {
    const most = ops.getMaxActiveVirizas();
    const [small, plain] = newMeteors("rain");
    expect(ops.getMaxActiveVirizas()).toBe(most + 6);
    expect(small.health).toBe(Math.ceil(0.35 * plain.health));
    // Rounded to two places, because the products aren't exact in floating point.
    expect([small.speed / plain.speed, small.radius / plain.radius].map((share) => share.toFixed(2))).toEqual([
      "1.25",
      "0.70",
    ]);
  });

  // The columns after the name are hits, coins and repaired hull. In sector 5 the pod pays 40 + 8
  // * 5 = 80 coins. The repair is 30% of the maximum hull, and starting from 50 leaves room for
  // it.
  it.each([
    ["survives pays", 2, 80, 30],
    ["is hit three times doesn't pay", 3, 0, 0],
  ])("supply drop: a pod that %s", (_, hits, coins, hull) => {
    events().start("supply");
    // Kept in a variable, because the state drops the pod when the event stops, and the later hits
    // still need its position.
    const { pod } = events().state;
    Object.assign(run, { playerHealth: 50, carrierIntegrity: 1e6, carrierMaxIntegrity: 1e6 });
    const before = progress.coins;
    // 2.3 is just inside the pod's hit radius of 2.4, and 2.5 in the next line just outside.
    repeat(hits, () => hitDeck(pod?.x, (pod?.z ?? 0) + 2.3));
    repeat(3, () => hitDeck(pod?.x, (pod?.z ?? 0) + 2.5)); // out of range
    // Read after the hits, so that the difference below shows only the repair.
    const { playerHealth } = run;
    advance(15 * SECOND + 1);
    expect([events().state.id, progress.coins - before, run.playerHealth - playerHealth]).toEqual(["", coins, hull]);
  });

  it("happens at random in at most one wave per sector, never in the boss wave, and is counted", () => {
    const before = counted("events");
    let [first, second, boss] = [0, 0, 0];
    for (let i = 0; i < 100; i++) {
      // Forgets the last event's sector, or only the first of the 100 rounds could get one.
      events().state.sectorUsed = 0;
      fly(4);
      // Longer than the 0.6 seconds until the roll and the 3.5 seconds until the start together.
      advance(5 * SECOND);
      if (events().state.id) first++;
      // Noted before `stop()` empties the id. `sectorUsed` stays set, so the later waves of this
      // round must get no event.
      const isUsed = events().state.id !== "";
      events().stop();
      for (const wave of [2, 3]) {
        run.waveIndex = wave;
        prepareWave();
        hold();
        advance(5 * SECOND);
        if (!events().state.id) continue;
        expect(isUsed).toBe(false);
        if (wave === 2) second++;
        else boss++;
        events().stop();
      }
    }
    // At a chance of 0.28, about 28 of 100 first waves get an event, and about 20 of the remaining
    // 72 second waves.
    expect([first > 15 && first < 42, second > 8 && second < 35, boss]).toEqual([true, true, 0]);
    expect(counted("events") - before).toBe(first + second);
  });
});
