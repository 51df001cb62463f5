/**
 * State of the ship's passives and auto-cast, and the boost that they give. It is reset when the pilot changes ships.
 */

import { speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { define } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { getHero } from "../../core/state/lookups";
import type { Modifiers, ShipAbilityState } from "../../core/state/records";
import { run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { emitEnergyRing, emitParticles } from "../../engine/effects/emitters";

declare module "../../core/operations" {
  interface Operations {
    /** All bonuses that apply to the ship now. Returns a new object, which the caller may change. */
    getShipAbilityModifiers(now?: number): Modifiers;
  }
}

/** The first auto-cast of a run comes this much earlier. */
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

export function resetShipAbilityState(now: number = clock.now()): void {
  run.shipAbilityState = freshState(now);
}

/** The state for the current ship. */
export function ensureShipAbilityState(now: number = clock.now()): ShipAbilityState {
  if (run.shipAbilityState?.heroId !== getHero().id) run.shipAbilityState = freshState(now);
  return run.shipAbilityState as ShipAbilityState;
}

define("getShipAbilityModifiers", (now = clock.now()) => {
  const state = ensureShipAbilityState(now);
  return now < state.activeUntil ? { ...state.activeBoost } : {};
});

/** Starts a boost. There is only one at a time, so it replaces the last one. */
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
  emitEnergyRing(visibleShipPosition(), color, 0.5, 0.045);
  emitParticles(visibleShipPosition(), 26, color, true);
  playLevelUpSound(2);
}

/** Reports what an auto-cast did, with a ring of light around the ship. */
export function setShipAbilityNotice(text: string, color: number): void {
  if (isTraining()) speak("", 0);
  else speak(text, NOTICE_MS);
  emitEnergyRing(visibleShipPosition(), color, 0.44, 0.04);
  emitParticles(visibleShipPosition(), 18, color, true);
}

exposeToConsole({ resetShipAbilityState, ensureShipAbilityState, activateShipBoost, setShipAbilityNotice });
