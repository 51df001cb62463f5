/** Builds the plain looks of shots. */
import { Group } from "three";
import { publish } from "../../core/services";
import type { WeaponStats } from "../../core/tables";
import { addProjectileHalo } from "../../engine/effects/shared-looks";
import { BODIES, BOLT_LOOKS, type BoltLook } from "./plain-shot-looks.data";
import { addParts } from "./shot-parts";

/** A bolt shaped like its gun; a gun that is not in the table fires the first one's. */
function build(id: string): Group {
  const { parts, halo } = BOLT_LOOKS[id] ?? (BOLT_LOOKS.pulse as BoltLook);
  const group = new Group();
  addParts(group, parts);
  addProjectileHalo(group, ...halo);
  group.userData.projectileShape = id;
  return group;
}

/** A simple body in the gun's colours. */
export function plainBody({ id, color, accent }: Pick<WeaponStats, "id" | "color" | "accent">): Group {
  const group = new Group();
  const paints = { c: color, a: accent, white: 0xffffff };
  const parts = BODIES[id] ?? BODIES.nova ?? [];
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

publish("VirizaShotLooksFactory", () => builder);
