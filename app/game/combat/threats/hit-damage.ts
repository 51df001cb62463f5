/** Damage rules: critical hits, weapon affinity, and the stagger after a strong hit. */

import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { define } from "../../core/operations";
import type { CombatTarget, EnemyRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { roundTo, type WeaponId } from "../../core/tables";
import {
  COMBAT_CRITICAL_CHANCE,
  COMBAT_CRITICAL_MULTIPLIER,
  COMBAT_EXPOSED_DAMAGE_BONUS,
  COMBAT_STAGGER_COOLDOWN_MS,
  COMBAT_SUPPRESSION_DURATION_MS,
} from "../../core/tables/constants";
import { random } from "../../core/values/random";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { revealVirizaHealthBar } from "./health-bar";
import { isCombatTargetActive } from "./targets";

/** The weapon behind a hit, by its id or as part of a shot. */
export interface WeaponSource {
  weaponId?: WeaponId;
  weapon?: { id: WeaponId };
}

/** The result of a hit after criticals, affinity and status effects. */
export interface CombatDamage {
  /** Rounded to two decimals. */
  damage: number;
  critical: boolean;
  /** Colour of the hit's effects. */
  color: number;
  affinity: "weakness" | "resistance" | "neutral" | "shield";
}

declare module "../../core/operations" {
  interface Operations {
    /** Calculates a hit's damage, including criticals and affinity. Doesn't change the target. */
    applyCombatDamage(
      target: CombatTarget,
      damage: number,
      color: number,
      canCrit?: boolean,
      source?: WeaponSource | null,
    ): CombatDamage;
  }
}

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** Decides which weapons are strong or weak against it. */
    faction?: string;
  }
}

/** The weapons that each faction is weak against, and those it resists. */
const AFFINITIES: Readonly<Record<string, { weak: readonly WeaponId[]; resists: readonly WeaponId[] }>> = {
  raiders: { weak: ["laser", "rail"], resists: ["spark", "tri"] },
  swarm: { weak: ["plasma", "solar", "nova"], resists: ["frost", "void"] },
  sentinels: { weak: ["rail", "void", "nova"], resists: ["pulse", "plasma"] },
};
const WEAKNESS = 1.28;
const RESISTANCE = 0.72;

/** A weapon's affinity to a target. Meteors have no faction. */
function getFactionWeaponAffinity(target: CombatTarget, weaponId?: WeaponId): "weakness" | "resistance" | "neutral" {
  const faction = "faction" in target && target.faction ? AFFINITIES[target.faction.toLowerCase()] : undefined;
  if (!faction || !weaponId) return "neutral";
  if (faction.weak.includes(weaponId)) return "weakness";
  return faction.resists.includes(weaponId) ? "resistance" : "neutral";
}

define("applyCombatDamage", (target, damage, color, canCrit = true, source = null) => {
  const now = clock.now();
  const critical = canCrit && random() < COMBAT_CRITICAL_CHANCE + Math.min(0.1, 0.002 * run.bestCombo);
  const affinity = getFactionWeaponAffinity(target, source?.weaponId ?? source?.weapon?.id);

  let factor = critical ? COMBAT_CRITICAL_MULTIPLIER : 1;
  if (affinity !== "neutral") factor *= affinity === "weakness" ? WEAKNESS : RESISTANCE;
  if (now < (target.statusExposedUntil ?? 0)) factor *= 1 + COMBAT_EXPOSED_DAMAGE_BONUS;
  if (now < (target.statusSuppressedUntil ?? 0)) factor *= 1.1;
  // Cool guns get a bonus against bosses, and guns no longer heat up.
  if (target.isBoss) factor *= 1.05;
  if (target.type === "viriza" && target.mesh.position.distanceTo(stage.player.position) < 2.9) factor *= 1.08;

  return {
    damage: roundTo(damage * factor, 2),
    critical,
    color: critical ? 0xfff27a : affinity === "weakness" ? 0x7df9ff : color,
    affinity,
  };
});

/** A strong hit staggers its target: it is exposed and slowed for a while. */
export function tryApplyCombatDisruption(target: CombatTarget, result: CombatDamage, now: number): void {
  if (!isCombatTargetActive(target)) return;
  const isStrong = result.critical || result.damage >= 0.4 * (target.maxHealth || 10);
  const cooldown = COMBAT_STAGGER_COOLDOWN_MS + (target.isBoss ? 900 : 0);
  if (!isStrong || now - (target.lastStaggerAt ?? 0) < cooldown) return;

  target.lastStaggerAt = now;
  target.statusExposedUntil = now + (target.isBoss ? 1850 : 2400);
  target.statusSuppressedUntil = now + COMBAT_SUPPRESSION_DURATION_MS;
  if (target.type === undefined) staggerEnemy(target, now);
  if (target.type === "viriza") slowMeteor(target);

  const ringColor = result.color || target.color || 0xffd166;
  emitEnergyRing(target.mesh.position, ringColor, target.isBoss ? 0.32 : 0.2, 0.03);
  if (target.isBoss) speak("Boss destabilized: exposed to extra damage.", 1200);
}

function staggerEnemy(enemy: EnemyRecord, now: number): void {
  enemy.nextShotAt = Math.max(enemy.nextShotAt, now + (enemy.isBoss ? 680 : 920));
  enemy.hitReactUntil = Math.max(enemy.hitReactUntil, now + (enemy.isBoss ? 420 : 620));
  enemy.maneuverVector.multiplyScalar(enemy.isBoss ? 0.58 : 0.38);
}

function slowMeteor(meteor: VirizaRecord): void {
  meteor.speed *= 0.8;
  meteor.drift *= 0.62;
  revealVirizaHealthBar(meteor, 2200);
}

exposeToConsole({ tryApplyCombatDisruption });
