/** Carrier Nanites: they mend the carrier at their pick, once in each break, and a little in every second of play. */

import { runNow } from "../../core/loop/run-clock";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { levelOf, shareOf } from "./perk-levels";

const PICK_SHARE = 0.05;
/** What each level mends in a second. */
const SECOND_SHARE = 0.0015;

/** The work of the present break is still to be done. */
let isBreakDue = false;
/** As `runNow()` tells it. */
let lastTick = 0;

const mend = (share: number) => ops.repairCarrierIntegrity(share * run.carrierMaxIntegrity, false);

function mendForBreak(): void {
  if (!isBreakDue || levelOf("nanites") === 0) return;
  isBreakDue = false;
  mend(shareOf("nanites"));
}

export function startNaniteBreak(): void {
  isBreakDue = true;
  mendForBreak();
}

export function endNaniteBreak(): void {
  isBreakDue = false;
}

/** The pilot has picked a level of them. */
export function addNanites(): void {
  mend(PICK_SHARE);
  mendForBreak();
}

/** One step of play. */
export function tickNanites(): void {
  if (levelOf("nanites") === 0) return;
  const now = runNow();
  if (now - lastTick <= 1000) return;
  lastTick = now;
  mend(SECOND_SHARE * levelOf("nanites"));
}
