/**
 * The emergency dash: a burst of speed and a moment of invulnerability. It has two charges, which recharge in flight.
 */
import { Vector3 } from "three";
import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { emit, on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { isBetweenWaves, run } from "../../core/state/run";
import { playDashSound } from "../../engine/audio/dash-sound";
import { emitShockwave } from "../../engine/effects/emitters";
import { handling } from "./hull-handling";

export const DASH_CHARGES = 2;
/** Minimum time between two dashes. */
const MIN_INTERVAL_MS = 220;

declare module "../../core/operations" {
  interface Operations {
    /** Dashes in a direction across the deck, or straight ahead if that is zero. False if no charge is ready. */
    tryDash(now: number, direction: Vector3): boolean;
  }
}

/** Progress toward the next charge, in ms of flight. */
let rechargedMs = 0;

/** Restores all charges at once. */
export function refillDash(): void {
  run.dashCharges = DASH_CHARGES;
  rechargedMs = 0;
}

/** One step of recharging. */
export function updateDashCharge(): void {
  if (run.dashCharges >= DASH_CHARGES) {
    refillDash();
    return;
  }
  const { recharge } = handling();
  rechargedMs += SIMULATION_STEP_MS;
  if (rechargedMs < recharge) return;
  rechargedMs -= recharge;
  run.dashCharges++;
}

const impulse = new Vector3();

define("tryDash", (now, direction) => {
  // Between waves the ship doesn't move: impulses would add up and fling it away afterwards.
  if (isBetweenWaves() || run.dashCharges < 1 || now - run.lastDashTime < MIN_INTERVAL_MS) return false;
  const { dashImpulse, iframes } = handling();
  impulse.copy(direction).setY(0);
  if (impulse.lengthSq() > 0.0001) impulse.normalize();
  else impulse.set(0, 0, -1);
  run.playerVelocity.addScaledVector(impulse, dashImpulse);

  if (run.dashCharges >= DASH_CHARGES) rechargedMs = 0;
  run.dashCharges--;
  run.lastDashTime = now;
  run.dashInvulnerableUntil = now + iframes;
  emit("dashed", now);
  return true;
});

/** After the training, the first dash shows a hint about dodging. */
let hintPending = true;

on("dashed", () => {
  speak("Emergency dash engaged.", 750);
  if (hintPending && progress.tutorialComplete) {
    hintPending = false;
    setTimeout(() => services.virizaHints?.show("dodge"), 900);
  }
  playDashSound();
  emitShockwave(visibleShipPosition(), ops.getCosmetic().color);
});

/** For the next charge, `nextSec` is the remaining time in whole seconds, and `share` the remaining share of it. */
export function dashState(): { charges: number; max: number; ready: boolean; nextSec: number; share: number } {
  const charges = run.dashCharges;
  const { recharge } = handling();
  const left = charges >= DASH_CHARGES ? 0 : recharge - rechargedMs;
  const nextSec = Math.max(1, Math.ceil(left / 1000));
  return { charges, max: DASH_CHARGES, ready: charges > 0, nextSec, share: left / recharge };
}

/** The dash's state as text, such as "Dash x2" or "Dash 3s". */
export function dashText(word = "Dash"): string {
  const { charges, ready, nextSec } = dashState();
  return ready ? `${word} x${charges}` : `${word} ${nextSec}s`;
}

exposeToConsole({ updateDashCharge });
