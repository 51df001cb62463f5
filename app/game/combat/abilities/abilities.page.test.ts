/** What ships can do, as it is played: the ability that the pilot fires, and what a ship does by itself. */
import { beforeAll, describe, expect, it, vi } from "vitest";
import { keepQuiet, meteorAt, raiderAt, startRun } from "../../../../test/fight";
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
import { ensureShipAbilityState } from "./auto-cast-boost";
import { updateAbilityCooldowns } from "./defence";

beforeAll(() => openGame());

function fly(ship: string): void {
  progress.hero = ship;
  startRun();
  keepQuiet();
}

/** Meteors round the ship that don't fall. */
function hangMeteors(count: number): VirizaRecord[] {
  const tough = { health: 1000, maxHealth: 1000 };
  return Array.from({ length: count }, (_, i) => meteorAt(4 * Math.cos(i), 3 + i, 4 * Math.sin(i), tough));
}

const button = () => document.getElementById("universalAbilityButton") as HTMLElement;
const card = () => document.getElementById("universalAbilityCooldown")?.textContent;
const pressKey = () => {
  for (const type of ["keydown", "keyup"]) {
    document.body.dispatchEvent(new KeyboardEvent(type, { code: "Digit1", key: "1", bubbles: true, cancelable: true }));
  }
};
const HANDS = {
  key: pressKey,
  button: () => button().click(),
  pad: () => services.VirizaControlsV107?.trigger("ability"),
};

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
] as const)("the %s fires its ability by %s", (ship, hand, duration, cooldown) => {
  const complaints = [vi.spyOn(console, "warn"), vi.spyOn(console, "error")];
  fly(ship);
  const meteors = hangMeteors(6);
  // Guns and auto-cast are silent, so that only the ability hurts.
  run.lastShotTime = ensureShipAbilityState().lastAutoCastAt = Number.POSITIVE_INFINITY;
  const effects = () => services.VirizaAbilitiesV2?.activeEffects();

  HANDS[hand]();
  expect(card()).toBe(`Active ${Math.ceil(duration)}s`);
  advance(29);
  drawFrames(1);
  expect(effects()).toBeGreaterThan(0);

  // Behind the menu nothing moves on.
  const before = { effects: effects(), health: meteors.map(({ health }) => health) };
  ops.toggleMenu();
  advance(180);
  drawFrames(1);
  expect({ effects: effects(), health: meteors.map(({ health }) => health) }).toEqual(before);
  ops.toggleMenu();
  expect(card()).toBe(`Active ${Math.ceil(duration - 0.5)}s`);

  HANDS[hand]();
  expect(run.damageNoticeText).toContain(` cooling down: ${cooldown}s.`);

  advance(duration * 60);
  ops.updateHud();
  expect(meteors.some(({ health }) => health < 1000)).toBe(true);
  expect(card()).toMatch(/^Cooldown \d+s$/);
  advance(90);
  expect(effects()).toBe(0);
  advance(cooldown * 60);
  ops.updateHud();
  expect(card()).toBe("Ready");
  expect(complaints.flatMap(({ mock }) => mock.calls)).toEqual([]);
});

it("leaves nothing of an ability to the next run, and strikes only what is in play", () => {
  fly("scout");
  hangMeteors(6);
  ops.activateVirizaShipAbility();
  advance(10);
  ops.clearDangerObjects(); // as at the end of a wave
  const { score } = run;
  advance(120);
  expect(run.score).toBe(score);

  fly("void");
  ops.activateVirizaShipAbility();
  advance(30);
  ops.gameOver("Over.");
  expect(services.VirizaAbilitiesV2?.activeEffects()).toBe(0);
  fly("void");
  expect(card()).not.toContain("Cooldown");
});

it("the lens draws coins in that have come to rest", () => {
  fly("lunar");
  coinsFrom({ x: 8, y: 5, z: 0 }, 2);
  const [resting, falling] = run.coins as [CoinRecord, CoinRecord];
  resting.falling = false;
  falling.vel.set(0, 5, 0);
  ops.activateVirizaShipAbility();
  advance(20);
  expect([resting.mesh.position.x < 3, falling.mesh.position.x]).toEqual([true, 8]);
});

