/** A weapon's role and the bonuses that its shots carry. */
import { define, ops } from "../../core/operations";
import { GUN_MILESTONES, WEAPONS } from "../../core/tables";

/** A weapon's role and its bonus numbers; a missing number does not apply. */
export interface WeaponIdentity {
  role: string;
  /** Added share of the damage to bosses. */
  bonusBossDamage?: number;
  pierceBonus?: number;
  /** Strength of the splash round a hit. */
  splash?: number;
}

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    identity: WeaponIdentity;
  }
}

declare module "../../core/operations" {
  interface Operations {
    /** A weapon's role and bonuses; only read them. */
    getWeaponIdentity(weapon: { id: string; level?: number }): WeaponIdentity;
  }
}

/** Bonuses below the strong level, and what changes from it on. */
const BONUSES: Readonly<Record<string, readonly [Partial<WeaponIdentity>, Partial<WeaponIdentity>]>> = {
  rail: [{ pierceBonus: 6, bonusBossDamage: 0.35 }, { bonusBossDamage: 0.5 }],
  plasma: [{ splash: 0.42 }, { splash: 0.6 }],
  solar: [{ splash: 0.35 }, {}],
};

const identities = new Map(
  WEAPONS.map(({ id, role }) => {
    const [early, late] = BONUSES[id] ?? [{}, {}];
    const identity: WeaponIdentity = { role, ...early };
    return [id, [identity, { ...identity, ...late }]] as const;
  }),
);
const NOTHING: WeaponIdentity = { role: "" };

/** Whether a weapon has reached the strong form of its bonus. */
export function hasStrongBonus(id: string, level = ops.getWeaponLevel(id)): boolean {
  return level >= GUN_MILESTONES.strongBonus;
}

define("getWeaponIdentity", ({ id, level }) => identities.get(id)?.[hasStrongBonus(id, level) ? 1 : 0] ?? NOTHING);
