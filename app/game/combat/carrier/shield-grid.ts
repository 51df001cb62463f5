/** The carrier's shield grid: it softens every hit, lights up, and strikes back if the pilot has a module for that. */
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { roundUp } from "../../core/values/rounding";
import { getWarUpgradeLevel } from "./upgrades";
import { showShieldFlash } from "./war-looks";
import { reflect } from "./war-modules";

const PER_LEVEL = 0.11;
const LEAST_SHARE = 0.32;
/** Between two flashes, in ms. */
const FLASH_GAP = 400;

let lastFlashAt = Number.NEGATIVE_INFINITY;

wrap("applyCarrierDamage", "shield-grid", (next) => (amount, message, source) => {
  const shield = getWarUpgradeLevel("shield");
  const bonuses = ops.getRunModuleBonuses();
  const share = Math.max(LEAST_SHARE, 1 - PER_LEVEL * shield) * (bonuses.carrierDamageReduction ?? 1);
  if (next(Math.max(1, roundUp(amount * share)), message, source)) return true;
  if (!run.gameRunning) return false;

  const striker = source && "health" in source ? source : null;
  const now = clock.now();
  if (shield > 0 && now - lastFlashAt > FLASH_GAP) {
    lastFlashAt = now;
    showShieldFlash(shield);
  }
  if (bonuses.reflectorShield && striker && (striker.type === "viriza" || striker.type === undefined)) reflect(striker);
  return false;
});
