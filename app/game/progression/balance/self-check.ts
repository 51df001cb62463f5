/** Checks that the balance is as intended: no sudden jumps in difficulty, and no gun far stronger than the others. */
import { roundTo, WEAPONS, weaponUpgradeCostFor } from "../../core/tables";
import {
  assistFor,
  bossCooldownRange,
  bossHealthFor,
  damageScaleFor,
  enemyHealthFor,
  specialVirizaChanceFor,
  virizaStatsFor,
  wavePlanFor,
} from "./curves";
import { playerUpgradeCostFor } from "./ship-strength";

export const VERSION = "v1.0.11-responsive-combat";

/** A sector's figures, without help, training or elite route. */
interface CurveRow {
  sector: number;
  /** Meteor health in the first wave, and in the third. */
  viriza: number;
  virizaWave3: number;
  meteorsPerWave: number[];
  enemy: number;
  boss: number;
  damageScale: number;
  specialChance: number;
}

/**
 * Builds one row per sector, so index 0 holds sector 1. No assist is passed to any curve, and the
 * wave plans get neither the tutorial nor the elite flag, so the rows show the plain balance.
 */
export function curveTable(lastSector = 60): CurveRow[] {
  return Array.from({ length: lastSector }, (_, index) => {
    const sector = index + 1;
    // `curveErrors` reads these rounded figures rather than the raw curves, so a change smaller
    // than the rounding goes unnoticed there.
    return {
      sector,
      viriza: virizaStatsFor(sector, 1).health,
      virizaWave3: virizaStatsFor(sector, 3).health,
      meteorsPerWave: [1, 2, 3].map((wave) => wavePlanFor(sector, wave).regularTarget),
      enemy: roundTo(enemyHealthFor(sector), 1),
      boss: Math.round(bossHealthFor(sector)),
      damageScale: roundTo(damageScaleFor(sector), 2),
      specialChance: roundTo(specialVirizaChanceFor(sector), 3),
    };
  });
}

/** Whether the values never fall, and rise from one to the next by at most the factor or `slack` points. */
function isSmooth(column: number[], factor: number, slack = 0): boolean {
  return column.every((value, index) => {
    // The first value has no predecessor and is compared with itself. The slack matters for small
    // whole numbers: with factor 1.2 and slack 2, a rise from 6 to 8 passes although 6 * 1.2 is
    // only 7.2, while from 20 the factor decides and allows 24.
    const last = column[index - 1] ?? value;
    return value >= last && value <= Math.max(last * factor, last + slack);
  });
}

function curveErrors(): string[] {
  const rows = curveTable();
  const smooth = (name: "viriza" | "virizaWave3" | "enemy" | "boss" | "damageScale", factor: number, slack?: number) =>
    isSmooth(
      rows.map((row) => row[name]),
      factor,
      slack,
    );
  // Turns the rows into one column per wave, because each wave's size must grow smoothly from
  // sector to sector, not from wave to wave.
  const waves = [0, 1, 2].map((wave) => rows.map((row) => row.meteorsPerWave[wave] ?? 0));
  const [first, , third, , , , , eighth] = rows as [CurveRow, CurveRow, CurveRow, ...CurveRow[]];
  // Each key is the error reported when its value is false. The infinite factor for wave sizes
  // removes the upper limit, so they only must not fall. The assist check expects 1, 2 and 4
  // failures to give levels 0, 1 and 2.
  const isFine: Record<string, boolean> = {
    "viriza-curve-not-smooth": smooth("viriza", 1.2, 2) && smooth("virizaWave3", 1.2, 2),
    "enemy-curve-not-smooth": smooth("enemy", 1.15) && smooth("boss", 1.15),
    "damage-curve-not-smooth": smooth("damageScale", 1.1),
    "wave-size-not-smooth": waves.every((targets) => isSmooth(targets, Number.POSITIVE_INFINITY)),
    "damage-start": first.damageScale <= 0.7 && Math.abs((eighth?.damageScale ?? 0) - 1) <= 0.01,
    "special-meteors-too-early": third.specialChance === 0,
    "sector-8-wall": (eighth?.viriza ?? 0) <= 14,
    "assist-steps": [1, 2, 4].every((failures, level) => assistFor(failures).level === level),
  };
  return Object.keys(isFine).filter((name) => !isFine[name]);
}

/**
 * Adds the prices of 44 steps, starting with the one paid at level 1. Hull and armour levels at or
 * above their maximum would add 0.
 */
function sumUpgradePath(price: (level: number) => number): number {
  let coins = 0;
  for (let level = 1; level <= 44; level++) coins += price(level);
  return coins;
}

/** Returns the names of all failed checks, with the figures behind them. */
export function assertBalance() {
  const [earlyWave, lateWave] = [wavePlanFor(1, 1), wavePlanFor(51, 3)];
  const [earlyViriza, lateViriza] = [virizaStatsFor(1, 1), virizaStatsFor(51, 3)];
  const starterUpgradePath =
    sumUpgradePath((level) => weaponUpgradeCostFor(level, 0)) +
    sumUpgradePath((level) => playerUpgradeCostFor(level, "health")) +
    sumUpgradePath((level) => playerUpgradeCostFor(level, "armor"));
  // Damage per second with at most three shots of a volley counted: damage 1, 5 shots and a
  // `fireRate` of 1500 give 1 * 3 * 1000 / 1500 = 2. Missing or zero `shots` count as one.
  const weaponDps = Object.fromEntries(
    WEAPONS.map((gun) => [gun.id, roundTo((gun.damage * Math.min(3, gun.shots || 1) * 1000) / gun.fireRate, 2)]),
  );
  // A missing multiplier becomes 1, which is below the 1.15 demanded of every gun further down, so
  // a new gun without one fails the check.
  const virizaMultipliers = Object.fromEntries(
    WEAPONS.map((gun) => [gun.id, Math.max(1, gun.virizaDamageMultiplier || 1)]),
  );
  const multipliers = Object.values(virizaMultipliers);
  const isFine: Record<string, boolean> = {
    "wave-curve": earlyWave.regularTarget >= 9 && lateWave.regularTarget <= 200,
    "viriza-health": earlyViriza.health <= 10 && lateViriza.health <= 90,
    "upgrade-economy": starterUpgradePath >= 150_000 && starterUpgradePath <= 270_000,
    "weapon-dps": Math.max(...Object.values(weaponDps)) <= 3.2,
    "viriza-weapon-damage":
      (virizaMultipliers.pulse ?? 0) >= 1.3 && multipliers.every((factor) => factor >= 1.15 && factor <= 1.5),
    "early-meteor-learning-curve":
      earlyViriza.health <= 6 && virizaStatsFor(1, 3).health <= 9 && virizaStatsFor(6, 1).health > earlyViriza.health,
    "boss-cooldown": bossCooldownRange(1).min >= 1200 && bossCooldownRange(3).min >= 760,
  };
  // Nothing is thrown on failure: the caller has to look at `passed` or `errors`.
  const errors = [...Object.keys(isFine).filter((name) => !isFine[name]), ...curveErrors()];
  const metrics = {
    earlyWave,
    lateWave,
    earlyViriza,
    lateViriza,
    starterUpgradePath,
    weaponDps,
    virizaMultipliers,
    curve: curveTable(),
  };
  return { passed: errors.length === 0, errors, version: VERSION, metrics };
}
