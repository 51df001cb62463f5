/**
 * The carrier's defence in a run: what the pilot buys for it in the countdowns, and the emergency shield, which can be
 * raised at any moment and rises by itself when the carrier is nearly lost.
 */

import { speak } from "../../core/browser/spoken";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { carrierShare, presentSector, run } from "../../core/state/run";
import { isOpen } from "../../core/state/unlocks";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { syncTurrets } from "./deck-turrets";
import { defenseMods, defenseRun, defenseState, MOST_TURRETS } from "./defense-run";
import { domeLeft, raiseDome } from "./emergency-dome";

export type DefenseKind = "repair" | "shield" | "turret";

declare module "../../core/services" {
  interface Services {
    virizaCarrierDefense: {
      version: string;
      /** The deck's turrets are its business. */
      handlesTurrets: true;
      /** What the present run has; a mode may change it after the start. */
      run: typeof defenseRun;
      /** What is live right now. */
      state: typeof defenseState;
      /** What the pilot's talents add. */
      mods: typeof defenseMods;
      /** Raises the dome; false when there is no charge, or no need. */
      activateShield(reason?: "manual" | "auto"): boolean;
      buy(kind: DefenseKind): void;
      /** Coins for each, at present. */
      price: Readonly<Record<DefenseKind, () => number>>;
    };
  }
}

/** Coins for the first sector less one step, and a step. */
const PRICES = { repair: [60, 14], shield: [80, 12], turret: [160, 30] } as const;
const REPAIRED_SHARE = 0.3;
/** Below this share of its integrity the carrier raises the dome itself. */
const CRITICAL_SHARE = 0.3;
const AUTO_GAP = 1500;
const NOTICE_MS = 1600;

const priceOf = (kind: DefenseKind) => () => {
  const [base, step] = PRICES[kind];
  return Math.round((base + step * presentSector()) * defenseMods.price);
};
export const price = { repair: priceOf("repair"), shield: priceOf("shield"), turret: priceOf("turret") };

/** What is left of the carrier, in whole percent. */
export const integrity = () => Math.round(100 * carrierShare());

/** Whether there is anything to buy of a kind. Nobody pays for the repair of a scratch. */
export function isUseful(kind: DefenseKind): boolean {
  if (kind === "repair") return integrity() < 100;
  return kind === "shield" || defenseState.turrets.length < MOST_TURRETS;
}

export function buy(kind: DefenseKind): void {
  if (!run.gameRunning || !isUseful(kind)) return;
  const cost = price[kind]();
  if (progress.coins < cost) {
    playUiSound("error");
    return;
  }
  progress.coins -= cost;
  ops.requestProgressSave();
  playUiSound("module");
  if (kind === "repair") repair();
  else if (kind === "shield") defenseRun.charges++;
  else {
    defenseRun.turrets++;
    syncTurrets();
  }
  ops.updateHud();
}

function repair(): void {
  run.carrierIntegrityRepaired += ops.mendCarrier(REPAIRED_SHARE * run.carrierMaxIntegrity);
  emitEnergyRing({ x: 0, y: 0.3, z: 0 }, 0x34d399, 1.4, 0.07);
}

export function activateShield(reason: "manual" | "auto" = "manual"): boolean {
  if (!run.gameRunning || !isOpen("carrier") || domeLeft() > 0 || defenseRun.charges < 1) return false;
  defenseRun.charges--;
  raiseDome();
  if (reason === "auto") {
    const title = "Carrier critical: emergency shield up!";
    ops.showBanner({ id: "carrierShieldBanner", about: "danger", title, color: "#5ad1ff", ms: NOTICE_MS });
  } else speak("Emergency shield up!", NOTICE_MS);
  ops.updateHud();
  return true;
}

wrap("applyCarrierDamage", "defense-kit", (next) => (amount, message, source) => {
  if (domeLeft() > 0) {
    defenseState.domeHitAt = clock.now();
    return false;
  }
  const before = run.carrierIntegrity;
  const isLost = next(amount, message, source);
  const now = clock.now();
  const isCritical = run.carrierIntegrity > 0 && carrierShare() < CRITICAL_SHARE;
  const isHurt = run.carrierIntegrity < before;
  if (run.gameRunning && isHurt && isCritical && now - defenseState.lastAuto > AUTO_GAP) {
    defenseState.lastAuto = now;
    activateShield("auto");
  }
  return isLost;
});

function clear(): void {
  defenseState.turrets.length = defenseState.shots.length = defenseState.domeUntil = 0;
}

on("fieldCleared", clear);

on("runStarted", () => {
  Object.assign(defenseRun, { turrets: 0, charges: 1, chargeSector: presentSector() });
});

/** Each new sector fills an empty store with one charge; what is left over stays. */
on("sectorShown", giveFreeCharge);

function giveFreeCharge(): void {
  if (!run.gameRunning || defenseRun.chargeSector === presentSector()) return;
  defenseRun.chargeSector = presentSector();
  defenseRun.charges = Math.max(1, defenseRun.charges);
}

on("runEnded", () => {
  clear();
});

publish("virizaCarrierDefense", {
  version: "1.3.1",
  handlesTurrets: true,
  run: defenseRun,
  state: defenseState,
  mods: defenseMods,
  activateShield,
  buy,
  price,
});
