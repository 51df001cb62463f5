/** Looks up a gun's bonus for its level. */

import { exposeToConsole } from "../../core/console-names";
import { getWeaponLevel } from "../../core/state/lookups";
import { GUN_MILESTONES, toWeaponId, WEAPONS, type WeaponId } from "../../core/tables";
import { GUN_BONUSES, type GunBonus } from "./gun-bonuses.data";

/** A gun's bonus, by default at the pilot's level for it. */
export function bonusOf(id: WeaponId, level = getWeaponLevel(id)): Readonly<GunBonus> {
  const [early, strong] = GUN_BONUSES[id];
  return level >= GUN_MILESTONES.strongBonus ? strong : early;
}

/** A gun's role, and the bonuses that its shots carry. */
interface WeaponIdentity extends Pick<GunBonus, "pierceBonus" | "bonusBossDamage" | "splash"> {
  role: string;
}

declare module "../../core/state/records" {
  interface PlayerProjectileRecord {
    identity: WeaponIdentity;
  }
}

export function getWeaponIdentity(weapon: { id: string; level?: number }): WeaponIdentity {
  const id = toWeaponId(weapon.id);
  const { pierceBonus, bonusBossDamage, splash } = bonusOf(id, weapon.level);
  return { role: WEAPONS.find((row) => row.id === id)?.role ?? "", pierceBonus, bonusBossDamage, splash };
}

exposeToConsole({ getWeaponIdentity });
