/**
 * Draws all meteors. Rocks, fires, shadows and landing rings are updated right before each frame is drawn, when the
 * meteors are at their interpolated positions.
 */

import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import {
  clearExplosionSprites,
  explosionSprites,
  updateExplosionSprites,
} from "../../engine/effects/explosion-sprites";
import { burningPools } from "./burning-particles";
import { clearDebris, debris, drawDebris } from "./debris";
import { drawShadows, shadows } from "./deck-shadows";
import { drawLandingRings, rings } from "./landing-rings";
import { burstLight, fadeBurstLight } from "./meteor-burst";
import { drawFires, fires } from "./meteor-fire";
import { drawRocks } from "./rock-batch";

on("ready", () => {
  stage.scene.add(shadows.mesh, rings.mesh, fires.mesh, explosionSprites.mesh, debris, burstLight);
  for (const pool of burningPools) pool.addToScene();
});

/** The run's time in ms. */
let runTime = 0;
/** The steps since the last frame, by which the fires have to advance. */
let elapsedSteps = 0;

on("runFrame", (now, frameScale) => {
  runTime = now;
  elapsedSteps += frameScale;
});

on("draw", () => {
  drawRocks(runTime);
  drawShadows();
  drawLandingRings(runTime);
  drawFires(elapsedSteps);
  elapsedSteps = 0;
});

// Explosions continue while the run is paused.
on("frame", (_now, frameScale) => {
  const seconds = Math.min(0.05, frameScale / 60);
  for (const pool of burningPools) pool.advance(seconds);
  updateExplosionSprites(seconds);
  drawDebris(seconds);
  fadeBurstLight(seconds);
});

on(
  "fieldCleared",
  () => {
    for (const pool of burningPools) pool.clear();
    clearExplosionSprites();
    clearDebris();
    burstLight.intensity = 0;
  },
  { order: "last" },
);
