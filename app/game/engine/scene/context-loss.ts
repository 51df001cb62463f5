/**
 * Handles a lost WebGL context, which happens mostly while the page is in the background. The browser normally restores
 * it; if it doesn't, the page reloads.
 */

import { tabStorageSet } from "../../core/browser/storage";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { isContextLost, stage } from "../../core/state/stage";
import { resetArrivalSky } from "./arrival-sky";
import { rebuildSkyLight } from "./reflections";
import { resetSkyPicture } from "./sky-picture";
import { resetWisps } from "./sky-wisps";

/** How long to wait for the browser before reloading. */
const RESTORE_TIMEOUT_MS = 4000;
/** Time of the last such reload, in ms since the epoch. */
const RELOADED_KEY = "virizaGlReload";

/** For how long the page has been visible without a context, in ms. */
let lostMs = 0;

on("frameStart", (_now, frameScale) => {
  if (!isContextLost()) {
    lostMs = 0;
    return;
  }
  lostMs += frameScale * SIMULATION_STEP_MS;
  if (lostMs < RESTORE_TIMEOUT_MS) return;
  lostMs = 0;
  tabStorageSet(RELOADED_KEY, String(Date.now()));
  window.onbeforeunload = null; // a run can't go on without its picture, so the browser needn't ask
  location.reload();
});

on("ready", () => {
  // Some browsers restore the context only when the player returns to the page.
  document.addEventListener("visibilitychange", () => {
    lostMs = 0;
  });
  stage.canvas.addEventListener("webglcontextlost", () => ops.saveProgress());
  stage.canvas.addEventListener("webglcontextrestored", () => {
    // The context may have been lost while something was drawn into a texture.
    stage.renderer.setRenderTarget(null);
    resetWisps();
    resetSkyPicture();
    resetArrivalSky();
    rebuildSkyLight();
  });
});
