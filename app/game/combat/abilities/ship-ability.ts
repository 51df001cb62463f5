/** The ability that the pilot fires: when it is ready, for how long it acts, and what it adds to the ship meanwhile. */

import { speak } from "../../core/browser/spoken";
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

/** Times of the ability; a menu pause moves them forward. */
interface AbilityState {
  /** Until then its boost holds. */
  activeUntil: number;
  /** From then on it is ready; 0 = it has not been used. */
  cooldownUntil: number;
  startedAt: number;
  heroId: string;
  currentAbilityId: string;
}

declare module "../../core/operations" {
  interface Operations {
    /** Fires the ship's ability; false when it is not ready. */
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

/** The present ship's ability; a change of ship makes it ready. */
export function shipAbility(): { ability: Ability; state: Readonly<AbilityState> } {
  const { id } = getHero();
  const ability =
    services.VirizaAbilitiesV2?.get(id) ?? FALLBACK_ABILITIES[id] ?? (FALLBACK_ABILITIES.scout as Ability);
  if (state.heroId !== id || state.currentAbilityId !== ability.id) reset(id, ability.id);
  return { ability, state };
}

/** Whole seconds until a time; a hair more than a second is still one. */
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
