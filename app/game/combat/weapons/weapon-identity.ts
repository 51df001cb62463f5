/** A weapon's role and the bonuses that its shots carry. */

import { exposeToConsole } from "../../core/console-names";
import { getWeaponLevel } from "../../core/state/lookups";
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
export function hasStrongBonus(id: string, level = getWeaponLevel(id)): boolean {
  return level >= GUN_MILESTONES.strongBonus;
}

/** A weapon's role and bonuses; only read them. */
export function getWeaponIdentity({ id, level }: { id: string; level?: number }): WeaponIdentity {
  return identities.get(id)?.[hasStrongBonus(id, level) ? 1 : 0] ?? NOTHING;
}

exposeToConsole({ getWeaponIdentity });
