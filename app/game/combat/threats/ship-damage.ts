/** Hits on the player's ship: what blocks them, how armour and hull share the damage, and the end of the run. */

import { setStatus, speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { triggerHitStop } from "../../core/loop/frame-loop";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import type { DamageSource } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { roundUp } from "../../core/values/math";
import { playArmorHitSound } from "../../engine/audio/combat-sounds";
import { emitParticles } from "../../engine/effects/emitters";
import { tryDefensiveAbility } from "./ship-defence";

declare module "../../core/operations" {
  interface Operations {
    /** Damages the player's ship. Returns false if the hit was blocked or ignored. */
    applyPlayerDamage(amount: number, message?: string, source?: DamageSource | null): boolean;
    /** Splits a hit: armour takes up to three quarters of it and absorbs most of that. */
    splitHit(amount: number, armor: number): { armor: number; hull: number };
  }
}

/** After a hit the ship is invulnerable for this long. */
const HIT_GRACE_MS = 420;

/** Why the run ended, if the last hit came without a message. */
export const HULL_FAILED = "Your ship hull failed.";

define("splitHit", (amount, armor) => {
  const toArmor = armor > 0 ? Math.min(armor, roundUp(0.75 * amount)) : 0;
  return { armor: toArmor, hull: roundUp(Math.max(0, amount - 0.72 * toArmor)) };
});

define("applyPlayerDamage", (amount, message = "", source = null) => {
  // Later hits in the step that ends the run must not overwrite the reason.
  if (!run.gameRunning) return false;
  const now = clock.now();
  if (now < run.dashInvulnerableUntil) {
    emitParticles(visibleShipPosition(), 18, ops.getCosmetic().color, true);
    return false;
  }
  if (now < run.playerHitGraceUntil) return false;
  if (tryDefensiveAbility(source, "Defensive systems blocked the hit.")) {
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
  run.playerHitGraceUntil = now + HIT_GRACE_MS;

  const left = `Hull ${Math.ceil(run.playerHealth)}/${ops.getMaxHealth()}, Armor ${Math.ceil(run.playerArmor)}/${ops.getMaxArmor()}.`;
  speak(`${message || "Hull damaged."} ${left}`, 1700);
  showHit(amount);
  if (run.playerHealth <= 0) ops.gameOver(message || HULL_FAILED);
  else setStatus(run.damageNoticeText);
  emit("shipHurt");
  return true;
});

/** Damage grows with the sectors. Beyond this amount the camera doesn't shake any harder. */
const MAX_SHAKE_DAMAGE = 60;

function showHit(amount: number): void {
  shakeCamera(0.18 + 0.004 * Math.min(MAX_SHAKE_DAMAGE, amount));
  if (amount >= 12) triggerHitStop(60, true);
  emitParticles(visibleShipPosition(), 22, run.playerArmor > 0 ? 0x7df9ff : 0xff4d4d, true);
  playArmorHitSound(amount);
  ops.updateHud();
}
