/** Builds the mesh of a shot, by its gun and the gun's level. */
import type { Group } from "three";
import { define } from "../../core/operations";
import { services } from "../../core/services";
import type { WeaponStats } from "../../core/tables";
import { applyLevelLook } from "./level-looks";
import { plainBody } from "./plain-shot-looks";

declare module "../../core/operations" {
  interface Operations {
    /** The mesh of a shot, which points along +z. */
    createProjectileMesh(weapon: WeaponStats): Group;
  }
}

/** The gun's normal look, or else the best fallback that is available. */
function lookOf(weapon: WeaponStats): Group {
  const builder = services.VirizaMissileLooksFactory?.() ?? services.VirizaShotLooksFactory?.();
  return builder?.build(weapon.id) ?? plainBody(weapon);
}

define("createProjectileMesh", (weapon) => applyLevelLook(lookOf(weapon), weapon));
