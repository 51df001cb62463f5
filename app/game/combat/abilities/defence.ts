/** What wards a hit off before it does harm: the emergency shield, which takes one, and luck in evading. */

import { setStatus, speak } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { define, ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { getHero } from "../../core/state/lookups";
import type { DamageSource } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { random } from "../../core/values/random";
import { emitParticles } from "../../engine/effects/emitters";
import { shockSphere } from "./effects";

/**
 * Decides whether a hit is warded off, and restores the shield later. The shield goes first, so a
 * hit that it takes needs no evasion roll. Using it up clears `run.shieldReady` and notes the
 * time, from which `updateAbilityCooldowns` counts the recharge.
 */
declare module "../../core/operations" {
  interface Operations {
    /** Whether the ship wards off a hit, and how. */
    tryDefensiveAbility(source: DamageSource | null, message: string): "shield" | "evade" | "";
  }
}

const NOTICE_MS = 1300;
const SHIELD_COLOR = 0x7df9ff;

define("tryDefensiveAbility", (_source, message) => {
  if (run.shieldReady) {
    run.shieldReady = false;
    run.lastShieldBreakTime = clock.now();
    say(message);
    shockSphere(shipSeenAt(), SHIELD_COLOR, 1.7, 420, 0.8);
    return "shield";
  }
  const hero = getHero();
  // The chances add up: 0.1 from the ship and 0.34 from a boost make 0.44.
  const chance = (hero.ability.evadeChance ?? 0) + (ops.getShipAbilityModifiers().evadeChance ?? 0);
  // Without a chance it returns before drawing a random number, so the random sequence doesn't
  // move on.
  if (chance <= 0 || random() >= chance) return "";
  say("Evasive systems dodged the hit.");
  emitParticles(shipSeenAt(), 24, hero.accent, true);
  shakeCamera(0.08);
  return "evade";
});

function say(text: string): void {
  speak(text, NOTICE_MS);
  setStatus(text);
}

/** One step of the ship's ability and its emergency shield. */
export function updateAbilityCooldowns(now: number): void {
  const { shield, shieldRegen } = getHero().ability;
  // A break time of 0 means that there is no broken shield to recharge. Ships without both shield
  // values don't recharge here.
  if (!shield || !shieldRegen || run.shieldReady || run.lastShieldBreakTime === 0) return;
  if (now - run.lastShieldBreakTime <= shieldRegen) return;
  run.shieldReady = true;
  // Back to 0, ready for the next break.
  run.lastShieldBreakTime = 0;
  ops.showMegaToast("Emergency shield recharged.", "gain");
  emitParticles(shipSeenAt(), 22, ops.getCosmetic().color, true);
}

exposeToConsole({ updateAbilityCooldowns });
