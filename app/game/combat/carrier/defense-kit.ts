/**
 * The carrier's defence during a run: purchases in the countdowns, and the emergency shield, which the player can raise
 * at any time and which rises automatically when the carrier is in critical condition.
 */

import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { carrierIntegrityRatio, currentSector, run } from "../../core/state/run";
import { isUnlocked } from "../../core/state/unlocks";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { syncTurrets } from "./deck-turrets";
import { defenseMods, defenseRun, defenseState, MAX_TURRETS } from "./defense-state";
import { domeTimeLeft, raiseDome } from "./emergency-dome";

export type DefenseKind = "repair" | "shield" | "turret";

declare module "../../core/services" {
  interface Services {
    virizaCarrierDefense: {
      version: string;
      /** Tells other systems that this one controls the deck turrets. */
      handlesTurrets: true;
      /** The purchases of the current run. Game modes may change them after the start. */
      run: typeof defenseRun;
      /** What is currently active. */
      state: typeof defenseState;
      /** Bonuses from the pilot's talents. */
      mods: typeof defenseMods;
      /** Raises the dome. Returns false if there is no charge left, or the dome is already up. */
      activateShield(reason?: "manual" | "auto"): boolean;
      buy(kind: DefenseKind): void;
      /** The current prices, in coins. */
      price: Readonly<Record<DefenseKind, () => number>>;
    };
  }
}

/** Base price, and increase per sector. */
const PRICES = { repair: [60, 14], shield: [80, 12], turret: [160, 30] } as const;
const REPAIRED_SHARE = 0.3;
/** The dome rises automatically below this share of the carrier's integrity. */
const CRITICAL_SHARE = 0.3;
/** Minimum time between two automatic attempts. */
const AUTO_GAP_MS = 1500;
const NOTICE_MS = 1600;

const priceOf = (kind: DefenseKind) => () => {
  const [base, increase] = PRICES[kind];
  return Math.round((base + increase * currentSector()) * defenseMods.price);
};
export const price = { repair: priceOf("repair"), shield: priceOf("shield"), turret: priceOf("turret") };

/** The carrier's integrity in whole percent. */
export const integrity = () => Math.round(100 * carrierIntegrityRatio());

/** Whether buying this would have an effect. A carrier that rounds to 100 % doesn't need a repair. */
export function isWorthBuying(kind: DefenseKind): boolean {
  if (kind === "repair") return integrity() < 100;
  return kind === "shield" || defenseState.turrets.length < MAX_TURRETS;
}

export function buy(kind: DefenseKind): void {
  if (!run.gameRunning || !isWorthBuying(kind)) return;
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
  if (!run.gameRunning || !isUnlocked("carrier") || domeTimeLeft() > 0 || defenseRun.charges < 1) return false;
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
  if (domeTimeLeft() > 0) {
    defenseState.domeHitAt = clock.now();
    return false;
  }
  const before = run.carrierIntegrity;
  const isLost = next(amount, message, source);
  if (run.carrierIntegrity < before && needsDome()) activateShield("auto");
  return isLost;
});

/** Whether the dome should rise automatically after a hit on the carrier. True at most once per `AUTO_GAP_MS`. */
export function needsDome(): boolean {
  const now = clock.now();
  const isCritical = run.carrierIntegrity > 0 && carrierIntegrityRatio() < CRITICAL_SHARE;
  if (!run.gameRunning || !isCritical || now - defenseState.lastAuto <= AUTO_GAP_MS) return false;
  defenseState.lastAuto = now;
  return true;
}

function clear(): void {
  defenseState.turrets.length = defenseState.shots.length = defenseState.domeUntil = 0;
}

on("fieldCleared", clear);

on("runStarted", () => {
  Object.assign(defenseRun, { turrets: 0, charges: 1, chargeSector: currentSector() });
});

/** Each new sector refills an empty shield to one charge. Unused charges are kept. */
on("sectorShown", giveFreeCharge);

function giveFreeCharge(): void {
  if (!run.gameRunning || defenseRun.chargeSector === currentSector()) return;
  defenseRun.chargeSector = currentSector();
  defenseRun.charges = Math.max(1, defenseRun.charges);
}

on("runEnded", clear);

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
