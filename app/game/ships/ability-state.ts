/** The state of the ship's passives and auto-cast. It belongs to one ship: another one starts afresh. */
import { clock } from "../core/clock";
import { define, ops } from "../core/operations";
import type { Modifiers, ShipAbilityState } from "../core/records";
import { run } from "../core/run";

declare module "../core/operations" {
  interface Operations {
    /** A fresh state for the chosen ship. */
    resetShipAbilityState(now?: number): void;
    /** The state of the chosen ship's passives. */
    ensureShipAbilityState(now?: number): ShipAbilityState;
    /** All ship bonuses that hold now, in a record of its own. */
    getShipAbilityModifiers(now?: number): Modifiers;
  }
}

/** So much of the first auto-cast's waiting time has passed when a run begins. */
const HEAD_START_MS = 8_000;

function freshState(now: number): ShipAbilityState {
  return {
    heroId: ops.getHero().id,
    lastAutoCastAt: now - HEAD_START_MS,
    lastPassiveTickAt: now,
    activeUntil: 0,
    activeName: "",
    activeBoost: {},
    lastNoticeAt: 0,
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
