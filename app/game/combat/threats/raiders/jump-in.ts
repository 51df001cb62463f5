/** Enemy ships jump in: what the pilot sees of one comes out of the depth of space to the place where it already is. */
import { Vector3 } from "three";
import { on } from "../../../core/moments";
import type { EnemyRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { emitEnergyRing, emitGlowFlash } from "../../../engine/effects/emitters";

declare module "../../../core/state/records" {
  interface EnemyRecord {
    /** End of its jump; 0 once it is over. */
    arrivesAt: number;
  }
}

/** Milliseconds of a jump. */
export const JUMP = 450;
/** Where ships come from, as seen from their place over the deck. */
const DEPTH = new Vector3(-24, 30, -140);

const UP = new Vector3(0, 1, 0);

// Others ask whether a ship has arrived.
on(
  "runFrame",
  (now) => {
    for (const enemy of run.enemies) if (enemy.arrivesAt) approach(enemy, now);
  },
  { order: "first" },
);

function approach(enemy: EnemyRecord, now: number): void {
  const { mesh, isBoss, color } = enemy;
  const left = Math.max(0, (enemy.arrivesAt - now) / JUMP);
  const { look } = mesh.userData;
  // In the ship's own frame: it may turn meanwhile.
  look.position.copy(DEPTH).multiplyScalar(left ** 3 / mesh.scale.x);
  look.position.applyAxisAngle(UP, -mesh.rotation.y);
  if (left > 0) return;
  enemy.arrivesAt = 0;
  if (isBoss) return;
  emitGlowFlash(mesh.position, color, 1, 16);
  emitEnergyRing(mesh.position, color, 0.5, 0.07);
}
