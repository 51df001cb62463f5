/** The ability that the pilot triggers: its cooldown, its duration, and the boost that it gives the ship. */

import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { isPlaying } from "../../core/loop/run-clock";
import { emit, on } from "../../core/moments";
import { define, ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { addBonuses, getHero } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { FALLBACK_ABILITIES } from "./fallback-abilities";
import type { Ability } from "./signature/ability";

/** A menu pause moves these times forward. */
interface AbilityState {
  activeUntil: number;
  /** 0 if the ability hasn't been used yet. */
  cooldownUntil: number;
  startedAt: number;
  heroId: string;
  currentAbilityId: string;
}

declare module "../../core/operations" {
  interface Operations {
    /** Triggers the ship's ability; false if it isn't ready. */
    activateVirizaShipAbility(now?: number): boolean;
  }
}

declare module "../../core/services" {
  interface Services {
    __virizaUniversalAbilityState: AbilityState;
  }
}

const state: AbilityState = { activeUntil: 0, cooldownUntil: 0, startedAt: 0, heroId: "", currentAbilityId: "" };
publish("__virizaUniversalAbilityState", state);

function reset(heroId: string, currentAbilityId: string): void {
  Object.assign(state, { activeUntil: 0, cooldownUntil: 0, startedAt: 0, heroId, currentAbilityId });
}

/** The current ship's ability. Changing ships resets the cooldown. */
export function shipAbility(): { ability: Ability; state: Readonly<AbilityState> } {
  const { id } = getHero();
  const ability = services.VirizaAbilitiesV2?.get(id) ?? FALLBACK_ABILITIES[id];
  if (state.heroId !== id || state.currentAbilityId !== ability.id) reset(id, ability.id);
  return { ability, state };
}

/** Whole seconds until a time, rounded up. The small offset absorbs rounding errors. */
export const secondsTo = (time: number, now: number) => Math.ceil((time - now) / 1000 - 1e-6);

define("activateVirizaShipAbility", (now = clock.now()) => {
  if (!isPlaying() || !stage.player) return false;
  const { ability } = shipAbility();
  if (now < state.cooldownUntil) {
    const refusal = `${ability.name} cooling down: ${secondsTo(state.cooldownUntil, now)}s.`;
    speak(refusal, 950);
    ops.showMegaToast(refusal, "error", { ms: 950 });
    playUiSound("error");
    return false;
  }
  state.startedAt = now;
  state.activeUntil = now + ability.duration;
  state.cooldownUntil = now + ability.cooldown;
  try {
    ability.activate?.();
  } catch (error) {
    console.warn(`${ability.name} failed:`, error);
  }
  speak(`${ability.name} activated.`, 1600);
  ops.updateHud();
  emit("abilityUsed");
  return true;
});

wrap("getShipAbilityModifiers", "ship-ability", (next) => (now = clock.now()) => {
  const modifiers = next(now);
  const isActive = run.gameRunning && now < state.activeUntil;
  return isActive ? addBonuses(modifiers, shipAbility().ability.boost) : modifiers;
});

on("runStarted", () => {
  reset(state.heroId, state.currentAbilityId);
});
