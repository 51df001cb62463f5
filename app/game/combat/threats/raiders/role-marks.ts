/** Lights on a raider's hull, in a different shape for each role, so that the player recognizes it at a glance. */
import {
  type BufferGeometry,
  ConeGeometry,
  CylinderGeometry,
  type Group,
  type Material,
  Mesh,
  SphereGeometry,
  TorusGeometry,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { linearHex } from "../../../core/scene/linear-colour";
import { ENEMY_ROLE_MODELS, type EnemyRole, type RoleMarks } from "../../../core/tables";
import { fresnelMaterial } from "../../../engine/effects/fresnel-material";
import { getProjectileFxBasicMaterial, getProjectileFxGeometry } from "../../../engine/effects/shared-materials";
import { moving } from "./moving-parts";

/** Adds a part. Its geometry is built once and shared by all raiders. */
type AddPart = (
  name: string,
  build: () => BufferGeometry,
  position: readonly [number, number, number],
  material: Material,
) => Mesh;

type AddMarks = (add: AddPart, bright: Material, soft: Material, color: number) => void;

const SIDES = [-1, 1] as const;
const QUARTER = Math.PI / 2;

/** A cone along +z. */
export const spike = (radius: number, length: number) => new ConeGeometry(radius, length, 10).rotateX(QUARTER);

/** The mine that hangs under a mine layer: a ball with spikes. */
function pod(): BufferGeometry {
  const spikes = [0, 1, 2, 3].map((i) =>
    spike(0.03, 0.1)
      .translate(0, 0, 0.13)
      .rotateY(i * QUARTER),
  );
  return mergeGeometries([new SphereGeometry(0.11, 12, 8), ...spikes]);
}

const MARKS: Readonly<Record<RoleMarks, AddMarks>> = {
  fin(add, bright) {
    add("fin", () => spike(0.08, 0.42).rotateY(Math.PI), [0, 0.08, -0.52], bright);
  },
  lance(add, bright, soft) {
    add("lance", () => new CylinderGeometry(0.035, 0.045, 1.2, 10).rotateX(QUARTER), [0, 0, 0.48], bright);
    const sight = add("sight", () => new TorusGeometry(0.22, 0.012, 4, 24), [0, 0.16, 0.58], soft);
    moving(sight, "spin").rotation.x = QUARTER;
  },
  bubble(add, _bright, _soft, color) {
    for (const [name, radius, strength] of [
      ["bubble", 0.68, 0.11],
      ["shell", 0.72, 0.42],
    ] as const) {
      const dome = add(name, () => new SphereGeometry(radius, 28, 16), [0, 0, 0], fresnelMaterial(color, strength));
      dome.scale.set(1.35, 0.55, 1.35);
      if (name === "shell") moving(dome, "pulse");
    }
  },
  pods(add, bright) {
    for (const side of SIDES) moving(add("pod", pod, [0.22 * side, -0.08, -0.34], bright), "bob");
  },
  horns(add, bright) {
    for (const side of SIDES) add("horn", () => spike(0.055, 0.5), [0.25 * side, 0.03, 0.56], bright);
  },
  relay(add, _bright, soft) {
    const relay = add("relay", () => new TorusGeometry(0.38, 0.018, 4, 28), [0, 0.12, 0], soft);
    moving(relay, "spinReverse").rotation.x = QUARTER;
  },
};

/** Adds the lights of a role. Roles with a unique hull only need them if the fallback hull is used. */
export function addRoleMarks(look: Group, role: EnemyRole, color: number, isPlainHull: boolean): void {
  const { marks, hasDistinctHull } = ENEMY_ROLE_MODELS[role];
  if (!marks || (hasDistinctHull && !isPlainHull)) return;
  const deep = linearHex(color);
  const add: AddPart = (name, build, position, material) => {
    const part = new Mesh(getProjectileFxGeometry(`raider ${name}`, build), material);
    part.name = name;
    part.position.set(...position);
    look.add(part);
    return part;
  };
  MARKS[marks](add, getProjectileFxBasicMaterial(deep, 0.78), getProjectileFxBasicMaterial(deep, 0.42), color);
}
