/** What a radioactive meteor leaves on the deck: a mine, or a glowing puddle that behaves like one. */
import { CylinderGeometry, Group, Mesh, TorusGeometry, type Vector3Like } from "three";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { linearHex } from "../../core/scene/linear-colour";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { random } from "../../core/values/random";
import { getProjectileFxBasicMaterial, getProjectileFxGeometry } from "../../engine/effects/shared-materials";
import { drawInBatch } from "../../engine/effects/shot-batch";
import { dangerGlow } from "../threats/danger-colour";

/**
 * One random draw decides between handing over to the spawnGroundHazard operation and building a
 * puddle here out of three meshes. The puddle goes into the scene and the shot batch, and a record
 * with its health and arming time joins run.groundHazards.
 */
const MINE_CHANCE = 0.55;
const ARMING_MS = 400;

const puddle = () => new CylinderGeometry(0.82, 0.98, 0.04, 28);
const puddleCore = () => new CylinderGeometry(0.4, 0.5, 0.05, 24);
/** Green alone would look like help. */
const puddleRim = () => new TorusGeometry(0.92, 0.03, 8, 48).rotateX(Math.PI / 2);

export function leaveResidue({ x, z }: Vector3Like, color: number): void {
  // Read once, so that armedAt is exactly 400 ms after bornAt.
  const now = clock.now();
  if (random() < MINE_CHANCE) {
    // The operation may return nothing. Then no position is set, and no puddle is made instead,
    // because the branch returns either way.
    ops.spawnGroundHazard(now)?.mesh.position.set(x, 0.18, z);
    return;
  }
  const light = getProjectileFxBasicMaterial(linearHex(color), 0.24);
  const mesh = new Group().add(
    new Mesh(getProjectileFxGeometry("residue", puddle), light),
    new Mesh(getProjectileFxGeometry("residue heart", puddleCore), light),
    new Mesh(getProjectileFxGeometry("residue rim", puddleRim), getProjectileFxBasicMaterial(dangerGlow())),
  );
  mesh.position.set(x, 0.13, z);
  mesh.userData.radioactiveResidue = true;
  stage.scene.add(mesh);
  drawInBatch(mesh);
  // Grows by level without rounding: level index 10 gives 4 + 3.5 = 7.5.
  const health = 4 + 0.35 * run.levelIndex;
  run.groundHazards.push({
    mesh,
    type: "radioactiveResidue",
    radius: 0.92,
    health,
    maxHealth: health,
    armedAt: now + ARMING_MS,
    bornAt: now,
    color,
  });
}
