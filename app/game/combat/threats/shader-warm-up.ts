/**
 * Draws every model that appears early in a run once while the player is in the menu, scaled down to nothing. That
 * compiles the shaders and uploads the geometry, so that the first fight doesn't stutter.
 */
import type { Object3D } from "three";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { getWeapon } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { ENEMY_ROLE_MODELS, type EnemyRole, LEVELS, type SectorRow } from "../../core/tables";
import { createExampleNumber } from "../../engine/effects/damage-numbers";
import { effectsLevel } from "../../engine/effects/effects-level";
import { meshBatches } from "../../engine/effects/mesh-batch";
import { drawInBatch, precompileShaders } from "../../engine/effects/shot-batch";
import { createCoin } from "./coin-model";
import { createMineLook } from "./mine-look";
import { createNameTag } from "./raiders/elite-look";
import { AFFIX } from "./raiders/elite-raiders.data";
import { createEnemyShipMesh } from "./raiders/look";
import { createRoleLabel } from "./raiders/role-labels";

const builders: (() => Object3D)[] = [
  // A newcomer's first run starts early, so what it shows first comes first.
  () => ops.createProjectileMesh(getWeapon()),
  createExampleNumber,
  createCoin,
  () => createMineLook("plasmaMine", 0),
  () => createMineLook("gravitySaw", 0),
  ...(Object.keys(ENEMY_ROLE_MODELS) as EnemyRole[]).map(
    (role) => () => createEnemyShipMesh(false, LEVELS[0] as SectorRow, role).add(createRoleLabel(role)),
  ),
  ...AFFIX.map((affix) => () => createNameTag(affix)),
  () => createEnemyShipMesh(true, LEVELS[0] as SectorRow),
];

/** Adds a model to this list. */
export function warmUp(build: () => Object3D): void {
  builders.push(build);
}

/** They stay for the life of the page: three.js forgets a shader when nothing uses it any more. */
const models: Object3D[] = [];
/** Frames per model. Its shaders compile in the background meanwhile. */
const FRAMES_PER_MODEL = 4;

let frames = 0;
let model: Object3D | undefined;

wrap("drawScene", "shader-warm-up", (next) => (now) => {
  if (run.gameRunning || frames > builders.length * FRAMES_PER_MODEL) return next(now);
  // Compiles all shaders of the scene in parallel, instead of one by one as they come into view.
  if (frames === 0) stage.renderer.compile(stage.scene, stage.camera);
  const isSwitch = frames % FRAMES_PER_MODEL === 0;
  if (isSwitch && model) {
    stage.scene.add(model);
    drawInBatch(model);
  }
  next(now);
  if (isSwitch) {
    model?.removeFromParent();
    model = modelAt(frames / FRAMES_PER_MODEL);
    if (model) precompileShaders(model);
  }
  frames++;
});

function modelAt(index: number): Object3D | undefined {
  const build = builders[index];
  if (build && !models[index]) {
    models[index] = build();
    models[index].scale.setScalar(0);
  }
  return models[index];
}

let quality = "";

/** Other lights or shadows need other shaders. */
function restartIfNeeded(): void {
  const wanted = `${ops.getGraphicsQuality()} ${effectsLevel()}`;
  if (wanted === quality) return;
  quality = wanted;
  frames = 0;
  for (const batch of meshBatches) batch.isWarm = false;
}

on("shadersChanged", restartIfNeeded);
on("settingsChanged", restartIfNeeded);
