/** Builds the fallback looks of shots. */
import { Group } from "three";
import { publish } from "../../core/services";
import { toWeaponId, type WeaponStats } from "../../core/tables";
import { addProjectileHalo } from "../../engine/effects/shared-materials";
import { BODIES, BOLT_LOOKS } from "./plain-shot-looks.data";
import { addParts } from "./shot-parts";

/** The gun's bolt. An unknown id gets the first gun's. */
function build(id: string): Group {
  const { parts, halo } = BOLT_LOOKS[toWeaponId(id)];
  const group = new Group();
  addParts(group, parts);
  addProjectileHalo(group, ...halo);
  // Keeps the id as it was passed in, so an unknown one is recorded here even though the parts and
  // halo come from the first gun.
  group.userData.projectileShape = id;
  return group;
}

/** The simplest look, in the gun's colours. */
export function plainBody({ id, color, accent }: Pick<WeaponStats, "id" | "color" | "accent">): Group {
  const group = new Group();
  // `BODIES` names its paints instead of storing colours, so the body follows the stats passed in:
  // the pulse's outer rod gets `color`, its inner one 0xffffff.
  const paints = { c: color, a: accent, white: 0xffffff };
  const parts = BODIES[id];
  addParts(
    group,
    parts.map(([shape, paint, opacity, extent]) => [shape, paints[paint], opacity, extent]),
  );
  group.userData.projectileShape = id;
  return group;
}

const builder = { build, ids: Object.keys(BOLT_LOOKS) };

declare module "../../core/services" {
  interface Services {
    VirizaShotLooksFactory: () => typeof builder;
  }
}

// Runs when the module loads; each call of the published function returns the same builder.
publish("VirizaShotLooksFactory", () => builder);
