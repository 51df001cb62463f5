/** What each simulation step does, in this order. Further down: what each frame does before its steps. */

import { stepBossAttacks } from "./combat/bosses/boss-attacks";
import { spawnRequiredBoss } from "./combat/bosses/sector-gate";
import { stepDome } from "./combat/carrier/emergency-dome";
import { stepWarSystems } from "./combat/carrier/war-systems";
import { updateCameraEffects } from "./combat/flight/carrier-camera";
import { updateDashCharge } from "./combat/flight/dash";
import { stepMeteorKinds } from "./combat/meteors/meteor-kinds/kinds";
import { updateObstacles } from "./combat/meteors/meteor-step";
import { updateHeroShipAnimation } from "./combat/ships/classic-rig";
import { updateCoins } from "./combat/threats/coins";
import { expireComboIfNeeded } from "./combat/threats/combo";
import { updateGroundHazards } from "./combat/threats/deck-mines";
import { stepElites } from "./combat/threats/raiders/elite-raiders";
import { updateEnemyProjectiles } from "./combat/threats/raiders/shots";
import { updateEnemies } from "./combat/threats/raiders/step";
import { updateWrecks } from "./combat/threats/raiders/wrecks";
import { updateAbilityCooldowns } from "./combat/threats/ship-defence";
import { updateCombat } from "./combat/weapons/fire-control";
import { countStep } from "./core/loop/frame-loop";
import { isPlaying } from "./core/loop/run-clock";
import { emit, on } from "./core/moments";
import { define, ops } from "./core/operations";
import { isBetweenWaves, run } from "./core/state/run";
import { stage } from "./core/state/stage";
import { updateParticles } from "./engine/effects/effect-step";
import { trackPerformance } from "./engine/effects/frame-budget";
import { showWake } from "./engine/effects/ship-trail";
import { flushRetiredGameObjects } from "./engine/scene/disposal";
import { updateCombatLight } from "./engine/scene/lights";
import { trimRuntimeCollections } from "./engine/scene/live-caps";
import { updateFlightDeckEffects } from "./engine/scene/plain-deck";
import { shouldUpdateVisualLayer } from "./engine/scene/quality";
import { updateCarrierShieldVisual } from "./engine/scene/shield-dome";
import { updatePanoramaSky } from "./engine/scene/sky";
import { updateVisualBackdrops } from "./engine/scene/stars";
import { stepMission } from "./progression/missions/wave-missions";
import { stepPerks } from "./progression/perks/run-perks";
import { updateSpawns } from "./progression/run/spawn-director";
import { updateCustomCursorVisual } from "./ui/hud/reticle";
import { shiftViewForMenu } from "./ui/menus/menu-camera";

define("runSimulationStep", (now) => {
  countStep();
  simulate(now);
  if (isPlaying()) emit("runStep", now);
});

function simulate(now: number): void {
  if (!run.gameRunning || run.menuPauseActive) {
    updateParticlesAndWrecks();
    return;
  }
  if (isBetweenWaves()) {
    updateParticlesAndWrecks();
    ops.maybeAdvanceLevel(now);
    return;
  }
  updateAbilityCooldowns(now);
  stepWarSystems(now);
  updateDashCharge();
  ops.updateShipPassiveAbilities(now);
  ops.updatePlayer();
  ops.updateDangerEvent(now);
  updateSpawns(now);
  spawnRequiredBoss();
  updateCombat(now);
  updateObstacles();
  stepMeteorKinds();
  stepPerks();
  stepDome();
  stepMission();
  updateGroundHazards();
  updateEnemies(now);
  stepBossAttacks();
  stepElites();
  updateEnemyProjectiles();
  updateCoins();
  updateParticlesAndWrecks();
  expireComboIfNeeded(now);
  ops.maybeAdvanceLevel(now);
  if (now - run.lastRunProgressCheckAt >= 1000) {
    run.lastRunProgressCheckAt = now;
    ops.checkDailyChallenge();
  }
}

/** These keep moving while the game is paused. */
function updateParticlesAndWrecks(): void {
  updateParticles();
  updateWrecks();
}

on("frameStart", (now, frameScale) => {
  flushRetiredGameObjects();
  trackPerformance(now);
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
    updatePanoramaSky(now);
    updateVisualBackdrops(now);
    updateCarrierShieldVisual(now);
    updateFlightDeckEffects(now);
    ops.updateVisualPolishFX(now);
    showWake(now);
  }
  updateCombatLight(now);
  updateCameraEffects(now, frameScale);
  shiftViewForMenu();
  updateCustomCursorVisual();
  trimRuntimeCollections(now);
  if (stage.player) updateHeroShipAnimation(now);
}
