/** Rocks, fires, shadows and landing rings are written right before each draw, so that they glide with their meteors. */

import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import { burstLights, clearBurstLights, drawBurstLights } from "../../engine/effects/burst-lights";
import { burnOn, clearBurning, openBurningPools } from "./burning-particles";
import { clearDebris, debris, drawDebris } from "./debris";
import { drawShadows, shadows } from "./deck-shadows";
import { drawLandingRings, rings } from "./landing-rings";
import { burstLight, fadeBurstLight } from "./meteor-burst";
import { drawFires, fires } from "./meteor-fire";
import { drawRocks, warmRocks } from "./rock-batch";

on("ready", () => {
  stage.scene.add(shadows.mesh, rings.mesh, fires.mesh, burstLights.mesh, debris, burstLight);
  openBurningPools();
});

on("qualityChanged", warmRocks);

/** The run's time in ms, and the time in steps by which fires have burnt on since the last draw. */
let runTime = 0;
let burnt = 0;

on("runFrame", (now, frameScale) => {
  runTime = now;
  burnt += frameScale;
});

on("draw", () => {
  drawRocks(runTime);
  drawShadows();
  drawLandingRings(runTime);
  drawFires(burnt);
  burnt = 0;
});

// What has burst burns out, also when the run's clock stands.
on("frame", (_now, frameScale) => {
  const seconds = Math.min(0.05, frameScale / 60);
  burnOn(seconds);
  drawBurstLights(seconds);
  drawDebris(seconds);
  fadeBurstLight(seconds);
});

on("fieldCleared", () => {
  clearBurning();
  clearBurstLights();
  clearDebris();
  burstLight.intensity = 0;
});
