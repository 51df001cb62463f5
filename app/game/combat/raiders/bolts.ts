/** A raider's bolt: a white-hot core in a sheath of its ship's colour, with a tail. */
import { type BufferGeometry, CylinderGeometry, Group, Mesh, SphereGeometry } from "three";
import { ops } from "../../core/operations";

const ball = (radius: number): BufferGeometry => new SphereGeometry(radius, 12, 8);
const tail = (): BufferGeometry =>
  new CylinderGeometry(0.06, 0.012, 0.62, 8).rotateX(Math.PI / 2).translate(0, 0, -0.3);

export function createBolt(color: number): Group {
  const part = (name: string, build: () => BufferGeometry, tone: number, opacity: number) =>
    new Mesh(ops.getProjectileFxGeometry(name, build), ops.getProjectileFxBasicMaterial(tone, opacity));
  const shell = part("enemyBoltShell", () => ball(0.11), color, 0.55);
  shell.scale.z = 1.5;
  const mesh = new Group().add(
    part("enemyBoltCore", () => ball(0.065), 0xffffff, 1),
    shell,
    part("enemyBoltTail", tail, color, 0.45),
  );
  ops.addProjectileHalo(mesh, 0xffffff, 0.34, 0.9);
  ops.addProjectileHalo(mesh, color, 0.62, 0.8);
  return mesh;
}
