/** What each power-up does to the fight. */
import { clock } from "../../../core/loop/clock";
import { ops, wrap } from "../../../core/operations";
import { shipSeenAt } from "../../../core/scene/space";
import { addBonuses } from "../../../core/state/lookups";
import type { PlayerProjectileRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { playPitchDrop } from "../../../engine/audio/plain-sounds";
import { emitShockwave } from "../../../engine/effects/emitters";
import { shockSphere, sparks } from "../../../engine/effects/flashes";
import { isOn, turnOff } from "./active";

const MAGNET_REACH = 5.5;
const SLOWED = 0.5;
/** How far the copies of a triple shot turn aside, in radians. */
const FAN = 0.17;
/** After the shield has taken a hit, nothing harms the ship for so many ms. */
const GRACE_MS = 500;
const SHIELD = 0x49f5ff;

wrap("getRunModuleBonuses", "power-ups", (next) => () => {
  const bonuses = next();
  return isOn("magnet") ? addBonuses({ magnetBonus: MAGNET_REACH }, bonuses) : bonuses;
});

wrap("getShipAbilityModifiers", "power-ups", (next) => (now) => {
  const modifiers = next(now);
  return isOn("slow") ? addBonuses({ slowMultiplier: SLOWED }, modifiers) : modifiers;
});

/** Shots that make further shots are inside one another; only the outermost one's are copied, each once. */
let depth = 0;

/** A shot that bounces on comes from a hit, not from a gun: copied there, each hit would make three of it. */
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
  for (const turn of [-FAN, FAN]) {
    const copy = ops.copyShot(shot, turn);
    copy.damage /= 2;
    copy.virizaDamage /= 2;
    copy.homing *= 0.55;
  }
}

/** A hit that the shield takes reaches nobody further in: it has not happened. */
wrap("applyPlayerDamage", "power-ups", (next) => (...hit) => {
  const now = clock.now();
  const isSafe = now < run.dashInvulnerableUntil || now < run.playerHitGraceUntil;
  if (!run.gameRunning || isSafe || !isOn("shield")) return next(...hit);
  turnOff("shield");
  run.playerHitGraceUntil = now + GRACE_MS;
  const ship = shipSeenAt();
  emitShockwave(ship, SHIELD);
  shockSphere(ship, SHIELD, 2.6, 420, 0.9);
  sparks(ship, 0x9ff4ff, 18, 7.2);
  ops.showPop("power-up", () => "SHIELD BLOCKED!", 0, "#49f5ff");
  playPitchDrop(900, 300, 0.25, 0.06);
  ops.updateHud();
  return false;
});
