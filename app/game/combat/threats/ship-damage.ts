/** Hits on the pilot's ship: what wards them off, how armour and hull share them, and when they end the run. */

import { setStatus, speak } from "../../core/browser/spoken";
import { clock } from "../../core/loop/clock";
import { triggerHitStop } from "../../core/loop/frame-loop";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import type { DamageSource } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { roundUp } from "../../core/values/rounding";
import { playArmorHitSound } from "../../engine/audio/combat-sounds";
import { emitParticles } from "../../engine/effects/emitters";

declare module "../../core/operations" {
  interface Operations {
    /** A hit on the ship; false when it was blocked or ignored. */
    applyPlayerDamage(amount: number, message?: string, source?: DamageSource | null): boolean;
    /** How armour and hull share a hit: armour takes up to three quarters of it and stops most of what it takes. */
    splitHit(amount: number, armor: number): { armor: number; hull: number };
  }
}

/** Milliseconds after a hit in which no other counts. */
const HIT_GRACE = 420;

/** What a run is told that ends with the hull, when nobody says what has hit it. */
export const HULL_FAILED = "Your ship hull failed.";

define("splitHit", (amount, armor) => {
  const toArmor = armor > 0 ? Math.min(armor, roundUp(0.75 * amount)) : 0;
  return { armor: toArmor, hull: roundUp(Math.max(0, amount - 0.72 * toArmor)) };
});

define("applyPlayerDamage", (amount, message = "", source = null) => {
  // What else happens in the step in which a run ends must not write over its reason.
  if (!run.gameRunning) return false;
  const now = clock.now();
  if (now < run.dashInvulnerableUntil) {
    emitParticles(shipSeenAt(), 18, ops.getCosmetic().color, true);
    return false;
  }
  if (now < run.playerHitGraceUntil) return false;
  if (ops.tryDefensiveAbility(source, "Defensive systems blocked the hit.")) {
    ops.updateHud();
    return false;
  }

  const reduction =
    (ops.getRunModuleBonuses().damageReduction ?? 1) * (ops.getShipAbilityModifiers(now).damageReduction ?? 1);
  const hit = ops.splitHit(Math.max(0, amount) * reduction, run.playerArmor);
  run.playerArmor -= hit.armor;
  run.playerHealth = Math.max(0, run.playerHealth - hit.hull);
  run.damageTaken += hit.hull;
  if (hit.hull > 0) run.waveHullHit = true;
  run.playerHitGraceUntil = now + HIT_GRACE;

  const left = `Hull ${Math.ceil(run.playerHealth)}/${ops.getMaxHealth()}, Armor ${Math.ceil(run.playerArmor)}/${ops.getMaxArmor()}.`;
  speak(`${message || "Hull damaged."} ${left}`, 1700);
  showHit(amount);
  if (run.playerHealth <= 0) ops.gameOver(message || HULL_FAILED);
  else setStatus(run.damageNoticeText);
  emit("shipHurt");
  return true;
});

/** Hits grow from sector to sector; the picture shakes for so much of one. */
const MOST_FELT = 60;

function showHit(amount: number): void {
  shakeCamera(0.18 + 0.004 * Math.min(MOST_FELT, amount));
  if (amount >= 12) triggerHitStop(60, true);
  emitParticles(shipSeenAt(), 22, run.playerArmor > 0 ? 0x7df9ff : 0xff4d4d, true);
  playArmorHitSound(amount);
  ops.updateHud();
}
