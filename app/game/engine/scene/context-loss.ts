/**
 * Handles a lost WebGL context, which happens mostly while the page is in the background. The browser normally restores
 * it; if it doesn't, the page reloads as soon as it is visible.
 */

import { tabStorageSet } from "../../core/browser/storage";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { rebuildSkyLight } from "./reflections";
import { resetSkyPicture } from "./sky-picture";
import { resetWisps } from "./sky-wisps";

/** How long to wait for the browser before reloading. */
const RESTORE_TIMEOUT_MS = 4000;
/** Time of the last such reload, in ms since the epoch. */
const RELOADED_KEY = "virizaGlReload";

let isLost = false;
let timer = 0;

function updateReloadTimer(): void {
  clearTimeout(timer);
  if (isLost && !document.hidden) timer = window.setTimeout(reload, RESTORE_TIMEOUT_MS);
}

function reload(): void {
  save();
  tabStorageSet(RELOADED_KEY, String(Date.now()));
  window.onbeforeunload = null; // a run can't go on without its picture, so the browser needn't ask
  location.reload();
}

/** A failing save must not prevent the reload. */
function save(): void {
  try {
    ops.saveProgress();
  } catch (error) {
    console.warn("Progress could not be saved:", error);
  }
}

on("ready", () => {
  const canvas = stage.renderer.domElement;
  canvas.addEventListener("webglcontextlost", (event) => {
    event.preventDefault(); // otherwise the context is never restored
    isLost = true;
    save();
    updateReloadTimer();
  });
  canvas.addEventListener("webglcontextrestored", () => {
    isLost = false;
    updateReloadTimer();
    rebuildSkyLight();
    resetWisps();
    resetSkyPicture();
  });
  document.addEventListener("visibilitychange", updateReloadTimer);
});
