/**
 * What can stop a hit before it does any damage: the emergency shield, which absorbs one hit, and a chance to evade.
 */

import { setStatus, speak } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { getHero } from "../../core/state/lookups";
import { run, shakeCamera } from "../../core/state/run";
import { random } from "../../core/values/random";
import { emitParticles } from "../../engine/effects/emitters";
import { shockSphere } from "../../engine/effects/flashes";

const NOTICE_MS = 1300;
const SHIELD_COLOR = 0x7df9ff;

/** Whether the ship blocks or evades a hit; "" if the hit lands. */
export function tryDefensiveAbility(_source: unknown, message: string): "shield" | "evade" | "" {
  if (run.shieldReady) {
    run.shieldReady = false;
    run.lastShieldBreakTime = clock.now();
    showNotice(message);
    shockSphere(visibleShipPosition(), SHIELD_COLOR, 1.7, 420, 0.8);
    return "shield";
  }
  const hero = getHero();
  const chance = (hero.ability.evadeChance ?? 0) + (ops.getShipAbilityModifiers().evadeChance ?? 0);
  if (chance <= 0 || random() >= chance) return "";
  showNotice("Evasive systems dodged the hit.");
  emitParticles(visibleShipPosition(), 24, hero.accent, true);
  shakeCamera(0.08);
  return "evade";
}

function showNotice(text: string): void {
  speak(text, NOTICE_MS);
  setStatus(text);
}

/** Recharges the emergency shield of ships that have one. */
export function updateAbilityCooldowns(now: number): void {
  const { shield, shieldRegen } = getHero().ability;
  if (!shield || !shieldRegen || run.shieldReady || run.lastShieldBreakTime === 0) return;
  if (now - run.lastShieldBreakTime <= shieldRegen) return;
  run.shieldReady = true;
  run.lastShieldBreakTime = 0;
  ops.showMegaToast("Emergency shield recharged.", "gain");
  emitParticles(visibleShipPosition(), 22, ops.getCosmetic().color, true);
}

exposeToConsole({ tryDefensiveAbility, updateAbilityCooldowns });
