/** The perk Carrier Nanites: repairs the carrier when picked, once in each break, and a little every second. */

import { runNow } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { perkFraction, perkLevel } from "./perk-levels";

/** Fractions of the carrier's full integrity. */
const REPAIR_ON_PICK = 0.05;
const REPAIR_PER_SECOND_AND_LEVEL = 0.0015;

/** True during a break until its repair has happened. The perk may be picked only later in the break. */
let isBreakRepairDue = false;
/** On the clock of `runNow()`. */
let lastRepairAt = 0;

const repair = (fraction: number) => ops.repairCarrierIntegrity(fraction * run.carrierMaxIntegrity, false);

function repairOncePerBreak(): void {
  if (!isBreakRepairDue || perkLevel("nanites") === 0) return;
  isBreakRepairDue = false;
  repair(perkFraction("nanites"));
}

export function onNaniteBreakStart(): void {
  isBreakRepairDue = true;
  repairOncePerBreak();
}

export function onNaniteBreakEnd(): void {
  isBreakRepairDue = false;
}

/** Called after the pilot has picked a level of this perk. */
export function onNanitesPicked(): void {
  repair(REPAIR_ON_PICK);
  repairOncePerBreak();
}

export function stepNanites(): void {
  if (perkLevel("nanites") === 0) return;
  const now = runNow();
  if (now - lastRepairAt <= 1000) return;
  lastRepairAt = now;
  repair(REPAIR_PER_SECOND_AND_LEVEL * perkLevel("nanites"));
}
