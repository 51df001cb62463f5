/**
 * What each simulation step does, in this order. Further down: what each frame does before its steps. Add a feature's
 * step to one of these lists: if it throws, the others go on.
 */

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
import { inOrder } from "./core/contained";
import { countStep } from "./core/loop/frame-loop";
import { isPlaying } from "./core/loop/run-clock";
import { emit, on } from "./core/moments";
import { defineLoop, ops } from "./core/operations";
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

/** These keep moving while the game is paused. */
const updateLeftovers = inOrder({ updateParticles, updateWrecks });

/**
 * The operation is looked up when the step runs. Passing ops.maybeAdvanceLevel itself would read
 * it while the modules are still loading.
 */
const advanceWave = (now: number) => ops.maybeAdvanceLevel(now);

/**
 * The property names matter: a failure is reported under them, as in "stepMeteorKinds failed:".
 * The entry updateLeftovers is a group of its own, so wrecks still move if the particles throw,
 * and the rest of the fight goes on too.
 */
const updateFight = inOrder({
  updateAbilityCooldowns,
  stepWarSystems,
  updateDashCharge,
  updateShipPassiveAbilities: (now) => ops.updateShipPassiveAbilities(now),
  updatePlayer: () => ops.updatePlayer(),
  updateDangerEvent: (now) => ops.updateDangerEvent(now),
  updateSpawns,
  spawnRequiredBoss,
  updateCombat,
  updateObstacles,
  stepMeteorKinds,
  stepPerks,
  stepDome,
  stepMission,
  updateGroundHazards,
  updateEnemies,
  stepBossAttacks,
  stepElites,
  updateEnemyProjectiles,
  updateCoins,
  updateLeftovers,
  expireComboIfNeeded,
  advanceWave,
  checkDailyChallenge,
});

/**
 * The wave check has to be here as well as in the fight, because updateFight does not run during a
 * break.
 */
const updateBreak = inOrder({ updateLeftovers, advanceWave });

// Exactly one of the three groups runs in a step. The pause is tested first, so an open menu
// between two waves leaves only the leftovers moving and no wave is advanced. The step is counted
// in any case, before a group runs.
defineLoop("runSimulationStep", (now) => {
  countStep();
  if (!run.gameRunning || run.menuPauseActive) updateLeftovers(now);
  else if (isBetweenWaves()) updateBreak(now);
  else updateFight(now);
  // Asked after the groups have run, so a change that they make to the answer already counts for
  // this step.
  if (isPlaying()) emit("runStep", now);
});

/**
 * Runs at most once per 1000 of `now`: after a check at 5000, a step at 5999 returns and one at
 * 6000 checks again. The time is noted before the call, so a check that throws also waits for its
 * next turn instead of failing in each step. It has to stay a function declaration, because the
 * list of the fight names it further up.
 */
function checkDailyChallenge(now: number): void {
  if (now - run.lastRunProgressCheckAt < 1000) return;
  run.lastRunProgressCheckAt = now;
  ops.checkDailyChallenge();
}

const updateScenery = inOrder({
  updatePanoramaSky,
  updateVisualBackdrops,
  updateCarrierShieldVisual,
  updateFlightDeckEffects,
  updateVisualPolishFX: (now) => ops.updateVisualPolishFX(now),
  showWake,
});

// This belongs to the frame and not to the steps, so it has no test for a paused or ended run.
// Each entry is called with the time and the frame scale.
on(
  "frameStart",
  inOrder({
    flushRetiredGameObjects,
    trackPerformance,
    turnStars,
    // The condition skips the whole scenery group for this frame, while the stars, the light and
    // the camera go on.
    updateScenery: (now, frameScale) => shouldUpdateVisualLayer() && updateScenery(now, frameScale),
    updateCombatLight,
    updateCameraEffects,
    shiftViewForMenu,
    updateCustomCursorVisual,
    trimRuntimeCollections,
    updateHeroShipAnimation: (now) => stage.player && updateHeroShipAnimation(now),
  }),
);

/**
 * Each turn is multiplied by the frame scale, so two frames of scale 1 turn the sky as far as one
 * of scale 2. The far stars turn against the near ones at about a third of their speed, 0.00011 to
 * 0.00035, which gives depth. Each object may be absent and is then passed over.
 */
function turnStars(_now: number, frameScale: number): void {
  if (stage.realmRing) stage.realmRing.rotation.z += 0.0008 * frameScale;
  if (stage.starField) stage.starField.rotation.y += 0.00035 * frameScale;
  if (stage.starFieldFar) {
    stage.starFieldFar.rotation.y -= 0.00011 * frameScale;
    stage.starFieldFar.rotation.z += 0.000018 * frameScale;
  }
}
