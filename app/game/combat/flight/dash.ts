/** The emergency dash: two charges that flying brings back, a kick, and a moment out of reach. */
import { Vector3 } from "three";
import { speak } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { emit, on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { isBreak, run } from "../../core/state/run";
import { playDashSound } from "../../engine/audio/dash-sound";
import { emitShockwave } from "../../engine/effects/emitters";
import { handling } from "./hull-handling";

export const DASH_CHARGES = 2;
/** Least time between two dashes. */
const DASH_GAP_MS = 220;

declare module "../../core/operations" {
  interface Operations {
    /** Dashes along a direction on the deck, straight ahead without one; false when no charge is ready. */
    tryDash(now: number, direction: Vector3): boolean;
  }
}

/** Milliseconds of flight gathered toward the next charge. */
let refill = 0;

/** Both charges are there at once. */
export function refillDash(): void {
  run.dashCharges = DASH_CHARGES;
  refill = 0;
}

/** One step of flight toward the next dash charge. */
export function updateDashCharge(): void {
  if (run.dashCharges >= DASH_CHARGES) {
    refillDash();
    return;
  }
  const { recharge } = handling();
  refill += SIMULATION_STEP_MS;
  if (refill < recharge) return;
  refill -= recharge;
  run.dashCharges++;
}

const kick = new Vector3();

define("tryDash", (now, direction) => {
  // During a break the ship stands still: kicks would pile up and fling it away afterwards.
  if (isBreak() || run.dashCharges < 1 || now - run.lastDashTime < DASH_GAP_MS) return false;
  const { dashImpulse, iframes } = handling();
  kick.copy(direction).setY(0);
  if (kick.lengthSq() > 0.0001) kick.normalize();
  else kick.set(0, 0, -1);
  run.playerVelocity.addScaledVector(kick, dashImpulse);

  if (run.dashCharges >= DASH_CHARGES) refill = 0;
  run.dashCharges--;
  run.lastDashTime = now;
  run.dashInvulnerableUntil = now + iframes;
  emit("dashed", now);
  return true;
});

/** Who has finished the training is told once what a dash is good for. */
let tipPending = true;

on("dashed", () => {
  speak("Emergency dash engaged.", 750);
  if (tipPending && progress.tutorialComplete) {
    tipPending = false;
    setTimeout(() => services.virizaHints?.show("dodge"), 900);
  }
  playDashSound();
  emitShockwave(shipSeenAt(), ops.getCosmetic().color);
});

/** The charges, and whole seconds and the share of the wait that are left to the next one. */
export function dashState(): { charges: number; max: number; ready: boolean; nextSec: number; share: number } {
  const charges = run.dashCharges;
  const { recharge } = handling();
  const left = charges >= DASH_CHARGES ? 0 : recharge - refill;
  const nextSec = Math.max(1, Math.ceil(left / 1000));
  return { charges, max: DASH_CHARGES, ready: charges > 0, nextSec, share: left / recharge };
}

/** The dash in words, for the HUD; the touch button wants its first word in capitals. */
export function dashText(word = "Dash"): string {
  const { charges, ready, nextSec } = dashState();
  return ready ? `${word} x${charges}` : `${word} ${nextSec}s`;
}

exposeToConsole({ updateDashCharge });
