/** The carrier's shield grid: it reduces the damage of each hit, and reflects some with the right run module. */
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { roundUp } from "../../core/values/math";
import { getWarUpgradeLevel } from "./upgrades";
import { showShieldFlash } from "./war-effects";
import { reflectDamage } from "./war-modules";

const REDUCTION_PER_LEVEL = 0.11;
/**
 * Takes effect from level 7, where 1 - 0.77 would leave 0.23; level 6 still gives 0.34.
 */
const MIN_DAMAGE_SHARE = 0.32;
/** Minimum time between two flashes. */
const FLASH_GAP_MS = 400;

let lastFlashAt = Number.NEGATIVE_INFINITY;

wrap("applyCarrierDamage", "shield-grid", (next) => (amount, message, source) => {
  const shield = getWarUpgradeLevel("shield");
  const bonuses = ops.getRunModuleBonuses();
  // The minimum limits only the grid's part; the module's factor can push the share below it.
  const share = Math.max(MIN_DAMAGE_SHARE, 1 - REDUCTION_PER_LEVEL * shield) * (bonuses.carrierDamageReduction ?? 1);
  // At least 1 damage is passed on, however small the hit. A true result skips the flash and the
  // reflection.
  if (next(Math.max(1, roundUp(amount * share)), message, source)) return true;
  // The run may have ended during the call above.
  if (!run.gameRunning) return false;

  const attacker = source && "health" in source ? source : null;
  const now = clock.now();
  if (shield > 0 && now - lastFlashAt > FLASH_GAP_MS) {
    lastFlashAt = now;
    showShieldFlash(shield);
  }
  // Attackers without a type count too; those of other types get nothing back.
  if (bonuses.reflectorShield && attacker && (attacker.type === "viriza" || attacker.type === undefined))
    reflectDamage(attacker);
  return false;
});
