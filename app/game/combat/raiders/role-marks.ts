/** Lights round a raider's hull, one figure for each role, so that the pilot knows it at a glance. */
import {
  BoxGeometry,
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
import { lightHex } from "../../core/light-colour";
import { ops } from "../../core/operations";
import type { EnemyRole } from "../../core/records";
import { shellMaterial } from "../../effects/light-shell";
import { moving } from "./moving-parts";

/** Adds a part; its shape is built once for all raiders. */
type AddPart = (
  name: string,
  build: () => BufferGeometry,
  at: readonly [number, number, number],
  look: Material,
) => Mesh;

/**
 * Factors for x and for the turn about y, so that one row of numbers gives a mirrored pair.
 */
const SIDES = [-1, 1] as const;

const spike = (radius: number, length: number) => new ConeGeometry(radius, length, 8).rotateX(Math.PI / 2);
const flatRing = (radius: number, tube: number) => new TorusGeometry(radius, tube, 8, 40).rotateX(Math.PI / 2);

/** A mine as it hangs under its ship: a ball with spikes. */
function pod(): BufferGeometry {
  // Each spike is moved out before it is turned, so the four stand round the ball at right angles.
  // A spike runs from 0.09 to 0.25, which sinks its base into the ball of radius 0.12 and leaves
  // no gap.
  const spikes = [0, 1, 2, 3].map((i) =>
    spike(0.04, 0.16)
      .translate(0, 0, 0.17)
      .rotateY((i * Math.PI) / 2),
  );
  return mergeGeometries([new SphereGeometry(0.12, 12, 8), ...spikes]);
}

const plus = () => mergeGeometries([new BoxGeometry(0.34, 0.03, 0.1), new BoxGeometry(0.1, 0.03, 0.34)]);

/**
 * A role without an entry, such as `command`, gets no figure, only the halo that `addEnemyRoleRig`
 * adds for every role.
 */
const MARKS: Partial<Record<EnemyRole, (add: AddPart, bright: Material, soft: Material, color: number) => void>> = {
  fighter(add, _bright, soft) {
    for (const side of SIDES) {
      // The turn sweeps the blades back: for side 1 the front end moves in to x = 0.23 and the
      // rear end out to about 0.81.
      add("blade", () => new BoxGeometry(0.05, 0.02, 0.9), [0.52 * side, 0.06, -0.3], soft).rotation.y = -0.7 * side;
    }
  },
  sniper(add, bright, soft) {
    // With its centre at 0.95 and a length of 1.2, the lance runs from z = 0.35 to 1.55, thin end
    // forward. The sight shares that centre and so rings the lance halfway along.
    add("lance", () => new CylinderGeometry(0.035, 0.045, 1.2, 8).rotateX(Math.PI / 2), [0, 0.02, 0.95], bright);
    moving(
      add("sight", () => new TorusGeometry(0.22, 0.02, 8, 32), [0, 0.02, 0.95], soft),
      "spin",
    );
  },
  shield(add, _bright, _soft, color) {
    // The dome takes the raw colour, while the shared materials use the tone from `lightHex`. The
    // scale flattens the sphere to half-widths of 0.972 across and 0.54 up.
    const dome = add("bubble", () => new SphereGeometry(0.72, 28, 16), [0, 0, 0], shellMaterial(color));
    moving(dome, "pulse").scale.set(1.35, 0.75, 1.35);
  },
  mineLayer(add, bright) {
    for (const side of SIDES) moving(add("pod", pod, [0.42 * side, -0.06, -0.62], bright), "bob");
  },
  charger(add, bright) {
    for (const side of SIDES) {
      add("horn", () => spike(0.07, 0.75), [0.25 * side, 0.03, 0.72], bright).rotation.y = 0.12 * side;
    }
  },
  support(add, bright, soft) {
    moving(
      add("relay", () => flatRing(0.78, 0.022), [0, 0.12, 0], soft),
      "spinReverse",
    );
    add("plus", plus, [0, 0.42, 0], bright);
  },
};

export function addEnemyRoleRig(look: Group, role: EnemyRole, color: number): void {
  const deep = lightHex(color);
  const bright = ops.getProjectileFxBasicMaterial(deep);
  const soft = ops.getProjectileFxBasicMaterial(deep, 0.8);
  const add: AddPart = (name, build, at, material) => {
    // The geometry is looked up by name, so both parts of a pair use one shape. Place and turn
    // therefore belong on the mesh; changing the geometry would move the part on other raiders
    // too.
    const part = new Mesh(ops.getProjectileFxGeometry(`raider ${name}`, build), material);
    part.name = name;
    part.position.set(...at);
    look.add(part);
    return part;
  };
  MARKS[role]?.(add, bright, soft, color);
  ops.addProjectileHalo(look, color, 0.95, 0.22).position.y = 0.18;
}
