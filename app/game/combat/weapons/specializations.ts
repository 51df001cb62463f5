/** Stores the picked specializations, and applies those of the equipped gun to its fire rate, shots and criticals. */
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { getHero, getWeapon, getWeaponLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { CombatTarget, PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { toWeaponId, type WeaponId } from "../../core/tables";
import { random } from "../../core/values/random";
import { rollCritical } from "../threats/extra-critical";
import { multiplyFireRate } from "./arsenal";
import { scaleDamage } from "./shot-bonuses";
import { type Choice, SPECS, type SpecializationEffects, TIERS } from "./specializations.data";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** By gun: the option picked at each of the three levels, or "". */
    weaponSpecs?: Record<string, readonly string[]>;
  }
}

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    /** Part of a volley with multiplied damage. */
    empowered?: boolean;
    /** How many meteors its first hit will jump to. */
    specChain?: number;
  }
}

/** The options picked for a gun. Picks above its current level stay stored, but are returned as "". */
export function choices(id: string): (Choice | "")[] {
  const picked = progress.weaponSpecs?.[id];
  const level = getWeaponLevel(id);
  return TIERS.map((needed, tier) => {
    const pick = Array.isArray(picked) && level >= needed ? picked[tier] : "";
    return pick === "a" || pick === "b" ? pick : "";
  });
}

/** Picks a specialization; false if the gun's level is too low. */
export function choose(id: string, tier: number, pick: Choice | ""): boolean {
  const needed = TIERS[tier];
  if (
    !Object.hasOwn(SPECS, id) ||
    needed === undefined ||
    getWeaponLevel(id) < needed ||
    !["a", "b", ""].includes(pick)
  ) {
    return false;
  }
  const known = progress.weaponSpecs?.[id];
  const picked = TIERS.map((_, other) => (other === tier ? pick : (Array.isArray(known) && known[other]) || ""));
  progress.weaponSpecs = { ...progress.weaponSpecs, [id]: picked };
  ops.saveProgress();
  return true;
}

type Merged = { id: string } & Required<Omit<SpecializationEffects, "splash" | "every">> &
  Pick<SpecializationEffects, "splash" | "every">;

const FACTORS = ["dmg", "rate", "speed", "homing", "elite"] as const;
const SUMS = ["pierce", "burn", "slow", "chain", "extra", "crit"] as const;

/** The combined effects, and what they were computed from. */
let merged = merge("");
const source: { id: string; level: number; picked: unknown } = { id: "", level: 0, picked: null };

function merge(id: WeaponId | ""): Merged {
  const total: Merged = {
    id,
    ...{ dmg: 1, rate: 1, speed: 1, homing: 1, elite: 1 },
    ...{ pierce: 0, burn: 0, slow: 0, chain: 0, extra: 0, crit: 0 },
  };
  if (!id) return total;
  choices(id).forEach((pick, tier) => {
    const fx = pick && SPECS[id][tier]?.[pick].fx;
    if (!fx) return;
    for (const key of FACTORS) total[key] *= fx[key] ?? 1;
    for (const key of SUMS) total[key] += fx[key] ?? 0;
    total.splash = fx.splash ?? total.splash;
    total.every = fx.every ?? total.every;
  });
  return total;
}

/** The combined effects of all picks for the equipped gun. */
export function specializationEffects(): Merged {
  const id = toWeaponId(progress.weapon);
  const level = getWeaponLevel(id);
  const picked = progress.weaponSpecs?.[id];
  if (source.id !== id || source.level !== level || source.picked !== picked) {
    Object.assign(source, { id, level, picked });
    merged = merge(id);
  }
  return merged;
}

/** Number of volleys since the page was opened, and the damage factor of the current one. */
let volleys = 0;
let volleyDamage = 1;

// Further out than all layers that add shots to a volley, so that these get the same damage factor.
wrap("fireWeaponIfReady", "weapon-specializations", (next) => (now) => {
  const { every, extra } = specializationEffects();
  const lastVolley = run.lastShotTime;
  volleyDamage = every && (volleys + 1) % every[0] === 0 ? every[1] : 1;
  try {
    next(now);
  } finally {
    volleyDamage = 1;
  }
  if (run.lastShotTime === lastVolley) return;
  volleys++;
  if (extra > 0 && random() < extra) fireExtraShot(now);
});

/** The extra shot counts as a volley of its own, and ignores the gun's fire rate. */
function fireExtraShot(now: number): void {
  const target = ops.findPrimaryTarget(now)?.item;
  if (target) ops.spawnProjectile(target, getWeapon(), getHero().ability, -0.03, now + 0.004);
}

const isElite = (target: CombatTarget) =>
  Boolean(target.isBoss || ("specialVirizaType" in target && target.specialVirizaType));

/** Applies the picked specializations to a shot of the equipped gun. */
export function addSpecialization(shot: PlayerProjectileRecord, target: CombatTarget): void {
  const fx = specializationEffects();
  if (shot.weaponId !== fx.id) return;
  scaleDamage(shot, fx.dmg * volleyDamage * (isElite(target) ? fx.elite : 1));
  shot.pierce += fx.pierce;
  shot.velocity.multiplyScalar(fx.speed);
  if (fx.homing !== 1) shot.homing = Math.min(0.45, shot.homing * fx.homing);
  if (volleyDamage > 1) {
    shot.mesh.scale.multiplyScalar(1.45);
    shot.empowered = true;
  }
  shot.specChain = fx.chain;
}

wrap("getShipAbilityModifiers", "weapon-specializations", (next) => (now) => {
  return multiplyFireRate(next(now), specializationEffects().rate);
});

wrap(
  "applyCombatDamage",
  "weapon-specializations",
  (next) =>
    (target, damage, color, canCrit = true, source = null) => {
      const result = next(target, damage, color, canCrit, source);
      return canCrit ? rollCritical(result, specializationEffects().crit) : result;
    },
);

const weaponSpecs = {
  version: "1.3.1",
  specs: SPECS,
  tiers: TIERS,
  choose,
  choices,
  fx: specializationEffects,
};

declare module "../../core/services" {
  interface Services {
    virizaWeaponSpecs: typeof weaponSpecs;
  }
}

publish("virizaWeaponSpecs", weaponSpecs);
