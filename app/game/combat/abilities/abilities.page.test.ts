/** Plays each ship's ability, passives and auto-cast in the running game. */
import { beforeAll, describe, expect, it, vi } from "vitest";
import { meteorAt, raiderAt, startRun, stopSpawning } from "../../../../test/fight";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { CoinRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { HEROES } from "../../core/tables";
import { seedRandom } from "../../core/values/random";
import { coinsFrom } from "../threats/coin-drops";
import { updateCoins } from "../threats/coins";
import { applyShipKillPassive } from "../threats/kill-passives";
import { updateAbilityCooldowns } from "../threats/ship-defence";
import { ensureShipAbilityState } from "./auto-cast-boost";

// Opens the game once, so the tests share one page and have to set up their own state. `fly`
// begins a run with the chosen ship and no spawning; a test then places its threats or coins,
// triggers something, steps the game with `advance` and reads `run` or the text on the ability
// card. Sixty steps make one second of game time.
beforeAll(() => openGame());

/**
 * The ship is chosen before the run starts, since the run is set up for the current hero. With
 * spawning stopped, a test meets just the threats that it places itself.
 */
function fly(ship: string): void {
  progress.hero = ship;
  startRun();
  stopSpawning();
}

/** Places meteors around the ship that don't fall. */
function hangMeteors(count: number): VirizaRecord[] {
  // Enough health to outlast the hits, so that damage shows as a value below 1000 and not as a
  // missing meteor.
  const tough = { health: 1000, maxHealth: 1000 };
  return Array.from({ length: count }, (_, i) => meteorAt(4 * Math.cos(i), 3 + i, 4 * Math.sin(i), tough));
}

const button = () => document.getElementById("universalAbilityButton") as HTMLElement;
const card = () => document.getElementById("universalAbilityCooldown")?.textContent;
/**
 * The keyup matters too: without it the key would still count as held at the next press. The
 * events bubble, so listeners on the document or window get them.
 */
const pressKey = () => {
  for (const type of ["keydown", "keyup"]) {
    document.body.dispatchEvent(new KeyboardEvent(type, { code: "Digit1", key: "1", bubbles: true, cancelable: true }));
  }
};
/**
 * Three routes to the same ability. The button and the service are looked up at the time of the
 * call, not when this table is built.
 */
const TRIGGERS = {
  key: pressKey,
  button: () => button().click(),
  pad: () => services.VirizaControlsV107?.trigger("ability"),
};

// The columns are ship, input, duration and cooldown, both in seconds.
it.each([
  ["scout", "key", 3, 14],
  ["knight", "button", 6.5, 22],
  ["spark", "pad", 6, 16],
  ["lunar", "key", 8, 20],
  ["plasma", "button", 6.5, 20],
  ["miner", "pad", 9, 21],
  ["void", "key", 6, 22],
  ["sentinel", "button", 2.6, 20],
  ["phantom", "pad", 5, 18],
] as const)("%s: the ability works when triggered by %s", (ship, device, duration, cooldown) => {
  // The spies are in place before the run starts, so that warnings from its setup count as well.
  const logged = [vi.spyOn(console, "warn"), vi.spyOn(console, "error")];
  fly(ship);
  const meteors = hangMeteors(6);
  // Disable guns and auto-cast, so that only the ability does damage.
  run.lastShotTime = ensureShipAbilityState().lastAutoCastAt = Number.POSITIVE_INFINITY;
  const effects = () => services.VirizaAbilitiesV2?.activeEffects();

  TRIGGERS[device]();
  // Seconds are rounded up: the knight's 6.5 s reads "Active 7s".
  expect(card()).toBe(`Active ${Math.ceil(duration)}s`);
  // 29 steps and one drawn frame come to half a second, the 0.5 that is subtracted further down.
  advance(29);
  drawFrames(1);
  expect(effects()).toBeGreaterThan(0);

  // The menu pauses everything.
  const before = { effects: effects(), health: meteors.map(({ health }) => health) };
  ops.toggleMenu();
  // Three seconds would use up the scout's whole ability if the clock ran on behind the menu.
  advance(180);
  drawFrames(1);
  expect({ effects: effects(), health: meteors.map(({ health }) => health) }).toEqual(before);
  ops.toggleMenu();
  expect(card()).toBe(`Active ${Math.ceil(duration - 0.5)}s`);

  // A second trigger is refused. Half a second has gone by, so the remaining time, rounded up,
  // still equals the full cooldown.
  TRIGGERS[device]();
  expect(run.damageNoticeText).toContain(` cooling down: ${cooldown}s.`);

  // With the half second from before, this goes past the end of the ability. The card is redrawn
  // on HUD updates, hence the explicit call.
  advance(duration * 60);
  ops.updateHud();
  expect(meteors.some(({ health }) => health < 1000)).toBe(true);
  expect(card()).toMatch(/^Cooldown \d+s$/);
  // Another 1.5 s lets shots and lights that are still under way finish.
  advance(90);
  expect(effects()).toBe(0);
  advance(cooldown * 60);
  ops.updateHud();
  expect(card()).toBe("Ready");
  expect(logged.flatMap(({ mock }) => mock.calls)).toEqual([]);
});

it("an ability ends with its run, and only hits threats that are in play", () => {
  fly("scout");
  hangMeteors(6);
  ops.activateVirizaShipAbility();
  advance(10);
  ops.clearDangerObjects(); // as at the end of a wave
  // Read after the clearing, so that just points earned by leftover strikes would change it.
  const { score } = run;
  advance(120);
  expect(run.score).toBe(score);

  fly("void");
  ops.activateVirizaShipAbility();
  advance(30);
  ops.gameOver("Over.");
  expect(services.VirizaAbilitiesV2?.activeEffects()).toBe(0);
  // The new run starts well within the void's 22 s cooldown, so this shows that the cooldown
  // doesn't carry over.
  fly("void");
  expect(card()).not.toContain("Cooldown");
});

it("the gravity lens pulls in coins that have landed", () => {
  fly("lunar");
  coinsFrom({ x: 8, y: 5, z: 0 }, 2);
  const [resting, falling] = run.coins as [CoinRecord, CoinRecord];
  resting.falling = false;
  // Moves straight up and down, so any change in x would come from the lens.
  falling.vel.set(0, 5, 0);
  ops.activateVirizaShipAbility();
  advance(20);
  expect([resting.mesh.position.x < 3, falling.mesh.position.x]).toEqual([true, 8]);
});

it.each([
  ["scout", 1],
  ["knight", 0.4],
  ["phantom", 0.08],
])("%s: a hit does %f of its damage while the ability is active", (ship, share) => {
  fly(ship);
  const damageTaken = () => {
    // Removes whatever else could absorb the hit: shield, armor and the grace period left by the
    // previous hit.
    Object.assign(run, { shieldReady: false, playerArmor: 0, playerHealth: 5000, playerHitGraceUntil: 0 });
    seedRandom(1); // so that the phantom doesn't evade it
    ops.applyPlayerDamage(1000);
    return 5000 - run.playerHealth;
  };
  // Measured before the ability starts. The test compares a ratio, so other modifiers of the
  // damage cancel out: a share of 0.4 means 400 where 1000 got through.
  const plain = damageTaken();
  ops.activateVirizaShipAbility();
  expect(damageTaken() / plain).toBeCloseTo(share);
});

describe("passives and auto-casts", () => {
  it.each([
    ["scout", { comboStreak: 6 }, "carrierIntegrity"],
    ["sentinel", {}, "playerArmor"],
    ["plasma", {}, "playerHealth"],
  ] as const)("%s: destroying a boss repairs something", (ship, state, gain) => {
    fly(ship);
    // Low values leave room below the maximum, where a repair can show.
    Object.assign(run, { playerHealth: 10, playerArmor: 0, carrierIntegrity: 100 }, state);
    const before = run[gain];
    applyShipKillPassive(stage.player.position, true);
    expect(run[gain]).toBeGreaterThan(before);
  });

  it("miner: kills drop coins, and the ability doubles their value", () => {
    fly("miner");
    const coinValue = () => {
      const before = run.runCoins;
      applyShipKillPassive({ x: 5, y: 5, z: 0 }, true);
      expect(run.coins[0]?.mesh.position.x).toBe(5);
      // Puts the coin on the ground right at the ship, so that one update collects it.
      Object.assign(run.coins[0] as CoinRecord, { falling: false, value: 10 }).mesh.position.set(0, 0, 0);
      stage.player.position.set(0, 0, 0);
      updateCoins();
      return run.runCoins - before;
    };
    const plain = coinValue();
    ops.activateVirizaShipAbility();
    expect(coinValue() - plain).toBe(10);
  });

  it("knight: repairs itself once it is damaged and the cooldown is over", () => {
    fly("knight");
    // The wait is already over after these 12 s, as the state starts 8 s ahead. Only the missing
    // need holds the cast back.
    advance(60 * 12);
    expect(run.shipAutoCasts).toBe(0);
    // Just under the 0.58 at which the hull counts as low.
    run.playerHealth = 0.57 * ops.getMaxHealth();
    const hull = run.playerHealth;
    advance(1);
    expect(run.shipAutoCasts).toBe(1);
    // 18 is the knight's basic repair, with no growth yet in the first sector.
    expect(run.playerHealth).toBe(hull + 18);
    // Damaged again, so that from here on just the wait decides: no cast after 17 s, one by about
    // 18.2 s.
    run.playerHealth = hull;
    advance(60 * 17);
    expect(run.shipAutoCasts).toBe(1);
    advance(70);
    expect(run.shipAutoCasts).toBe(2);
  });

  it("scout: hits the closest threats, and ships before meteors at the same distance", () => {
    fly("scout");
    stage.player.position.set(0, 0, 0);
    // These three are closest and take three of the scout's four hits. The raider and the last
    // meteor are equally far away and compete for the fourth.
    for (const z of [-1, 0, 1]) meteorAt(3, 1, z);
    const raider = raiderAt(5, 0);
    const meteor = meteorAt(0, 5, raider.mesh.position.y);
    const { health } = raider;
    ensureShipAbilityState().lastAutoCastAt = Number.NEGATIVE_INFINITY;
    ops.updateShipPassiveAbilities(clock.now());
    expect([raider.health < health, meteor.health]).toEqual([true, 100]);
  });

  it("the emergency shield blocks one hit, and the knight's recharges", () => {
    fly("knight");
    const hull = run.playerHealth;
    expect(ops.applyPlayerDamage(30)).toBe(false);
    expect({ hull: run.playerHealth, shield: run.shieldReady }).toEqual({ hull, shield: false });
    const now = clock.now();
    // The recharge needs more than 45,000 ms, so it is still missing at exactly that time.
    updateAbilityCooldowns(now + 45_000);
    expect(run.shieldReady).toBe(false);
    updateAbilityCooldowns(now + 45_001);
    expect(run.shieldReady).toBe(true);
  });
});

it("every ship has a fallback ability", () => {
  const signature = services.VirizaAbilitiesV2;
  // Without this service the game has to use its fallback abilities. It is put back after the
  // loop.
  delete services.VirizaAbilitiesV2;
  const warnings = vi.spyOn(console, "warn");
  const names = HEROES.map(({ id }) => {
    fly(id);
    hangMeteors(4);
    expect(ops.activateVirizaShipAbility()).toBe(true);
    advance(120);
    return document.getElementById("universalAbilityName")?.textContent;
  });
  services.VirizaAbilitiesV2 = signature;
  expect(new Set(names).size).toBe(9);
  expect(names[0]).toBe("Relay Volley");
  expect(warnings.mock.calls).toEqual([]);
});
