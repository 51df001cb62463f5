/** What each power-up does. */
import { clock } from "../../../core/loop/clock";
import { ops, wrap } from "../../../core/operations";
import { visibleShipPosition } from "../../../core/scene/space";
import { addBonuses } from "../../../core/state/lookups";
import type { PlayerProjectileRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { playPitchDrop } from "../../../engine/audio/plain-sounds";
import { emitShockwave } from "../../../engine/effects/emitters";
import { shockSphere, sparks } from "../../../engine/effects/flashes";
import { isOn, turnOff } from "./active";

const MAGNET_BONUS = 5.5;
const SLOW_FACTOR = 0.5;
/** The angle between the shots of a triple shot, in radians. */
const FAN_ANGLE = 0.17;
/** After the shield has blocked a hit, the ship is invulnerable for this long. */
const GRACE_MS = 500;
const SHIELD = 0x49f5ff;

wrap("getRunModuleBonuses", "power-ups", (next) => () => {
  const bonuses = next();
  return isOn("magnet") ? addBonuses(bonuses, { magnetBonus: MAGNET_BONUS }) : bonuses;
});

wrap("getShipAbilityModifiers", "power-ups", (next) => (now) => {
  const modifiers = next(now);
  return isOn("slow") ? addBonuses(modifiers, { slowMultiplier: SLOW_FACTOR }) : modifiers;
});

/**
 * Firing a shot can spawn further shots in nested calls. They are all copied when the outermost call returns, so that
 * each is copied exactly once.
 */
let depth = 0;

/** Shots that come from a hit, like ricochets, aren't copied. Otherwise each hit would triple them. */
wrap("applyWeaponImpactEffects", "power-ups", (next) => (shot, hit) => {
  depth++;
  try {
    next(shot, hit);
  } finally {
    depth--;
  }
});

wrap("spawnProjectile", "power-ups", (next) => (target, weapon, ...rest) => {
  const before = run.projectiles.length;
  depth++;
  try {
    return next(target, weapon, ...rest);
  } finally {
    depth--;
    if (depth === 0 && isOn("triple")) {
      for (const shot of run.projectiles.slice(before)) fanOut(shot);
    }
  }
});

function fanOut(shot: PlayerProjectileRecord): void {
  for (const turn of [-FAN_ANGLE, FAN_ANGLE]) {
    const copy = ops.copyShot(shot, turn);
    copy.damage /= 2;
    copy.virizaDamage /= 2;
    copy.homing *= 0.55;
  }
}

/** The shield swallows a hit before any inner layer sees it. */
wrap("applyPlayerDamage", "power-ups", (next) => (...hit) => {
  const now = clock.now();
  const isSafe = now < run.dashInvulnerableUntil || now < run.playerHitGraceUntil;
  if (!run.gameRunning || isSafe || !isOn("shield")) return next(...hit);
  turnOff("shield");
  run.playerHitGraceUntil = now + GRACE_MS;
  const ship = visibleShipPosition();
  emitShockwave(ship, SHIELD);
  shockSphere(ship, SHIELD, 2.6, 420, 0.9);
  sparks(ship, 0x9ff4ff, 18, 7.2);
  ops.showPop("power-up", () => "SHIELD BLOCKED!", 0, "#49f5ff");
  playPitchDrop(900, 300, 0.25, 0.06);
  ops.updateHud();
  return false;
});
