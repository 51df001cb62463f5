/** The guns fire by themselves: at whom, how often, and how many shots at once. */

import { speak } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { define, ops } from "../../core/operations";
import { getHero, getWeapon } from "../../core/state/lookups";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { shooting } from "../../core/state/settings";
import type { WeaponStats } from "../../core/tables";
import { COMBAT_PROJECTILE_HARD_CAP, COMBAT_PROJECTILE_SOFT_CAP } from "../../core/tables/constants";
import { updateShotSounds } from "../../engine/audio/shots-in-flight";
import { playWeaponFireSound } from "../../engine/audio/weapon-shots";
import { getSelectableCombatTargets } from "../threats/targets";
import { computeCombatPressure } from "./combat-pressure";
import { emitWeaponMuzzleEffect } from "./muzzle";
import { holdsFire } from "./rail-charge";
import { updateProjectiles } from "./shots";
import { burnMeteors } from "./specialization-hits";
import { manualLock, type TargetChoice } from "./target-choice";
import { vibrate } from "./vibration";

declare module "../../core/operations" {
  interface Operations {
    /** Fires one volley when there is a target and the interval has passed. */
    fireWeaponIfReady(now: number): void;
  }
}

/** The guns' part of a simulation step: heat, pressure, firing, shots. */
export function updateCombat(now: number): void {
  updateWeaponHeat();
  run.combatPressure = computeCombatPressure(now);
  ops.fireWeaponIfReady(now);
  updateProjectiles();
  updateShotSounds();
  burnMeteors(now);
}

/** Most shots of one volley, all bonuses included. */
const MOST_SHOTS = 3;
/** How long the hands feel a volley of the heavy guns. */
const RECOIL_MS: Readonly<Record<string, number>> = { rail: 24, nova: 30, void: 18 };
/** A volley that comes later than this after its time has waited for a target, not for the next frame. */
const LONGEST_FRAME_MS = 50;
const HINT_GAP_MS = 5000;
const HINT = "Manual aim: click or tap a target to fire.";

/** Milliseconds by which the last volley had to wait for its frame: the next one makes up for them. */
let waited = 0;
let lastHintAt = Number.NEGATIVE_INFINITY;

/** Milliseconds from one volley to the next at this target. */
export function volleyInterval(
  fireRate: number,
  { item, priority }: TargetChoice,
  now: number,
  pressure = run.combatPressure,
  liveShots = run.projectiles.length,
): number {
  let interval = fireRate * (1 + Math.min(0.2, 0.022 * pressure));
  if (liveShots > COMBAT_PROJECTILE_SOFT_CAP) {
    interval *= 1 + Math.min(0.45, 0.03 * (liveShots - COMBAT_PROJECTILE_SOFT_CAP));
  }
  if (priority > 340) interval *= 0.93;
  if (item.type === "viriza") interval *= 0.82;
  return now < (item.statusExposedUntil ?? 0) ? interval * 0.84 : interval;
}

define("fireWeaponIfReady", (now) => {
  if (waitsForPilot(now) || holdsFire(now) || run.projectiles.length >= COMBAT_PROJECTILE_HARD_CAP) return;
  // Also between volleys, so that the lock follows the fight.
  const choice = ops.findPrimaryTarget(now);
  if (!choice) return;
  const weapon = getWeapon();
  const ability = getHero().ability;
  const boost = ops.getShipAbilityModifiers(now);
  const wanted = weapon.shots + (ability.extraShots ?? 0) + (boost.extraShots ?? 0);
  const shots = Math.min(MOST_SHOTS, Math.max(1, wanted));
  // No bonus makes a weapon faster than this.
  const leastInterval = (1000 * shots) / weapon.rateCap;
  const fireRate = weapon.fireRate / ((ability.fireRate ?? 1) * (boost.fireRateMultiplier ?? 1));
  const interval = Math.max(leastInterval, volleyInterval(fireRate, choice, now));
  const late = now - run.lastShotTime + waited - interval;
  if (late < 0) return;

  run.lastShotTime = now;
  waited = late < LONGEST_FRAME_MS ? late : 0;
  const crowded = run.projectiles.length > COMBAT_PROJECTILE_SOFT_CAP;
  fireVolley(choice.item, weapon, crowded ? Math.min(2, shots) : shots, now);
});

function fireVolley(target: CombatTarget, weapon: WeaponStats, shots: number, now: number): void {
  const { ability } = getHero();
  emitWeaponMuzzleEffect(weapon, shots);
  for (let i = 0; i < shots; i++) {
    ops.spawnProjectile(target, weapon, ability, (i - (shots - 1) / 2) * weapon.spread, now);
  }
  playWeaponFireSound(weapon);
  const recoil = RECOIL_MS[weapon.id];
  if (recoil) vibrate(recoil);
}

/** In manual aim the guns stay silent until the pilot has picked a target, and say so now and then. */
function waitsForPilot(now: number): boolean {
  if (shooting.aim !== "manual" || manualLock(now)) return false;
  if (!run.isDown && now - lastHintAt > HINT_GAP_MS && getSelectableCombatTargets().length > 0) {
    lastHintAt = now;
    speak(HINT, 1400);
    ops.showMegaToast(HINT);
  }
  return true;
}

/** The guns never overheat; whatever heats them is undone here. */
export function updateWeaponHeat(): void {
  run.weaponHeat = 0;
  run.weaponOverheatedUntil = 0;
}

exposeToConsole({ updateCombat, updateWeaponHeat });
