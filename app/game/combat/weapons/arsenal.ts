/** State of the gun bonuses that build up in a fight, and the fire rate that results from it. */

import { clock } from "../../core/loop/clock";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { CombatTarget, Modifiers } from "../../core/state/records";
import { toWeaponId, WEAPONS } from "../../core/tables";
import { bonusOf } from "./weapon-identity";

export const arsenal = {
  /** Pulse Blaster: when the last meteors were shot down, in `runNow()` time. */
  kills: [] as number[],
  /** Spark Gatling: how fast the barrels spin, 0 to 1. */
  spin: 0,
  /** When the last shot was fired, in `runNow()` time. */
  lastShot: 0,
  /** Laser Needle: the target that it keeps hitting, and its focus, 0 to 1. */
  focusTarget: null as CombatTarget | null,
  focus: 0,
  /** Number of volleys so far, the time of the current one, and how many shots it has. */
  volley: 0,
  volleyAt: -1,
  volleyShot: 0,
  /** When the last damage number was shown. */
  lastText: 0,
};

/** A kill speeds the gun up for this long. */
const KILL_BONUS_MS = 3000;
/** The barrels keep spinning for this long after the last shot. */
const SPIN_HOLD_MS = 500;
/**
 * After that, they stop within a few steps: each reading of the fire rate lowers the spin by the idle time divided by
 * this.
 */
const SPIN_DOWN_MS = 900;
/** Minimum time between two damage numbers that aren't criticals: fast guns would fill the screen with them. */
const DAMAGE_NUMBER_INTERVAL_MS = 120;

/** The bonus of the equipped gun. */
const equippedBonus = () => bonusOf(toWeaponId(progress.weapon));

/** The equipped gun's current bonus factor on its fire rate. */
function fireRateBonus(): number {
  const { ratePerKill, mostKills = 0, spinRate } = equippedBonus();
  if (ratePerKill) {
    const { kills } = arsenal;
    while (kills.length > 0 && runNow() - (kills[0] as number) > KILL_BONUS_MS) kills.shift();
    return 1 + ratePerKill * Math.min(kills.length, mostKills);
  }
  if (spinRate) {
    const idle = runNow() - arsenal.lastShot - SPIN_HOLD_MS;
    if (idle > 0) arsenal.spin = Math.max(0, arsenal.spin - idle / SPIN_DOWN_MS);
    return 1 + arsenal.spin * spinRate;
  }
  return 1;
}

/** Returns the same bonuses with another factor on the fire rate. */
export function multiplyFireRate(modifiers: Modifiers, factor: number): Modifiers {
  if (factor === 1) return modifiers;
  return { ...modifiers, fireRateMultiplier: (modifiers.fireRateMultiplier ?? 1) * factor };
}

wrap("getShipAbilityModifiers", "arsenal", (next) => (now) => multiplyFireRate(next(now), fireRateBonus()));

// Every meteor that was shot down counts for the equipped gun, even if something else destroyed it.
on("meteorDestroyed", (_meteor, ending) => {
  if (ending !== "shot") return;
  const { ratePerKill, carrierRepair } = equippedBonus();
  if (ratePerKill) arsenal.kills.push(runNow());
  if (carrierRepair) ops.repairCarrierIntegrity(carrierRepair, false);
});

wrap("spawnFloatingDamageText", "arsenal", (next) => (position, amount, critical, color) => {
  const now = clock.now();
  if (!critical && now - arsenal.lastText < DAMAGE_NUMBER_INTERVAL_MS) return;
  arsenal.lastText = now;
  next(position, amount, critical, color);
});

declare module "../../core/services" {
  interface Services {
    virizaArsenal: {
      version: string;
      /** The guns' table rows by id. */
      data: Readonly<Record<string, object>>;
      state: object;
    };
  }
}

publish("virizaArsenal", {
  version: "1.3.0",
  data: Object.fromEntries(WEAPONS.map((weapon) => [weapon.id, weapon])),
  state: arsenal,
});
