/** Duplicates a shot, for power-ups and perks that add shots. */
import { Vector3 } from "three";
import { define, ops } from "../../core/operations";
import { alignMeshToVelocity } from "../../core/scene/space";
import { getWeapon } from "../../core/state/lookups";
import type { PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { extendTrail, newTrail } from "./shot-trails";

declare module "../../core/operations" {
  interface Operations {
    /** Fires a copy of a shot of the equipped gun, turned to the side by this angle in radians. */
    copyShot(shot: PlayerProjectileRecord, turn: number): PlayerProjectileRecord;
  }
}

const UP = new Vector3(0, 1, 0);

define("copyShot", (shot, turn) => {
  const mesh = ops.createProjectileMesh(getWeapon());
  mesh.scale.copy(shot.mesh.scale);
  mesh.position.copy(shot.mesh.position);
  const copy: PlayerProjectileRecord = {
    ...shot,
    mesh,
    velocity: shot.velocity.clone().applyAxisAngle(UP, turn),
    hitTargets: new Set(),
    previousPosition: mesh.position.clone(),
    segmentEndPosition: new Vector3(),
    collisionResult: { ...shot.collisionResult },
    ...newTrail(),
  };
  extendTrail(copy);
  alignMeshToVelocity(mesh, copy.velocity);
  stage.scene.add(mesh);
  run.projectiles.push(copy);
  return copy;
});
