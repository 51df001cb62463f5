/** Fires the guns automatically: when, how many shots, and at which target. */

import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { inOrder } from "../../core/contained";
import { define, ops } from "../../core/operations";
import { hasArrived } from "../../core/scene/space";
import { getHero, getWeapon } from "../../core/state/lookups";
import type { CombatTarget, EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { shooting } from "../../core/state/settings";
import { stage } from "../../core/state/stage";
import type { WeaponStats } from "../../core/tables";
import {
  COMBAT_PROJECTILE_HARD_CAP,
  COMBAT_PROJECTILE_SOFT_CAP,
  COMBAT_TARGET_MAX_RANGE,
} from "../../core/tables/constants";
import { updateShotSounds } from "../../engine/audio/shots-in-flight";
import { playWeaponFireSound } from "../../engine/audio/weapon-shots";
import { getSelectableCombatTargets } from "../threats/targets";
import { stepCharge } from "./charged-shot";
import { computeCombatPressure } from "./combat-pressure";
import { emitWeaponMuzzleEffect } from "./muzzle";
import { updateProjectiles } from "./shots";
import { burnMeteors } from "./specialization-hits";
import { manualLock, type TargetChoice } from "./target-choice";
import { vibrate } from "./vibration";
import { WEAPON_STYLES } from "./weapon-styles.data";

declare module "../../core/operations" {
  interface Operations {
    /** Fires a volley if there is a target and the interval since the last one has passed. */
    fireWeaponIfReady(now: number): void;
  }
}

/** One simulation step of the guns and their shots. */
export const updateCombat = inOrder({
  updateWeaponHeat,
  updatePressure: (now) => {
    run.combatPressure = computeCombatPressure(now);
  },
  fireWeaponIfReady: (now) => ops.fireWeaponIfReady(now),
  updateProjectiles,
  updateShotSounds,
  burnMeteors,
});

/** Maximum number of shots in a volley, including all bonuses. */
const MAX_SHOTS = 3;
/** A longer delay isn't made up for: the gun was waiting for a target, not for the next step. */
const MAX_STEP_DELAY_MS = 50;
const HINT_INTERVAL_MS = 5000;
const HINT = "Manual aim: click or tap a target to fire.";

/** How late the last volley was, in ms. */
let lastDelay = 0;
let lastHintAt = Number.NEGATIVE_INFINITY;

/**
 * Whether the next volley is due, and if so, starts the interval to the one after it. Guns can only fire in a
 * simulation step, so each volley is a little late. The next one is due that much earlier, or small fire rate bonuses
 * would have no effect.
 */
function startVolleyIfDue(now: number, interval: number): boolean {
  const delay = now - run.lastShotTime + lastDelay - interval;
  if (delay < 0) return false;
  run.lastShotTime = now;
  lastDelay = delay < MAX_STEP_DELAY_MS ? delay : 0;
  return true;
}

/** Time between two volleys at this target, in ms. */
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
  if (needsManualTarget(now)) return;
  noticeDistantBoss(now);
  if (stepCharge(now) || run.projectiles.length >= COMBAT_PROJECTILE_HARD_CAP) return;
  // Searched in every step, not just for a volley, so that the target lock is always up to date.
  const choice = ops.findPrimaryTarget(now);
  if (!choice) return;
  const weapon = getWeapon();
  const ability = getHero().ability;
  const boost = ops.getShipAbilityModifiers(now);
  const totalShots = weapon.shots + (ability.extraShots ?? 0) + (boost.extraShots ?? 0);
  const shots = Math.min(MAX_SHOTS, Math.max(1, totalShots));
  // No bonus makes a gun faster than its rate cap.
  const minInterval = (1000 * shots) / weapon.rateCap;
  const fireRate = weapon.fireRate / ((ability.fireRate ?? 1) * (boost.fireRateMultiplier ?? 1));
  if (!startVolleyIfDue(now, Math.max(minInterval, volleyInterval(fireRate, choice, now)))) return;

  const isCrowded = run.projectiles.length > COMBAT_PROJECTILE_SOFT_CAP;
  fireVolley(choice.item, weapon, isCrowded ? Math.min(2, shots) : shots, now);
});

function fireVolley(target: CombatTarget, weapon: WeaponStats, shots: number, now: number): void {
  const { ability } = getHero();
  emitWeaponMuzzleEffect(weapon, shots);
  for (let i = 0; i < shots; i++) {
    ops.spawnProjectile(target, weapon, ability, (i - (shots - 1) / 2) * weapon.spread, now);
  }
  playWeaponFireSound(weapon);
  const { vibrationMs } = WEAPON_STYLES[weapon.id];
  if (vibrationMs) vibrate(vibrationMs);
}

/** With manual aim, whether the pilot still has to pick a target. Shows a hint about it from time to time. */
function needsManualTarget(now: number): boolean {
  if (shooting.aim !== "manual" || manualLock(now)) return false;
  if (!run.isDown && now - lastHintAt > HINT_INTERVAL_MS && getSelectableCombatTargets().length > 0) {
    lastHintAt = now;
    speak(HINT, 1400);
    ops.showMegaToast(HINT);
  }
  return true;
}

const OUT_OF_RANGE = "Boss out of range: fly closer.";
const RANGE_NOTICE_ID = "rangeNotice";
let lastRangeNoticeAt = Number.NEGATIVE_INFINITY;
let isBossFar = false;

/** Tells the pilot from time to time that the guns don't reach the boss, until they do. */
function noticeDistantBoss(now: number): void {
  const wasFar = isBossFar;
  isBossFar = !run.isDown && isBossOutOfRange(now);
  if (wasFar && !isBossFar) ops.endNotices(RANGE_NOTICE_ID);
  if (!isBossFar || now - lastRangeNoticeAt < HINT_INTERVAL_MS) return;
  lastRangeNoticeAt = now;
  speak(OUT_OF_RANGE, 1400);
  ops.showMegaToast(OUT_OF_RANGE, "", { id: RANGE_NOTICE_ID });
}

const isBossHere = (enemy: EnemyRecord) => enemy.isBoss && hasArrived(enemy);

/** The guns also reach a distant boss if the pilot has locked it. */
function isBossOutOfRange(now: number): boolean {
  const boss = run.enemies.find(isBossHere);
  if (!boss || boss === manualLock(now)) return false;
  return boss.mesh.position.distanceTo(stage.player.position) > COMBAT_TARGET_MAX_RANGE;
}

/** Guns never overheat. This resets any heat that other code has added. */
function updateWeaponHeat(): void {
  run.weaponHeat = 0;
  run.weaponOverheatedUntil = 0;
}

exposeToConsole({ updateCombat, updateWeaponHeat });
