/** The colony carrier's integrity: what takes it, and what gives it back. */

import { speak } from "../../core/browser/spoken";
import { define, ops, wrap } from "../../core/operations";
import type { DamageSource } from "../../core/state/records";
import { carrierState, run, shakeCamera } from "../../core/state/run";
import { roundUp } from "../../core/values/rounding";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { isMeteor } from "./threats";

declare module "../../core/operations" {
  interface Operations {
    /** A hit on the carrier; true when it broke apart. */
    applyCarrierDamage(amount: number, message?: string, source?: DamageSource | null): boolean;
    /** Gives the carrier integrity back; it says so unless told not to. */
    repairCarrierIntegrity(amount: number, showNotice?: boolean): void;
    /** Gives exactly so much back, up to the full, whatever strengthens repairs; returns the gain. */
    mendCarrier(points: number): number;
  }
}

/** What the carrier's plating lets through, and what it lets through during a Shield Current. */
const MITIGATION = 0.72;
const SHIELD_CURRENT_MITIGATION = 0.46;
/** What a falling meteor keeps of its force before the plating. */
const METEOR_FORCE = 0.82;

/** What a run is told that ends with the carrier. */
export const CARRIER_LOST = "The evacuation carrier broke apart. Protect its integrity next run.";

const atLeastOne = (amount: number) => Math.max(1, roundUp(amount));

define("applyCarrierDamage", (amount, message = "Carrier integrity damaged.") => {
  if (!run.gameRunning || !(amount > 0)) return false;
  const shielded = run.currentDangerEvent?.id === "shieldCurrent";
  const taken = atLeastOne(amount * (shielded ? SHIELD_CURRENT_MITIGATION : MITIGATION));
  run.carrierIntegrity = Math.max(0, run.carrierIntegrity - taken);
  run.carrierDamageTaken += taken;

  speak(`${message} Carrier ${Math.ceil(run.carrierIntegrity)}/${run.carrierMaxIntegrity}.`, 1700);
  const isLow = carrierState() === "critical";
  emitEnergyRing({ x: 0, y: 0.18, z: 0 }, isLow ? 0xff4d4d : 0xffd166, 0.8, 0.055);
  shakeCamera(0.12 + 0.0025 * taken);
  if (run.carrierIntegrity > 0) return false;
  ops.gameOver(CARRIER_LOST);
  return true;
});

wrap("applyCarrierDamage", "carrier-damage", (next) => (amount, message, source) => {
  return next(isMeteor(source) ? atLeastOne(amount * METEOR_FORCE) : amount, message, source);
});

define("repairCarrierIntegrity", (amount, announce = true) => {
  if (!(run.carrierMaxIntegrity > 0) || !(amount > 0)) return;
  const factor =
    (ops.getShipSkillBonuses().carrierRepair ?? 1) *
    (ops.getRunModuleBonuses().carrierRepair ?? 1) *
    (run.activeRoute?.carrierRepair ?? 1) *
    (ops.getShipAbilityModifiers().carrierRepair ?? 1);
  const gain = giveBack(amount * factor);
  run.carrierIntegrityRepaired += gain;
  if (announce && gain > 0) speak(`Carrier plating restored ${Math.ceil(gain)} integrity.`, 1200);
});

define("mendCarrier", giveBack);

function giveBack(points: number): number {
  const before = run.carrierIntegrity;
  run.carrierIntegrity = Math.min(run.carrierMaxIntegrity, before + points);
  return run.carrierIntegrity - before;
}
