/** Lights round a raider's hull, one figure for each role, so that the pilot knows it at a glance. */
import { BoxGeometry, type BufferGeometry, ConeGeometry, type Group, Mesh, SphereGeometry, TorusGeometry } from "three";
import { ops } from "../../core/operations";
import type { EnemyRole } from "../../core/records";
import { moving } from "./moving-parts";

/** Adds a part of light; its shape is built once for all raiders. */
type AddPart = (name: string, build: () => BufferGeometry, opacity: number, x?: number, y?: number, z?: number) => Mesh;

const spike = (radius: number, length: number) => () => new ConeGeometry(radius, length, 10).rotateX(Math.PI / 2);
const flatRing = (radius: number, tube: number) => () => new TorusGeometry(radius, tube, 8, 40).rotateX(Math.PI / 2);

const MARKS: Partial<Record<EnemyRole, (add: AddPart) => void>> = {
  fighter(add) {
    add("fin", () => spike(0.08, 0.42)().rotateY(Math.PI), 0.78, 0, 0.08, -0.52);
  },
  sniper(add) {
    moving(
      add("sight", () => new TorusGeometry(0.22, 0.02, 8, 32), 0.6, 0, 0.16, 0.58),
      "spin",
    );
    add("lance", () => new BoxGeometry(0.06, 0.06, 1.2), 0.78, 0, 0, 0.9);
  },
  shield(add) {
    const bubble = moving(
      add("bubble", () => new SphereGeometry(0.72, 24, 14), 0.2),
      "pulse",
    );
    bubble.scale.set(1.35, 0.55, 1.35);
  },
  mineLayer(add) {
    for (const side of [-1, 1]) {
      moving(
        add("pod", () => new SphereGeometry(0.13, 12, 8), 0.9, 0.3 * side, -0.08, -0.5),
        "bob",
      );
    }
  },
  charger(add) {
    for (const side of [-1, 1]) add("horn", spike(0.07, 0.6), 0.85, 0.25 * side, 0.03, 0.66);
  },
  support(add) {
    moving(add("relay", flatRing(0.62, 0.025), 0.7, 0, 0.12), "spinReverse");
  },
};

export function addRoleMarks(look: Group, role: EnemyRole, color: number): void {
  MARKS[role]?.((name, build, opacity, x = 0, y = 0, z = 0) => {
    const part = new Mesh(
      ops.getProjectileFxGeometry(`raider ${name}`, build),
      ops.getProjectileFxBasicMaterial(color, opacity),
    );
    part.position.set(x, y, z);
    look.add(part);
    return part;
  });
}
