/** The specializations that the pilot has picked, and what those of the mounted gun do to its fire, its shots and its criticals. */
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { getHero, getWeapon, getWeaponLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { CombatTarget, PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { random } from "../../core/values/random";
import { rollCritical } from "../../core/values/second-critical";
import { quicken } from "./arsenal";
import { strengthen } from "./shot-bonuses";
import { type Choice, SPECS, type SpecializationEffects, TIERS } from "./specializations.data";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** By weapon: what is picked at each of the three levels, "" where nothing is. */
    weaponSpecs?: Record<string, readonly string[]>;
  }
}

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    /** Part of a volley that is many times as strong. */
    empowered?: boolean;
    /** Meteors that its first hit still jumps on to. */
    specChain?: number;
  }
}

/** What is picked at each level of a weapon; a pick above the weapon's level is kept, but counts for nothing. */
export function choices(id: string): (Choice | "")[] {
  const picked = progress.weaponSpecs?.[id];
  const level = getWeaponLevel(id);
  return TIERS.map((needed, tier) => {
    const pick = Array.isArray(picked) && level >= needed ? picked[tier] : "";
    return pick === "a" || pick === "b" ? pick : "";
  });
}

/** Picks a specialization; false when the weapon is not that far. */
export function choose(id: string, tier: number, pick: Choice | ""): boolean {
  const needed = TIERS[tier];
  if (!SPECS[id] || needed === undefined || getWeaponLevel(id) < needed || !["a", "b", ""].includes(pick)) {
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

/** What the merged effects were last made of. */
const source: { id: string; level: number; picked: unknown } = { id: "", level: 0, picked: null };
let merged = merge("");

function merge(id: string): Merged {
  const total: Merged = {
    id,
    ...{ dmg: 1, rate: 1, speed: 1, homing: 1, elite: 1 },
    ...{ pierce: 0, burn: 0, slow: 0, chain: 0, extra: 0, crit: 0 },
  };
  if (!id) return total;
  choices(id).forEach((pick, tier) => {
    const fx = pick && SPECS[id]?.[tier]?.[pick].fx;
    if (!fx) return;
    for (const key of FACTORS) total[key] *= fx[key] ?? 1;
    for (const key of SUMS) total[key] += fx[key] ?? 0;
    total.splash = fx.splash ?? total.splash;
    total.every = fx.every ?? total.every;
  });
  return total;
}

/** What the picks of the mounted gun do together. */
export function specializationEffects(): Merged {
  const id = progress.weapon;
  const level = getWeaponLevel(id);
  const picked = progress.weaponSpecs?.[id];
  if (source.id !== id || source.level !== level || source.picked !== picked) {
    Object.assign(source, { id, level, picked });
    merged = merge(id);
  }
  return merged;
}

/** Volleys of the mounted gun since the page was opened, and how strong the present one is. */
let volleys = 0;
let power = 1;

// Outside all that adds shots to a volley, so that they share its power.
wrap("fireWeaponIfReady", "weapon-specializations", (next) => (now) => {
  const { every, extra } = specializationEffects();
  const lastVolley = run.lastShotTime;
  power = every && (volleys + 1) % every[0] === 0 ? every[1] : 1;
  try {
    next(now);
  } finally {
    power = 1;
  }
  if (run.lastShotTime === lastVolley) return;
  volleys++;
  if (extra > 0 && random() < extra) fireExtraShot(now);
});

/** It is a volley of its own, and the gun's rate does not bound it. */
function fireExtraShot(now: number): void {
  const target = ops.findPrimaryTarget(now)?.item;
  if (target) ops.spawnProjectile(target, getWeapon(), getHero().ability, -0.03, now + 0.004);
}

const isElite = (target: CombatTarget) =>
  Boolean(target.isBoss || ("specialVirizaType" in target && target.specialVirizaType));

/** Gives a shot of the mounted gun what the pilot has picked. */
export function addSpecialization(shot: PlayerProjectileRecord, target: CombatTarget): void {
  const fx = specializationEffects();
  if (shot.weaponId !== fx.id) return;
  strengthen(shot, fx.dmg * power * (isElite(target) ? fx.elite : 1));
  shot.pierce += fx.pierce;
  shot.velocity.multiplyScalar(fx.speed);
  if (fx.homing !== 1) shot.homing = Math.min(0.45, shot.homing * fx.homing);
  if (power > 1) {
    shot.mesh.scale.multiplyScalar(1.45);
    shot.empowered = true;
  }
  shot.specChain = fx.chain;
}

wrap("getShipAbilityModifiers", "weapon-specializations", (next) => (now) => {
  return quicken(next(now), specializationEffects().rate);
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
