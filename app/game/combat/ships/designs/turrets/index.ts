/** The turret design of each gun. */
import type { WeaponId } from "../../../../core/tables";
import { frost, laser, nova, rail, solar, voidGun } from "./heavy-guns.data";
import type { TurretDesign } from "./parts";
import { plasma, pulse, spark, tri } from "./starter-guns.data";

export type { TurretDesign };

/**
 * Keys are weapon ids, so a `WeaponId` without a design fails type checking; `void` is a reserved
 * word, hence the binding `voidGun`.
 */
export const WEAPONS3D: Readonly<Record<WeaponId, TurretDesign>> = {
  pulse,
  spark,
  rail,
  tri,
  plasma,
  laser,
  frost,
  solar,
  void: voidGun,
  nova,
};
