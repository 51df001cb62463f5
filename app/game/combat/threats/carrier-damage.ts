/** Damage to and repair of the colony carrier's integrity. */

import { speak } from "../../core/browser/speak";
import { define, ops, wrap } from "../../core/operations";
import type { DamageSource } from "../../core/state/records";
import { carrierState, run, shakeCamera } from "../../core/state/run";
import { roundUp } from "../../core/values/math";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { isMeteor } from "./threats";

declare module "../../core/operations" {
  interface Operations {
    /** Damages the carrier. Returns true if that destroyed it. */
    applyCarrierDamage(amount: number, message?: string, source?: DamageSource | null): boolean;
    /** Repairs the carrier, including all repair bonuses, and says so unless `showNotice` is false. */
    repairCarrierIntegrity(amount: number, showNotice?: boolean): void;
    /** Repairs exactly this much, up to the maximum, without any bonuses. Returns the points gained. */
    mendCarrier(points: number): number;
  }
}

/** The share of damage that gets through the carrier's plating, normally and during a Shield Current. */
const MITIGATION = 0.72;
const SHIELD_CURRENT_MITIGATION = 0.46;
/** Balancing: meteors do only this share of their damage, before the plating counts. */
const METEOR_SHARE = 0.82;

/** The message at the end of a run that the carrier didn't survive. */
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
  return next(isMeteor(source) ? atLeastOne(amount * METEOR_SHARE) : amount, message, source);
});

define("repairCarrierIntegrity", (amount, showNotice = true) => {
  if (!(run.carrierMaxIntegrity > 0) || !(amount > 0)) return;
  const factor =
    (ops.getShipSkillBonuses().carrierRepair ?? 1) *
    (ops.getRunModuleBonuses().carrierRepair ?? 1) *
    (run.activeRoute?.carrierRepair ?? 1) *
    (ops.getShipAbilityModifiers().carrierRepair ?? 1);
  const gain = addIntegrity(amount * factor);
  run.carrierIntegrityRepaired += gain;
  if (showNotice && gain > 0) speak(`Carrier plating restored ${Math.ceil(gain)} integrity.`, 1200);
});

define("mendCarrier", addIntegrity);

function addIntegrity(points: number): number {
  const before = run.carrierIntegrity;
  run.carrierIntegrity = Math.min(run.carrierMaxIntegrity, before + points);
  return run.carrierIntegrity - before;
}
