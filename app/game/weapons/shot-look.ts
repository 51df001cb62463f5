/** How the pilot's shots look: a bolt in its weapon's colour with a white-hot tip and a tail of light. */
import { type BufferGeometry, ConeGeometry, Group, Mesh, MeshBasicMaterial, SphereGeometry } from "three";
import { define, ops } from "../core/operations";
import type { PlayerProjectileRecord } from "../core/records";
import type { WeaponStats } from "../core/tables";
import { keepAlive } from "../scene/shared-marks";

declare module "../core/operations" {
  interface Operations {
    /** The look of a shot; it flies along its +z. */
    createProjectileMesh(weapon: WeaponStats): Group;
    /** One step of a shot's looks. */
    animatePlayerProjectile(projectile: PlayerProjectileRecord): void;
  }
}

/** Shots are drawn larger than they hit, to be seen from afar. */
const SCALE = 1.34;
/** Length of the flame behind a shot; it sways a little in flight. */
const FLAME = 1.5;
/** Length of a shot as a factor, by weapon: needles are long, capsules short. */
const LENGTHS: Readonly<Record<string, number>> = { rail: 1.7, laser: 1.9, plasma: 0.8, frost: 0.85, void: 0.85 };
/** Thickness, likewise. */
const WIDTHS: Readonly<Record<string, number>> = { rail: 0.75, laser: 0.65, plasma: 1.5, solar: 1.2, nova: 1.35 };

const ball = (): BufferGeometry => new SphereGeometry(1, 12, 8);
/** Its blunt end lies at the middle, its tip one unit behind. */
const tail = (): BufferGeometry => new ConeGeometry(1, 1, 10, 1, true).rotateX(-Math.PI / 2).translate(0, 0, -0.5);

const paints = new Map<string, MeshBasicMaterial>();

/** Paint, not light: a shot must keep its weapon's colour over a bright deck. */
function paint(color: number, opacity: number): MeshBasicMaterial {
  const key = `${color}:${opacity}`;
  let material = paints.get(key);
  if (!material) {
    const isClear = opacity < 1;
    material = new MeshBasicMaterial({ color, opacity, transparent: isClear, depthWrite: !isClear, toneMapped: false });
    paints.set(key, keepAlive(material));
  }
  return material;
}

function part(shape: string, build: () => BufferGeometry, color: number, opacity = 1): Mesh {
  return new Mesh(ops.getProjectileFxGeometry(shape, build), paint(color, opacity));
}

define("createProjectileMesh", ({ id, color, accent }) => {
  const length = LENGTHS[id] ?? 1;
  const width = WIDTHS[id] ?? 1;
  const body = part("shotBall", ball, color);
  body.scale.set(0.1 * width, 0.1 * width, 0.4 * length);
  const tip = part("shotBall", ball, 0xffffff);
  tip.scale.set(0.062 * width, 0.062 * width, 0.2 * length);
  tip.position.z = 0.26 * length;
  const flame = part("shotTail", tail, color, 0.55);
  flame.scale.set(0.095 * width, 0.095 * width, FLAME * length);
  const wake = part("shotTail", tail, accent === 0xffffff ? color : accent, 0.3);
  wake.scale.set(0.055 * width, 0.055 * width, 2.9 * length);
  const group = new Group().add(body, tip, flame, wake);
  ops.addProjectileHalo(group, color, 0.85 * width, 0.3);
  group.scale.setScalar(SCALE);
  group.userData.projectileShape = id;
  group.userData.flame = { part: flame, length: FLAME * length };
  return group;
});

define("animatePlayerProjectile", ({ mesh, life }) => {
  const flame = mesh.userData.flame as { part: Mesh; length: number } | undefined;
  if (flame) flame.part.scale.z = flame.length * (1 + 0.08 * Math.sin(0.22 * life));
});
