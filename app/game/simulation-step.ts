/** What happens in each simulation step, and in each display frame before its steps, in this order. */

import { updateDashCharge } from "./combat/flight/dash";
import { updateHeroShipAnimation } from "./combat/ships/classic-rig";
import { updateCoins } from "./combat/threats/coins";
import { expireComboIfNeeded } from "./combat/threats/combo";
import { updateGroundHazards } from "./combat/threats/deck-mines";
import { updateEnemyProjectiles } from "./combat/threats/raiders/shots";
import { updateCombat } from "./combat/weapons/fire-control";
import { countStep } from "./core/loop/frame-loop";
import { on } from "./core/moments";
import { define, ops } from "./core/operations";

import { isBreak, run } from "./core/state/run";
import { stage } from "./core/state/stage";
import { flushRetiredGameObjects } from "./engine/scene/disposal";
import { updateCombatLight } from "./engine/scene/lights";
import { trimRuntimeCollections } from "./engine/scene/live-caps";
import { updateFlightDeckEffects } from "./engine/scene/plain-deck";
import { shouldUpdateVisualLayer } from "./engine/scene/quality";
import { updateCarrierShieldVisual } from "./engine/scene/shield-dome";
import { updateCustomCursorVisual } from "./ui/hud/reticle";

define("runSimulationStep", (now) => {
  countStep();
  if (!run.gameRunning || run.menuPauseActive) {
    ops.updateParticles();
    return;
  }
  if (isBreak()) {
    ops.updateParticles();
    ops.maybeAdvanceLevel(now);
    return;
  }
  ops.updateAbilityCooldowns(now);
  updateDashCharge();
  ops.updateShipPassiveAbilities(now);
  ops.updatePlayer();
  ops.updateDangerEvent(now);
  ops.updateSpawns(now);
  updateCombat(now);
  ops.updateObstacles();
  updateGroundHazards();
  ops.updateEnemies(now);
  updateEnemyProjectiles();
  updateCoins();
  ops.updateParticles();
  expireComboIfNeeded(now);
  ops.maybeAdvanceLevel(now);
  if (now - run.lastRunProgressCheckAt >= 1000) {
    run.lastRunProgressCheckAt = now;
    ops.checkDailyChallenge();
  }
});

on("frameStart", (now, frameScale) => {
  flushRetiredGameObjects();
  ops.trackPerformance(now);
  moveScenery(now, frameScale);
});

function moveScenery(now: number, frameScale: number): void {
  if (stage.realmRing) stage.realmRing.rotation.z += 0.0008 * frameScale;
  if (stage.starField) stage.starField.rotation.y += 0.00035 * frameScale;
  if (stage.starFieldFar) {
    stage.starFieldFar.rotation.y -= 0.00011 * frameScale;
    stage.starFieldFar.rotation.z += 0.000018 * frameScale;
  }
  if (shouldUpdateVisualLayer()) {
    ops.updatePanoramaSky(now);
    updateCarrierShieldVisual(now);
    updateFlightDeckEffects(now);
    ops.updateVisualPolishFX(now);
  }
  updateCombatLight(now);
  ops.updateCameraEffects(now, frameScale);
  updateCustomCursorVisual(now);
  trimRuntimeCollections(now);
  if (stage.player) updateHeroShipAnimation(now);
}
