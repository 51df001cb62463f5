/** The state of the ship's passives and auto-cast, and the one boost of theirs that runs. It belongs to one ship: another one starts afresh. */

import { speak } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { define } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { getHero } from "../../core/state/lookups";
import type { Modifiers, ShipAbilityState } from "../../core/state/records";
import { run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { emitEnergyRing, emitParticles } from "../../engine/effects/emitters";

declare module "../../core/operations" {
  interface Operations {
    /** All ship bonuses that hold now, in a record of its own. */
    getShipAbilityModifiers(now?: number): Modifiers;
  }
}

/** So much of the first auto-cast's waiting time has passed when a run begins. */
const HEAD_START_MS = 8_000;
const NOTICE_MS = 1700;

function freshState(now: number): ShipAbilityState {
  return {
    heroId: getHero().id,
    lastAutoCastAt: now - HEAD_START_MS,
    lastPassiveTickAt: now,
    activeUntil: 0,
    activeName: "",
    activeBoost: {},
  };
}

/** A fresh state for the chosen ship. */
export function resetShipAbilityState(now: number = clock.now()): void {
  run.shipAbilityState = freshState(now);
}

/** The state of the chosen ship's passives. */
export function ensureShipAbilityState(now: number = clock.now()): ShipAbilityState {
  if (run.shipAbilityState?.heroId !== getHero().id) run.shipAbilityState = freshState(now);
  return run.shipAbilityState as ShipAbilityState;
}

define("getShipAbilityModifiers", (now = clock.now()) => {
  const state = ensureShipAbilityState(now);
  return now < state.activeUntil ? { ...state.activeBoost } : {};
});

/** Starts an auto-cast boost in place of the last one. */
export function activateShipBoost(
  name: string,
  duration: number,
  boost: Modifiers,
  color: number,
  now: number = clock.now(),
): void {
  const state = ensureShipAbilityState(now);
  state.activeUntil = now + duration;
  state.activeName = name;
  state.activeBoost = { ...boost };
  speak(`${name} auto-cast engaged.`, NOTICE_MS);
  emitEnergyRing(shipSeenAt(), color, 0.5, 0.045);
  emitParticles(shipSeenAt(), 26, color, true);
  playLevelUpSound(2);
}

/** Says what an auto-cast did, with a ring of light round the ship. */
export function setShipAbilityNotice(text: string, color: number): void {
  if (isTraining()) speak("", 0);
  else speak(text, NOTICE_MS);
  emitEnergyRing(shipSeenAt(), color, 0.44, 0.04);
  emitParticles(shipSeenAt(), 18, color, true);
}

exposeToConsole({ resetShipAbilityState, ensureShipAbilityState, activateShipBoost, setShipAbilityNotice });
