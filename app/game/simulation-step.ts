/** What happens in each simulation step, and in each display frame before its steps, in this order. */
import { countStep } from "./core/loop/frame-loop";
import { on } from "./core/moments";
import { define, ops } from "./core/operations";
import { isBreak, run } from "./core/state/run";
import { stage } from "./core/state/stage";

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
  ops.updateDashCharge(now);
  ops.updateShipPassiveAbilities(now);
  ops.updatePlayer();
  ops.updateDangerEvent(now);
  ops.updateSpawns(now);
  ops.updateCombat(now);
  ops.updateObstacles();
  ops.updateGroundHazards();
  ops.updateEnemies(now);
  ops.updateEnemyProjectiles();
  ops.updateCoins();
  ops.updateParticles();
  ops.expireComboIfNeeded(now);
  ops.maybeAdvanceLevel(now);
  if (now - run.lastRunProgressCheckAt >= 1000) {
    run.lastRunProgressCheckAt = now;
    ops.checkDailyChallenge();
  }
});

on("frameStart", (now, frameScale) => {
  ops.flushRetiredGameObjects();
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
  if (ops.shouldUpdateVisualLayer()) {
    ops.updatePanoramaSky(now);
    ops.updateCarrierShieldVisual(now);
    ops.updateFlightDeckEffects(now);
    ops.updateVisualPolishFX(now);
  }
  ops.updateCombatLight(now);
  ops.updateCameraEffects(now, frameScale);
  ops.updateCustomCursorVisual(now);
  ops.trimRuntimeCollections(now);
  if (stage.player) {
    const hero = ops.getHero();
    ops.updateHeroShipAnimation(now, hero);
  }
}
