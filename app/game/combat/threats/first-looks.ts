/**
 * What a run's first moments bring is drawn once while the deck is idle, too small to be seen. Its shapes and shaders
 * are there then, and no frame of the fight has to wait for them.
 */
import type { Object3D } from "three";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { getWeapon } from "../../core/state/lookups";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { ENEMY_ROLE_MODELS, type EnemyRole, LEVELS, type SectorRow } from "../../core/tables";
import { bodyBatches } from "../../engine/effects/body-batch";
import { effectsLevel } from "../../engine/effects/effects-level";
import { drawInBatch, readyShaders } from "../../engine/effects/shot-batch";
import { removeAndRetire } from "../../engine/scene/disposal";
import { createMineLook } from "./mine-look";
import { nameTag } from "./raiders/elite-look";
import { AFFIX } from "./raiders/elite-raiders.data";
import { createEnemyShipMesh } from "./raiders/look";
import { roleLabel } from "./raiders/role-labels";

const looks: readonly (() => Object3D)[] = [
  () => ops.createProjectileMesh(getWeapon()),
  () => createMineLook("plasmaMine", 0),
  () => createMineLook("gravitySaw", 0),
  ...(Object.keys(ENEMY_ROLE_MODELS) as EnemyRole[]).map(
    (role) => () => createEnemyShipMesh(false, LEVELS[0] as SectorRow, role).add(roleLabel(role)),
  ),
  ...AFFIX.map((affix) => () => nameTag(affix)),
  () => createEnemyShipMesh(true, LEVELS[0] as SectorRow),
];

/** Pictures from one look to the next. Its shaders are made behind them, and none of them waits. */
const PICTURES_PER_LOOK = 4;

let pictures = 0;
let look: Object3D | undefined;

wrap("drawScene", "first-looks", (next) => (now) => {
  if (run.gameRunning || pictures > looks.length * PICTURES_PER_LOOK) return next(now);
  // All shaders of the scene are handed over at once: they are made side by side, not one by one as they are seen.
  if (pictures === 0) stage.renderer.compile(stage.scene, stage.camera);
  const isTurn = pictures % PICTURES_PER_LOOK === 0;
  if (isTurn && look) {
    stage.scene.add(look);
    drawInBatch(look);
  }
  next(now);
  if (isTurn) {
    if (look) removeAndRetire({ mesh: look });
    look = looks[pictures / PICTURES_PER_LOOK]?.();
    look?.scale.setScalar(0);
    if (look) readyShaders(look);
  }
  pictures++;
});

let quality = "";

/** Other lights and shadows want other shaders. */
function lookAgain(): void {
  const wanted = `${ops.getGraphicsQuality()} ${effectsLevel()}`;
  if (wanted === quality) return;
  quality = wanted;
  pictures = 0;
  for (const batch of bodyBatches) batch.isWarm = false;
}

on("qualityChanged", lookAgain);
on("settingsChanged", lookAgain);
