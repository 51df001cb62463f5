/** Moves the parts of an enemy ship that turn, pulse, recoil or sway. */
import type { Material, Mesh, Object3D, Vector3 } from "three";
import { define } from "../../../core/operations";
import type { EnemyRecord } from "../../../core/state/records";

declare module "../../../core/operations" {
  interface Operations {
    /** One step of the moving parts of its hull. */
    updateBossVisualAnimation(enemy: EnemyRecord, now: number): void;
  }
}

/** How a part moves; it stands under `bossAnimation` in the part's user data. */
export type PartMotion = "spin" | "spinReverse" | "sweep" | "pulse" | "engine" | "recoil" | "bob";

/** A moving part as it was built. */
interface MovingPart {
  part: Object3D;
  motion: PartMotion;
  scale: Vector3;
  place: Vector3;
}

/** Most radians that a part of a boss turns in one step: it is large, and turns slowly. */
const MOST_BOSS_TURN = 0.012;

const partsOf = new WeakMap<Object3D, MovingPart[]>();

/** Sets a part in motion. */
export function moving<T extends Object3D>(part: T, motion: PartMotion): T {
  part.userData.bossAnimation = motion;
  return part;
}

function findParts(ship: Object3D): MovingPart[] {
  let parts = partsOf.get(ship);
  if (!parts) {
    parts = [];
    const found = parts;
    ship.traverse((part) => {
      const motion = part.userData.bossAnimation as PartMotion | undefined;
      if (motion) found.push({ part, motion, scale: part.scale.clone(), place: part.position.clone() });
    });
    partsOf.set(ship, parts);
  }
  return parts;
}

define("updateBossVisualAnimation", (enemy, now) => {
  for (const moved of findParts(enemy.mesh)) move(moved, enemy, now);
});

function move({ part, motion, scale, place }: MovingPart, enemy: EnemyRecord, now: number): void {
  const { phase, isBoss } = enemy;
  const pulse = 0.78 + 0.22 * Math.sin(0.006 * now);
  const most = isBoss ? MOST_BOSS_TURN : 1;
  switch (motion) {
    case "spin":
      part.rotation.z += Math.min(most, 0.035 + 0.004 * phase);
      break;
    case "spinReverse":
      part.rotation.x += Math.min(most, 0.028 + 0.004 * phase);
      part.rotation.z -= Math.min(most, 0.022);
      break;
    case "sweep":
      part.rotation.y += Math.min(most, 0.018 + 0.003 * phase);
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
      part.position.z = place.z + 0.08 * phase * Math.sin(0.009 * now + place.x);
      break;
    case "bob":
      part.position.y = place.y + 0.08 * Math.sin(0.004 * now + 2 * place.x);
      break;
  }
}
