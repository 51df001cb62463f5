/** The Rail Lance holds its shot back for as long as the pilot does, and lets go with up to 3.8 times the force. */

import { speak } from "../../core/browser/spoken";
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
import { playWeaponFireSound } from "../../engine/audio/weapon-shots";
import { isCombatTargetActive } from "../threats/targets";
import { hearCharge, showRelease } from "./charge-looks";
import { lastShot } from "./last-shot";
import { emitWeaponMuzzleEffect } from "./muzzle";
import { turnGun } from "./new-shot";
import { vibrate } from "./vibration";

/** A shorter press is a click: the gun fires on. */
const CLICK_MS = 180;
/** From there to the full charge. */
const FULL_MS = 1300;
/** A smaller charge is lost. */
const LEAST = 0.12;
/** From here on it counts as full. */
const FULL = 0.95;

const canCharge = () => isPlaying() && !run.isDown && progress.weapon === "rail";

function dropCharge(): void {
  lastShot.press = lastShot.chargeTarget = null;
  lastShot.charge = 0;
}

/** A pointer, or a pad's trigger, begins to hold the shot back. */
export function startCharge(id: number): void {
  if (canCharge() && !lastShot.press) lastShot.press = { id, held: 0 };
}

/** One step of the gun: true while it gathers its charge, and fires nothing else. */
export function holdsFire(now: number): boolean {
  const { press } = lastShot;
  if (!press) return false;
  if (!canCharge()) {
    dropCharge();
    return false;
  }
  press.held += SIMULATION_STEP_MS;
  if (press.held < CLICK_MS) return false;
  const before = lastShot.charge;
  lastShot.charge = Math.min(1, (press.held - CLICK_MS) / FULL_MS);
  const target = ops.findPrimaryTarget(now)?.item;
  if (target) {
    lastShot.chargeTarget = target;
    turnGun(target, now);
  }
  hearCharge(before, lastShot.charge);
  return true;
}

/** Whoever holds the shot lets go; without an id, whoever it is. */
export function releaseCharge(id = lastShot.press?.id): void {
  if (!lastShot.press || lastShot.press.id !== id) return;
  const { charge, chargeTarget: target } = lastShot;
  dropCharge();
  if (charge < LEAST || !canCharge() || !target || !isCombatTargetActive(target)) return;

  const now = clock.now();
  const weapon = getWeapon();
  const shotsBefore = run.projectiles.length;
  ops.spawnProjectile(target, weapon, getHero().ability, 0, now);
  for (const shot of run.projectiles.slice(shotsBefore)) load(shot, charge);
  // The next volley waits for the whole interval.
  run.lastShotTime = now;

  emitWeaponMuzzleEffect(weapon, 1);
  playWeaponFireSound(weapon);
  showRelease(charge);
  shakeCamera(0.06 + 0.1 * charge);
  vibrate(Math.round(30 + 40 * charge));
  if (charge <= FULL) return;
  speak("Full rail charge!", 700);
  ops.showPop("charge", () => "Full rail charge!", 0, "#bfd6ff");
}

function load(shot: PlayerProjectileRecord, charge: number): void {
  const force = 1 + 2.8 * charge;
  shot.damage *= force;
  shot.virizaDamage *= force;
  shot.pierce += 4;
  shot.velocity.multiplyScalar(1 + 0.6 * charge);
  shot.mesh.scale.multiplyScalar(1 + 0.9 * charge);
  shot.railCharged = charge;
}

on("fieldCleared", dropCharge);

on("ready", () => {
  stage.canvas.addEventListener("pointerdown", ({ pointerId, pointerType, button }) => {
    if (pointerType === "touch" || button === 0) startCharge(pointerId);
  });
  for (const type of ["pointerup", "pointercancel"] as const) {
    window.addEventListener(type, ({ pointerId }) => releaseCharge(pointerId), { passive: true });
  }
  window.addEventListener("blur", () => releaseCharge());
});
