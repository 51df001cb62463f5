/** The rules of waves, directives, checkpoint offers and pauses. */

import { beforeEach, describe, expect, it } from "vitest";
import { getSectorModifier } from "../../core/state/sector-conditions";
import "../../all-files";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { CAMPAIGN_ROUTES } from "../../core/tables";
import { iconFor } from "./choice-icons";
import { getMissionObjectiveProgressText } from "./directive";
import { raiderInterval } from "./spawn-director";
import { shiftRunTimersAfterPause } from "./timer-shift";
import { getWaveProgressDisplayText, noProgressTimeout, waveTimeout } from "./wave-progress";

// All tests share the one `run` object, so the fields they read are put back before each.
// `activeRoute: null` matters most: a route left over from an earlier test would change the
// sector's modifier.
beforeEach(() => {
  progress.maxSector = 51; // unlocks everything
  Object.assign(run, { levelIndex: 0, waveIndex: 1, tutorialMode: false, activeRoute: null, enemies: [] });
  Object.assign(run, { runCoins: 0, bestCombo: 0, carrierIntegrity: 1600, carrierMaxIntegrity: 2200 });
});

/**
 * Takes the sector counted from 1, while `levelIndex` counts from 0: `place(8, 1)` sets
 * `levelIndex` 7.
 */
const place = (sector: number, wave: number) => Object.assign(run, { levelIndex: sector - 1, waveIndex: wave });

describe("a wave", () => {
  it.each([
    [8, 1, false, 24_000, 10_500],
    [20, 4, true, 50_800, 14_500],
    [160, 4, true, 62_000, 14_500],
  ])(
    "of %i meteors and %i raiders, boss %s, stalls after %i ms, or %i without progress",
    (meteors, raiders, boss, all, idle) => {
      // The second and third rows differ only in their meteors: 160 instead of 20 add just 11,200
      // ms to the overall limit and leave the limit without progress at 14,500 ms.
      const plan = { regularTarget: meteors, enemyTarget: raiders, boss, totalTarget: 0 };
      expect([waveTimeout(plan), noProgressTimeout(plan)]).toEqual([all, idle]);
    },
  );

  it("describes its progress", () => {
    const plan = { regularTarget: 14, enemyTarget: 2, boss: true, totalTarget: 17 };
    const enemies = [{ health: 3 }, { health: 0 }, { health: Number.NaN }] as EnemyRecord[];
    // 20 meteor kills are shown as 14, the target. The single raider kill fills the raiders' count
    // and not the boss's, so the total is 14 + 1 + 0 = 15 of 14 + 2 + 1 = 17.
    Object.assign(run, { waveVirizaAirKills: 20, waveEnemyKills: 1, enemies });
    expect(getWaveProgressDisplayText(plan)).toBe(
      "Virizas 14/14 | Raiders 1/2 | Boss 0/1 | Enemies remaining 2 | Total 15/17",
    );
  });

  it.each([
    [1, 1, 6_020],
    [7, 3, 4_755.7],
  ])("in sector %i, wave %i, spawns a raider every %d ms", (sector, wave, ms) => {
    // Sector 1, wave 1 gives 6,200 - 180 = 6,020 ms. Sector 7, wave 3 has the full early index of
    // 5, so 6,200 - 800 - 540 = 4,860 ms remain before the late index and the modifier's enemy
    // rate are applied.
    place(sector, wave);
    expect(raiderInterval()).toBeCloseTo(ms, 1);
  });
});

it("combines a sector's modifier with the route", () => {
  place(8, 1);
  expect(getSectorModifier()).toMatchObject({ id: "virizaSurge", virizaRate: 1.32 });
  run.activeRoute = CAMPAIGN_ROUTES.find((row) => row.id === "storm") ?? null;
  // Has to be read again after the route was set, because joining builds a new object. Rates
  // multiply, while damage and score bonuses add up.
  const { name, virizaRate, damageBonus, scoreBonus } = getSectorModifier();
  expect(name).toBe("Solar Storm / Viriza Surge");
  expect(virizaRate).toBeCloseTo(1.32 * 1.22);
  expect([damageBonus, scoreBonus]).toEqual([0.16, 0.12]);
});

it.each([
  // sector, directive, target, progress with the carrier at 1600 of 2200 and nothing else done
  [1, "protectCarrier", 72, "72%/72% integrity"],
  [6, "protectCarrier", 70, "70%/70% integrity"],
  [36, "protectCarrier", 58, "58%/58% integrity"],
  [2, "breakRaiders", 3, "0/3 raiders"],
  [3, "salvageRun", 19, "0/19 coins"],
  [4, "virizaScreen", 27, "0/27 meteors"],
  [5, "comboSignal", 10, "0/10 combo"],
])("the directive of sector %i is %s with target %i", (sector, id, target, text) => {
  // The carrier stands at 1600 / 2200 = 72.7 %, yet sector 6 shows 70 % and sector 36 shows 58 %:
  // progress is never shown beyond the target.
  const directive = ops.createMissionObjective(sector - 1);
  expect(directive).toMatchObject({ id, target });
  expect(getMissionObjectiveProgressText(directive)).toBe(text);
  if (id === "protectCarrier") expect(directive?.description).toContain(`above ${target}%`);
});

it("offers consecutive modules and routes, wrapping round at the end of their tables", () => {
  place(1, 2);
  expect(ops.pickRunModuleChoices().map((row) => row.id)).toEqual(["carrierPatch", "targetingAi", "salvageMagnet"]);
  place(2, 3);
  run.runCoins = 34;
  expect(ops.pickCampaignRoutes().map((row) => row.id)).toEqual(["blackmarket", "anomaly", "safe"]);
});

it.each([
  ["Fleet Laser Drone fires: more damage", "drone"],
  ["Salvage the shield", "coin"],
  ["Broadcasting", "cool"],
  ["Anomaly Gate", "star"],
])("a card with the text %j gets the icon %s", (text, icon) => expect(iconFor(text)).toBe(icon));

it("shifts each timestamp of the run once after a pause, and nothing else", () => {
  const enemy: Record<string, unknown> = { nextShotAt: 900, hitReactUntil: 0, createdAt: 5, orbitAngle: 2 };
  // The enemy refers to itself, so the walk through its fields must recognise what it has visited.
  // A second visit would move `nextShotAt` to 10,900 instead of 5,900, or never end.
  enemy.self = enemy;
  // An instance of a class stands for an engine object hanging on the enemy. Its `bornAt` has to
  // stay 7.
  enemy.scene = new (class {
    bornAt = 7;
  })();
  Object.assign(run, {
    enemies: [enemy],
    wavePauseUntil: Number.POSITIVE_INFINITY,
    waveStartedAt: 1000,
    waveStragglerSince: 50,
    lastSpawnTime: 0,
    lastDashTime: -9999,
  });
  shiftRunTimersAfterPause(5000);
  // A pause of unknown length must change nothing; added to the fields, NaN would spoil each
  // timer. Zero, negative and infinite times also stay as they are.
  shiftRunTimersAfterPause(Number.NaN);
  expect(enemy).toMatchObject({ nextShotAt: 5900, hitReactUntil: 0, createdAt: 5, scene: { bornAt: 7 } });
  expect(run).toMatchObject({
    wavePauseUntil: Number.POSITIVE_INFINITY,
    waveStartedAt: 6000,
    waveStragglerSince: 5050,
    lastSpawnTime: 0,
    lastDashTime: -9999,
  });
});