it.each([
  ["scout", 1],
  ["knight", 0.4],
  ["phantom", 0.08],
])("a hit on the %s whose ability acts does %f of its harm", (ship, share) => {
  fly(ship);
  const harm = () => {
    Object.assign(run, { shieldReady: false, playerArmor: 0, playerHealth: 5000, playerHitGraceUntil: 0 });
    seedRandom(1); // the phantom does not evade it
    ops.applyPlayerDamage(1000);
    return 5000 - run.playerHealth;
  };
  const plain = harm();
  ops.activateVirizaShipAbility();
  expect(harm() / plain).toBeCloseTo(share);
});

describe("by itself", () => {
  it.each([
    ["scout", { comboStreak: 6 }, "carrierIntegrity"],
    ["sentinel", {}, "playerArmor"],
    ["plasma", {}, "playerHealth"],
  ] as const)("the %s gains from the end of a boss", (ship, state, gain) => {
    fly(ship);
    Object.assign(run, { playerHealth: 10, playerArmor: 0, carrierIntegrity: 100 }, state);
    const before = run[gain];
    ops.applyShipKillPassive(stage.player.position, true);
    expect(run[gain]).toBeGreaterThan(before);
  });

  it("the miner finds coins in what it destroys, and its ability doubles their worth", () => {
    fly("miner");
    const worth = () => {
      const before = run.runCoins;
      ops.applyShipKillPassive({ x: 5, y: 5, z: 0 }, true);
      expect(run.coins[0]?.mesh.position.x).toBe(5);
      Object.assign(run.coins[0] as CoinRecord, { falling: false, value: 10 }).mesh.position.set(0, 0, 0);
      stage.player.position.set(0, 0, 0);
      updateCoins();
      return run.runCoins - before;
    };
    const plain = worth();
    ops.activateVirizaShipAbility();
    expect(worth() - plain).toBe(10);
  });

  it("the knight mends itself as soon as it is hurt and its time has come", () => {
    fly("knight");
    advance(60 * 12);
    expect(run.shipAutoCasts).toBe(0);
    run.playerHealth = 0.57 * ops.getMaxHealth();
    const hull = run.playerHealth;
    advance(1);
    expect(run.shipAutoCasts).toBe(1);
    expect(run.playerHealth).toBe(hull + 18);
    run.playerHealth = hull;
    advance(60 * 17);
    expect(run.shipAutoCasts).toBe(1);
    advance(70);
    expect(run.shipAutoCasts).toBe(2);
  });

  it("the scout strikes what is nearest to its place, a ship before a meteor that is as near", () => {
    fly("scout");
    stage.player.position.set(0, 0, 0);
    for (const z of [-1, 0, 1]) meteorAt(3, 1, z);
    const raider = raiderAt(5, 0);
    const meteor = meteorAt(0, 5, raider.mesh.position.y);
    const { health } = raider;
    ensureShipAbilityState().lastAutoCastAt = Number.NEGATIVE_INFINITY;
    ops.updateShipPassiveAbilities(clock.now());
    expect([raider.health < health, meteor.health]).toEqual([true, 100]);
  });

  it("a shield takes one hit, and the knight's comes back", () => {
    fly("knight");
    const hull = run.playerHealth;
    expect(ops.applyPlayerDamage(30)).toBe(false);
    expect({ hull: run.playerHealth, shield: run.shieldReady }).toEqual({ hull, shield: false });
    const now = clock.now();
    updateAbilityCooldowns(now + 45_000);
    expect(run.shieldReady).toBe(false);
    updateAbilityCooldowns(now + 45_001);
    expect(run.shieldReady).toBe(true);
  });
});

it("without the signature abilities every ship has a plain one", () => {
  const signature = services.VirizaAbilitiesV2;
  delete services.VirizaAbilitiesV2;
  const complaints = vi.spyOn(console, "warn");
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
  expect(complaints.mock.calls).toEqual([]);
});
