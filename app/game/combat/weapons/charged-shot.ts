/**
 * Charged shots: holding the fire button charges a shot of the Rail Lance, which then does up to 3.8 times the damage.
 */

import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { getHero, getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { PlayerProjectileRecord } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { toWeaponId } from "../../core/tables";
import { playWeaponFireSound } from "../../engine/audio/weapon-shots";
import { isCombatTargetActive } from "../threats/targets";
import { playChargeSound, showRelease } from "./charge-effects";
import { gunState } from "./gun-state";
import { emitWeaponMuzzleEffect } from "./muzzle";
import { aimTurret } from "./new-shot";
import { scaleDamage } from "./shot-bonuses";
import { vibrate } from "./vibration";
import { WEAPON_STYLES } from "./weapon-styles.data";

/** A shorter press is a click and doesn't stop the gun from firing. */
const CLICK_MS = 180;
/** The time from there to a full charge. */
const FULL_CHARGE_MS = 1300;
/** Below this charge, releasing the button fires nothing. */
const MIN_CHARGE = 0.12;
/** Above this charge, the shot counts as fully charged. */
const FULL_CHARGE = 0.95;

const canCharge = () => isPlaying() && !run.isDown && WEAPON_STYLES[toWeaponId(progress.weapon)].canCharge;

function cancelCharge(): void {
  gunState.press = gunState.chargeTarget = null;
  gunState.charge = 0;
}

/** Starts a charge; `id` is the pointer's, or stands for the gamepad. */
export function startCharge(id: number): void {
  if (canCharge() && !gunState.press) gunState.press = { id, held: 0 };
}

/** One step of charging. True while the gun is charging and can't fire. */
export function stepCharge(now: number): boolean {
  const { press } = gunState;
  if (!press) return false;
  if (!canCharge()) {
    cancelCharge();
    return false;
  }
  press.held += SIMULATION_STEP_MS;
  if (press.held < CLICK_MS) return false;
  const before = gunState.charge;
  gunState.charge = Math.min(1, (press.held - CLICK_MS) / FULL_CHARGE_MS);
  const target = ops.findPrimaryTarget(now)?.item;
  if (target) {
    gunState.chargeTarget = target;
    aimTurret(target, now);
  }
  playChargeSound(before, gunState.charge);
  return true;
}

/** Releases the charge held by this pointer, or by any pointer if no id is given. */
export function releaseCharge(id = gunState.press?.id): void {
  if (!gunState.press || gunState.press.id !== id) return;
  const { charge, chargeTarget: target } = gunState;
  cancelCharge();
  if (charge < MIN_CHARGE || !canCharge() || !target || !isCombatTargetActive(target)) return;

  const now = clock.now();
  const weapon = getWeapon();
  const shotsBefore = run.projectiles.length;
  ops.spawnProjectile(target, weapon, getHero().ability, 0, now);
  // Other code may add copies of the shot, which are charged as well.
  for (const shot of run.projectiles.slice(shotsBefore)) applyCharge(shot, charge);
  // The next normal volley is due after a full interval.
  run.lastShotTime = now;

  emitWeaponMuzzleEffect(weapon, 1);
  playWeaponFireSound(weapon);
  showRelease(charge);
  shakeCamera(0.06 + 0.1 * charge);
  vibrate(Math.round(30 + 40 * charge));
  if (charge <= FULL_CHARGE) return;
  speak("Full rail charge!", 700);
  ops.showPop("charge", () => "Full rail charge!", 0, "#bfd6ff");
}

function applyCharge(shot: PlayerProjectileRecord, charge: number): void {
  scaleDamage(shot, 1 + 2.8 * charge);
  shot.pierce += 4;
  shot.velocity.multiplyScalar(1 + 0.6 * charge);
  shot.mesh.scale.multiplyScalar(1 + 0.9 * charge);
  shot.railCharged = charge;
}

on("fieldCleared", cancelCharge);

on("ready", () => {
  stage.canvas.addEventListener("pointerdown", ({ pointerId, pointerType, button }) => {
    if (pointerType === "touch" || button === 0) startCharge(pointerId);
  });
  for (const type of ["pointerup", "pointercancel"] as const) {
    window.addEventListener(type, ({ pointerId }) => releaseCharge(pointerId), { passive: true });
  }
  window.addEventListener("blur", () => releaseCharge());
});
