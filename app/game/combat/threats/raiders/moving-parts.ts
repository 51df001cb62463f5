/** Animates the moving parts of enemy ships. */
import type { Material, Mesh, Object3D, Vector3 } from "three";
import { define } from "../../../core/operations";
import type { EnemyRecord } from "../../../core/state/records";

declare module "../../../core/operations" {
  interface Operations {
    /** Animates the moving parts of an enemy's hull for one step. */
    updateBossVisualAnimation(enemy: EnemyRecord, now: number): void;
  }
}

/** How a part moves. Stored as `bossAnimation` in the part's user data. */
export type PartMotion = "spin" | "spinReverse" | "sweep" | "pulse" | "engine" | "recoil" | "bob";

/** A moving part with its original scale and position. */
interface MovingPart {
  part: Object3D;
  motion: PartMotion;
  scale: Vector3;
  position: Vector3;
}

/** Bosses are large, so their parts rotate slowly: at most this many radians per step. */
const MAX_BOSS_TURN = 0.012;

const partsOf = new WeakMap<Object3D, MovingPart[]>();

/** Marks a part as moving, and returns it. */
export function moving<T extends Object3D>(part: T, motion: PartMotion): T {
  part.userData.bossAnimation = motion;
  return part;
}

function findParts(ship: Object3D): MovingPart[] {
  const known = partsOf.get(ship);
  if (known) return known;
  const parts: MovingPart[] = [];
  ship.traverse((part) => {
    const motion = part.userData.bossAnimation as PartMotion | undefined;
    if (motion) parts.push({ part, motion, scale: part.scale.clone(), position: part.position.clone() });
  });
  partsOf.set(ship, parts);
  return parts;
}

define("updateBossVisualAnimation", (enemy, now) => {
  for (const moved of findParts(enemy.mesh)) move(moved, enemy, now);
});

function move({ part, motion, scale, position }: MovingPart, enemy: EnemyRecord, now: number): void {
  const { phase, isBoss } = enemy;
  const pulse = 0.78 + 0.22 * Math.sin(0.006 * now);
  const maxTurn = isBoss ? MAX_BOSS_TURN : 1;
  switch (motion) {
    case "spin":
      part.rotation.z += Math.min(maxTurn, 0.035 + 0.004 * phase);
      break;
    case "spinReverse":
      part.rotation.x += Math.min(maxTurn, 0.028 + 0.004 * phase);
      part.rotation.z -= Math.min(maxTurn, 0.022);
      break;
    case "sweep":
      part.rotation.y += Math.min(maxTurn, 0.018 + 0.003 * phase);
      break;
    case "pulse":
      part.scale.copy(scale).multiplyScalar(pulse);
      break;
    case "engine": {
      part.scale.copy(scale).z *= 1 + 0.22 * Math.sin(0.012 * now + enemy.orbitAngle);
      const flame = (part as Mesh).material as Material;
      flame.opacity = 0.48 + 0.34 * pulse;
      flame.userData.lamps.value = flame.opacity;
      break;
    }
    case "recoil":
      part.position.z = position.z + 0.08 * phase * Math.sin(0.009 * now + position.x);
      break;
    case "bob":
      part.position.y = position.y + 0.08 * Math.sin(0.004 * now + 2 * position.x);
      break;
  }
}
