/** Each ship's auto-cast: what it does, and the condition that it waits for. */

import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { carrierIntegrityRatio, run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import type { HeroId } from "../../core/tables";
import { revealVirizaHealthBar } from "../threats/health-bar";
import { hurtViriza } from "../threats/hurt-meteor";
import { mendShip } from "../threats/ship-repair";
import { spawnSupportPickup } from "../threats/support";
import { findClosestThreatDistance } from "../threats/targets";
import { isAlive } from "../threats/threats";
import { activateShipBoost, setShipAbilityNotice } from "./auto-cast-boost";
import { lightning } from "./effects";
import { nearest, scaled } from "./strikes";

/**
 * Pairs a check of the live `run` state with an action for each ship. Actions repair, strike or
 * call support at once, or start a timed boost through `activateShipBoost`, which replaces any
 * boost still running. Neither function looks at the time since the last cast, and `fire` doesn't
 * repeat the check, so the caller has to see to both. Repairs grow with the sector through
 * `points`.
 */
interface AutoCast {
  isNeeded(): boolean;
  fire(color: number, now: number): void;
}

/** A whole number that grows with the sector. */
const points = (first: number, growth: number) => first + Math.floor(growth * run.levelIndex);

/**
 * The limits are shares of the current maximum, so they move with upgrades: with a maximum of 100,
 * a hull of 57 is low and one of 58 isn't.
 */
const hullIsLow = () => run.playerHealth < 0.58 * ops.getMaxHealth();
const armorIsLow = () => run.playerArmor < 0.45 * ops.getMaxArmor();
const carrierIsLow = () => carrierIntegrityRatio() < 0.78;
const dangerIsClose = () => findClosestThreatDistance() < 2.25;

/**
 * Keyed by `HeroId`, so a ship without an auto-cast fails the type check.
 */
export const AUTO_CASTS: Readonly<Record<HeroId, AutoCast>> = {
  scout: {
    // Ships and meteors count together, and four is also the number of targets that the sweep can
    // hit.
    isNeeded: () => run.enemies.length + run.obstacles.length >= 4,
    fire(color) {
      damageShipAbilityTargets(4, scaled(5, 0.7), color);
      ops.repairCarrierIntegrity(points(6, 0.35), false);
      setShipAbilityNotice("Relay Sweep marked threats, cooled weapons, and patched the carrier.", color);
    },
  },
  knight: {
    isNeeded: () => hullIsLow() || armorIsLow() || carrierIsLow(),
    fire(color) {
      // In the sector with index 5 the hull part is 18 + floor(2.25) = 20.
      mendShip({ hull: points(18, 0.45), armor: points(26, 0.55) });
      ops.repairCarrierIntegrity(points(18, 0.7), false);
      run.shieldReady = true;
      setShipAbilityNotice("Fortress Shell restored hull, armor, carrier integrity, and shield.", color);
    },
  },
  spark: {
    isNeeded: () => run.comboStreak >= 5 || dangerIsClose(),
    fire(color, now) {
      const boost = { fireRateMultiplier: 1.38, damageMultiplier: 1.08, speedMultiplier: 1.16 };
      activateShipBoost("Comet Rush", 6500, boost, color, now);
    },
  },
  lunar: {
    // Waits for nothing, so the timing alone decides.
    isNeeded: () => true,
    fire(color) {
      spawnSupportPickup();
      ops.repairCarrierIntegrity(points(14, 0.5), false);
      setShipAbilityNotice("Moonwell Drop called a support capsule and repaired carrier plating.", color);
    },
  },
  plasma: {
    isNeeded: () => run.enemies.length > 0 || run.obstacles.length >= 3,
    fire(color, now) {
      // Strikes before the boost starts, so the new multipliers aren't in force yet for these
      // hits.
      damageShipAbilityTargets(6, scaled(7, 0.85), color);
      const boost = { damageMultiplier: 1.22, virizaDamageMultiplier: 1.18, bossDamageMultiplier: 1.14 };
      activateShipBoost("Plasma Bloom", 5200, boost, color, now);
    },
  },
  miner: {
    // Holds back until the run has had its first dodged meteor or destroyed enemy.
    isNeeded: () => run.obstaclesDodged > 0 || run.enemiesDestroyed > 0,
    fire(color) {
      ops.repairCarrierIntegrity(points(12, 0.5), false);
      setShipAbilityNotice("Drone Sweep recovered salvage coins and patched the carrier.", color);
    },
  },
  void: {
    isNeeded: () => run.obstacles.length >= 4 || dangerIsClose(),
    fire(color, now) {
      // Written into the meteors themselves, so the slowdown outlasts the 6 s boost. A second cast
      // adds to it: 0.72 × 0.72 leaves about 52% of the speed. Meteors that appear later aren't
      // touched here.
      for (const meteor of run.obstacles) {
        meteor.speed *= 0.72;
        meteor.drift *= 0.68;
        revealVirizaHealthBar(meteor, 1700);
      }
      damageShipAbilityTargets(5, scaled(4, 0.5), color);
      const boost = { slowMultiplier: 0.72, hazardSlowMultiplier: 0.72, pierceBonus: 1 };
      activateShipBoost("Stasis Field", 6000, boost, color, now);
    },
  },
  sentinel: {
    isNeeded: () => run.enemies.length >= 2 || carrierIsLow() || armorIsLow(),
    fire(color, now) {
      mendShip({ armor: points(14, 0.3) });
      ops.repairCarrierIntegrity(points(12, 0.45), false);
      run.shieldReady = true;
      const boost = { extraShots: 1, fireRateMultiplier: 1.08, damageMultiplier: 1.05 };
      activateShipBoost("Guardian Matrix", 5000, boost, color, now);
    },
  },
  phantom: {
    isNeeded: () => hullIsLow() || dangerIsClose() || run.enemyProjectiles.length >= 2,
    fire(color, now) {
      // The evade chance is added to the ship's own when `tryDefensiveAbility` rolls for a hit.
      const boost = { evadeChance: 0.34, fireRateMultiplier: 1.22, speedMultiplier: 1.26 };
      activateShipBoost("Phase Slip", 5600, boost, color, now);
    },
  },
};

/** Hits the closest threats with lightning, at any distance. At the same distance, ships come before meteors. */
function damageShipAbilityTargets(limit: number, amount: number, color: number): void {
  // A new list, so threats that are removed during the strikes don't disturb the loop. Enemies go
  // in first, which decides ties in their favour.
  const all = [...run.enemies, ...run.obstacles].filter(isAlive);
  for (const threat of nearest(stage.player.position, Number.POSITIVE_INFINITY, limit, all)) {
    // An earlier hit in this loop may have destroyed this one too.
    if (!isAlive(threat)) continue;
    lightning(visibleShipPosition(), threat.mesh.position, color, 320);
    if (threat.type !== "viriza") ops.damageEnemy(threat, amount, color);
    else {
      // Meteors take two steps: the first works out damage, colour and critical hit, the second
      // passes them on to the meteor, with a larger number for a critical hit.
      const hit = ops.applyCombatDamage(threat, amount, color);
      hurtViriza(threat, hit.damage, hit.color, hit.critical ? 14 : 8, 1800);
    }
  }
}
