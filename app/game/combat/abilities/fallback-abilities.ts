/** A simple ability for each ship, used if the signature abilities are missing. */
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { getHero, getWeapon } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import type { HeroId } from "../../core/tables";
import { emitEnergyRing, emitGlowFlash } from "../../engine/effects/emitters";
import { repeat } from "../../engine/effects/timed-effects";
import { revealVirizaHealthBar } from "../threats/health-bar";
import { mendShip } from "../threats/ship-repair";
import type { Ability } from "./signature/ability";
import { hitArea, nearest, scaled } from "./strikes";

/**
 * Holds one plain ability per ship, as a record of data plus an optional activate. shipAbility in
 * ship-ability.ts takes a record from here only when VirizaAbilitiesV2 gives it none. The boost
 * needs no code here, because getShipAbilityModifiers adds it until the duration has passed. The
 * activate methods add what a boost can't express: volleys of shots, one area hit, repairs, or
 * pulses that slow threats, some repeated for the whole duration.
 */
const BOSS_SHARE = 0.72;

/** Fires a fan of guided shots from the ship's own gun at the closest threats. */
function volley(count: number, spread: number): void {
  // The infinite range means that distance rules out no threat; only count limits the fan.
  const targets = nearest(stage.player.position, Number.POSITIVE_INFINITY, count);
  // With nothing to shoot at, a ring at the ship still shows that the volley took place.
  if (targets.length === 0) emitEnergyRing(visibleShipPosition(), 0xff7a1a, 0.35, 0.04);
  for (const [i, target] of targets.entries()) {
    // Centres the fan on zero, using the number of targets found and not count, so a short list
    // stays symmetric. Three targets with a spread of 0.28 get -0.28, 0 and 0.28; a single target
    // gets 0.
    const offset = (i - (targets.length - 1) / 2) * spread;
    ops.spawnProjectile(target, getWeapon(), getHero().ability, offset, clock.now());
  }
}

function damageArea(radius: number, amount: number, color: number): void {
  hitArea(stage.player.position, radius, amount, color, BOSS_SHARE);
  // The ring's size follows the radius: 3.2 gives 0.512 and 7.4 gives 1.184.
  emitEnergyRing(visibleShipPosition(), color, 0.16 * radius, 0.16);
}

/** Slows all threats a little. Repeated pulses add up. */
function slowPulse(color: number): void {
  for (const meteor of run.obstacles) {
    // Each pulse multiplies what the last one left, and nothing here restores the old values.
    // After 11 pulses a meteor keeps about 51% of its speed and 40% of its drift.
    meteor.speed *= 0.94;
    meteor.drift *= 0.92;
    revealVirizaHealthBar(meteor, 900);
    emitGlowFlash(meteor.mesh.position, color, 0.16, 8);
  }
  for (const enemy of run.enemies) {
    enemy.maneuverVector.multiplyScalar(0.92);
    // Math.max can only postpone a shot. An enemy due in 50 ms now waits 180 ms, while one due in
    // 500 ms is unaffected.
    enemy.nextShotAt = Math.max(enemy.nextShotAt, clock.now() + 180);
    emitGlowFlash(enemy.mesh.position, color, 0.18, 8);
  }
}

export const FALLBACK_ABILITIES: Readonly<Record<HeroId, Ability>> = {
  scout: {
    id: "relayVolley",
    name: "Relay Volley",
    description: "Fires a burst of guided shots at nearby threats.",
    cooldown: 15_000,
    duration: 2200,
    color: 0x28d7ff,
    boost: { fireRateMultiplier: 1.18 },
    // Nine shots go out at once, then pairs follow every 520 ms. The arrow function keeps this as
    // the record, which works because the caller invokes activate as a method of the ability.
    activate() {
      volley(9, 0.36);
      repeat(520, this.duration, () => volley(2, 0.5));
    },
  },
  knight: {
    id: "aegisBurst",
    name: "Aegis Burst",
    description: "Restores armor and carrier plating, then hardens your ship.",
    cooldown: 24_000,
    duration: 6500,
    color: 0xffd166,
    boost: { damageReduction: 0.72, armorMultiplier: 1.2 },
    // The repairs happen once, at the start; the hardening is the boost. shieldReady is a flag, so
    // a shield that is already up gains nothing.
    activate() {
      mendShip({ armor: 32 });
      ops.repairCarrierIntegrity(60);
      run.shieldReady = true;
    },
  },
  spark: {
    id: "cometOverdrive",
    name: "Comet Overdrive",
    description: "Greatly boosts movement, fire rate, and weapon damage.",
    cooldown: 18_000,
    duration: 7000,
    color: 0xff4d2e,
    boost: { speedMultiplier: 1.45, damageMultiplier: 1.18, fireRateMultiplier: 1.25 },
  },
  lunar: {
    id: "moonwellField",
    name: "Moonwell Field",
    description: "Slows meteors and pulls coins harder while repairing the carrier.",
    cooldown: 22_000,
    duration: 8500,
    color: 0x6fb6ff,
    boost: { slowMultiplier: 0.52, coinBonus: 1, carrierRepair: 1.25 },
    activate: () => ops.repairCarrierIntegrity(38),
  },
  plasma: {
    id: "reactorSurge",
    name: "Reactor Surge",
    description: "Turns the reactor hot for big damage and boss damage.",
    cooldown: 24_000,
    duration: 7600,
    color: 0x1fd16a,
    boost: { damageMultiplier: 1.55, bossDamageMultiplier: 1.35, virizaDamageMultiplier: 1.2, heatPenalty: 0.72 },
    // The caller sets activeUntil before it calls activate, so during a run the boost is already
    // among the ship's modifiers when this single hit is worked out.
    activate() {
      damageArea(3.2, scaled(8, 1), this.color);
    },
  },
  miner: {
    id: "salvagePulse",
    name: "Salvage Pulse",
    description: "Damages all nearby threats and creates salvage.",
    cooldown: 26_000,
    duration: 1200,
    color: 0xffe08a,
    boost: { coinBonus: 2 },
    activate() {
      damageArea(7.4, scaled(34, 2.2), this.color);
      ops.repairCarrierIntegrity(24);
    },
  },
  void: {
    id: "stasisField",
    name: "Stasis Field",
    description: "Slows meteors, mines, and enemies around the platform.",
    cooldown: 24_000,
    duration: 8200,
    color: 0x00e5c8,
    boost: { slowMultiplier: 0.38, speedMultiplier: 1.1, pierceBonus: 1 },
    // slowPulse reads the lists of threats anew each time, so a late arrival is slowed too, but by
    // fewer pulses.
    activate() {
      repeat(700, this.duration, () => slowPulse(this.color));
    },
  },
  sentinel: {
    id: "guardianBattery",
    name: "Guardian Battery",
    description: "Auto-blasts threats around the carrier for a short time.",
    cooldown: 23_000,
    duration: 8500,
    color: 0xff7a1a,
    boost: { damageMultiplier: 1.12 },
    activate() {
      repeat(460, this.duration, () => volley(3, 0.28));
    },
  },
  phantom: {
    id: "phaseStrike",
    name: "Phase Strike",
    description: "Boosts speed, damage, pierce, and cooldown while phasing.",
    cooldown: 19_000,
    duration: 6400,
    color: 0x1f8fff,
    boost: {
      speedMultiplier: 1.35,
      damageMultiplier: 1.28,
      fireRateMultiplier: 1.2,
      pierceBonus: 1,
      damageReduction: 0.65,
    },
  },
};
