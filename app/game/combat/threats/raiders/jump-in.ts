/**
 * New enemy ships jump in: the model flies in from deep space to where the ship already is. Until it arrives, the ship
 * can't be hit or hit others.
 */
import { Vector3 } from "three";
import { on } from "../../../core/moments";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { emitEnergyRing, emitGlowFlash } from "../../../engine/effects/emitters";

declare module "../../../core/state/records" {
  interface EnemyRecord {
    /** The end of its jump, 0 once it has arrived. */
    arrivesAt: number;
  }
}

export const JUMP_MS = 450;
/** Where the model starts, relative to the ship. */
const START = new Vector3(-24, 30, -140);

const UP = new Vector3(0, 1, 0);

// First, because other listeners check whether a ship has arrived.
on(
  "runFrame",
  (now) => {
    for (const enemy of run.enemies) if (enemy.arrivesAt) approach(enemy, now);
  },
  { order: "first" },
);

function approach(enemy: EnemyRecord, now: number): void {
  const { mesh, isBoss, color } = enemy;
  const left = Math.max(0, (enemy.arrivesAt - now) / JUMP_MS);
  const { look } = mesh.userData;
  // In the ship's local space, since the ship may turn during the jump.
  look.position.copy(START).multiplyScalar(left ** 3 / mesh.scale.x);
  look.position.applyAxisAngle(UP, -mesh.rotation.y);
  if (left > 0) return;
  enemy.arrivesAt = 0;
  if (isBoss) return;
  emitGlowFlash(mesh.position, color, 1, 16);
  emitEnergyRing(mesh.position, color, 0.5, 0.07);
}
