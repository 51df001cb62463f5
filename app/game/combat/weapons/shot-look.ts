/** How the pilot's shots look: each gun's own way, and more of it the higher the gun's level. */
import type { Group } from "three";
import { define } from "../../core/operations";
import { services } from "../../core/services";
import type { WeaponStats } from "../../core/tables";
import { dress } from "./level-looks";
import { plainBody } from "./plain-shot-looks";

declare module "../../core/operations" {
  interface Operations {
    /** The look of a shot; it flies along its +z. */
    createProjectileMesh(weapon: WeaponStats): Group;
  }
}

/** The drawn look, or the best of the plain ones. */
function lookOf(weapon: WeaponStats): Group {
  const builder = services.VirizaMissileLooksFactory?.() ?? services.VirizaShotLooksFactory?.();
  return builder?.build(weapon.id) ?? plainBody(weapon);
}

define("createProjectileMesh", (weapon) => dress(lookOf(weapon), weapon));
