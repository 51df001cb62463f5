/** The state of the ship's passives and auto-cast, and the one boost of theirs that runs. It belongs to one ship: another one starts afresh. */

import { speak } from "../../core/browser/spoken";
import { clock } from "../../core/loop/clock";
import { define, ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import type { Modifiers, ShipAbilityState } from "../../core/state/records";
import { run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";

declare module "../../core/operations" {
  interface Operations {
    /** A fresh state for the chosen ship. */
    resetShipAbilityState(now?: number): void;
    /** The state of the chosen ship's passives. */
    ensureShipAbilityState(now?: number): ShipAbilityState;
    /** All ship bonuses that hold now, in a record of its own. */
    getShipAbilityModifiers(now?: number): Modifiers;
    /** Starts an auto-cast boost in place of the last one. */
    activateShipBoost(name: string, duration: number, boost: Modifiers, color: number, now?: number): void;
    /** Says what an auto-cast did, with a ring of light round the ship. */
    setShipAbilityNotice(text: string, color: number, now?: number): void;
  }
}

/** So much of the first auto-cast's waiting time has passed when a run begins. */
const HEAD_START_MS = 8_000;
const NOTICE_MS = 1700;

function freshState(now: number): ShipAbilityState {
  return {
    heroId: ops.getHero().id,
    lastAutoCastAt: now - HEAD_START_MS,
    lastPassiveTickAt: now,
    activeUntil: 0,
    activeName: "",
    activeBoost: {},
  };
}

define("resetShipAbilityState", (now = clock.now()) => {
  run.shipAbilityState = freshState(now);
});

define("ensureShipAbilityState", (now = clock.now()) => {
  if (run.shipAbilityState?.heroId !== ops.getHero().id) run.shipAbilityState = freshState(now);
  return run.shipAbilityState as ShipAbilityState;
});

define("getShipAbilityModifiers", (now = clock.now()) => {
  const state = ops.ensureShipAbilityState(now);
  return now < state.activeUntil ? { ...state.activeBoost } : {};
});

define("activateShipBoost", (name, duration, boost, color, now = clock.now()) => {
  const state = ops.ensureShipAbilityState(now);
  state.activeUntil = now + duration;
  state.activeName = name;
  state.activeBoost = { ...boost };
  speak(`${name} auto-cast engaged.`, NOTICE_MS);
  ops.emitEnergyRing(shipSeenAt(), color, 0.5, 0.045);
  ops.emitParticles(shipSeenAt(), 26, color, true);
  ops.playLevelUpSound(2);
});

define("setShipAbilityNotice", (text, color) => {
  if (!isTraining()) speak(text, NOTICE_MS);
  ops.emitEnergyRing(shipSeenAt(), color, 0.44, 0.04);
  ops.emitParticles(shipSeenAt(), 18, color, true);
});
