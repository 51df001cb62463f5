/** A raider's bolt: solid in its ship's colour, with a white-hot tip and a tail of light. */
import { type BufferGeometry, ConeGeometry, Group, Mesh, SphereGeometry } from "three";
import { lightHex } from "../../core/light-colour";
import { ops } from "../../core/operations";

const ball = (): BufferGeometry => new SphereGeometry(0.11, 12, 8).scale(1, 1, 1.7);
/**
 * The tip reaches z = 0.14 + 0.065 = 0.205, just past the shell's 0.11 × 1.7 = 0.187. Centred, it
 * would be hidden inside the solid shell.
 */
const core = (): BufferGeometry => new SphereGeometry(0.065, 12, 8).translate(0, 0, 0.14);
/**
 * The turn points the cone backward, and the shift puts its open base at the bolt's centre and its
 * point at z = -0.9.
 */
const tail = (): BufferGeometry => new ConeGeometry(0.1, 0.9, 8, 1, true).rotateX(-Math.PI / 2).translate(0, 0, -0.45);

export function createBolt(color: number): Group {
  const tone = lightHex(color);
  const part = (name: string, build: () => BufferGeometry, shade: number, opacity: number) =>
    new Mesh(ops.getProjectileFxGeometry(name, build), ops.getProjectileFxBasicMaterial(shade, opacity));
  const bolt = new Group().add(
    part("enemyBoltShell", ball, tone, 1),
    part("enemyBoltCore", core, 0xffffff, 1),
    part("enemyBoltTail", tail, tone, 0.6),
  );
  ops.addProjectileHalo(bolt, tone, 0.9, 0.7);
  return bolt;
}
