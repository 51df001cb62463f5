/** What the guns remember of the fight, and how that speeds them up: kills for the Pulse Blaster, spin for the Spark Gatling. */

import { clock } from "../../core/loop/clock";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { CombatTarget, Modifiers } from "../../core/state/records";
import { WEAPONS } from "../../core/tables";
import { hasStrongBonus } from "./weapon-identity";

export const arsenal = {
  /** Times of the last meteors shot down with the Pulse Blaster, as `runNow()` tells them. */
  kills: [] as number[],
  /** How fast the Spark Gatling's barrels turn, 0 to 1. */
  spin: 0,
  /** The same of the last shot. */
  lastShot: 0,
  /** What the Laser Needle keeps hitting, and how focused it is, 0 to 1. */
  focusTarget: null as CombatTarget | null,
  focus: 0,
  /** Volleys so far, the time of the present one and its shots. */
  volley: 0,
  volleyAt: -1,
  volleyShot: 0,
  /** Time of the last damage number. */
  lastText: 0,
};

/** Milliseconds that a kill speeds the guns up for. */
const KILL_TIME = 3000;
/** Milliseconds without a shot before the barrels slow down, and until they stand. */
const SPIN_GRACE = 500;
const SPIN_DOWN = 900;
/** Ordinary damage numbers come no closer together than this, in ms: fast guns would cover the fight with them. */
const NUMBER_GAP = 120;

/** The factor that the equipped weapon has earned on its own fire rate. */
function earnedRate(): number {
  const { weapon } = progress;
  if (weapon === "pulse") {
    const { kills } = arsenal;
    while (kills.length > 0 && runNow() - (kills[0] as number) > KILL_TIME) kills.shift();
    return 1 + (hasStrongBonus(weapon) ? 0.06 * Math.min(kills.length, 6) : 0.04 * Math.min(kills.length, 5));
  }
  if (weapon === "spark") {
    const idle = runNow() - arsenal.lastShot - SPIN_GRACE;
    if (idle > 0) arsenal.spin = Math.max(0, arsenal.spin - idle / SPIN_DOWN);
    return 1 + arsenal.spin * (hasStrongBonus(weapon) ? 1.5 : 1.2);
  }
  return 1;
}

/** The same bonuses with a factor more on the fire rate. */
export function quicken(modifiers: Modifiers, factor: number): Modifiers {
  if (factor === 1) return modifiers;
  return { ...modifiers, fireRateMultiplier: (modifiers.fireRateMultiplier ?? 1) * factor };
}

wrap("getShipAbilityModifiers", "arsenal", (next) => (now) => quicken(next(now), earnedRate()));

// Whatever has shot a meteor down: the mounted gun counts.
on("meteorDestroyed", (_meteor, ending) => {
  if (ending !== "shot") return;
  const { weapon } = progress;
  if (weapon === "pulse") arsenal.kills.push(runNow());
  if (weapon === "solar") ops.repairCarrierIntegrity(hasStrongBonus(weapon) ? 2 : 1, false);
});

wrap("spawnFloatingDamageText", "arsenal", (next) => (position, amount, critical, color) => {
  const now = clock.now();
  if (!critical && now - arsenal.lastText < NUMBER_GAP) return;
  arsenal.lastText = now;
  next(position, amount, critical, color);
});

declare module "../../core/services" {
  interface Services {
    virizaArsenal: {
      version: string;
      /** The weapons' rows by id. */
      data: Readonly<Record<string, object>>;
      /** What the guns remember of the fight. */
      state: object;
    };
  }
}

publish("virizaArsenal", {
  version: "1.3.0",
  data: Object.fromEntries(WEAPONS.map((weapon) => [weapon.id, weapon])),
  state: arsenal,
});
