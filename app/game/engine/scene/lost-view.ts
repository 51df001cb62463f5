/**
 * A device may take the picture away, mostly while the page lies in the background. It gives it back by itself; where it
 * doesn't, the page is loaded anew, as soon as somebody looks at it.
 */

import { tabStorageSet } from "../../core/browser/storage";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { lightAfresh } from "./reflections";
import { forgetThreads } from "./sky-wisps";

const PATIENCE_MS = 4000;
/** When the page was last loaded anew for this, in ms since the epoch. */
const RELOADED_KEY = "virizaGlReload";

let isLost = false;
let timer = 0;

function follow(): void {
  clearTimeout(timer);
  if (isLost && !document.hidden) timer = window.setTimeout(reload, PATIENCE_MS);
}

function reload(): void {
  save();
  tabStorageSet(RELOADED_KEY, String(Date.now()));
  location.reload();
}

/** A full store must not keep the picture away. */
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
    event.preventDefault(); // else it never comes back
    isLost = true;
    save();
    follow();
  });
  canvas.addEventListener("webglcontextrestored", () => {
    isLost = false;
    follow();
    lightAfresh();
    forgetThreads();
  });
  document.addEventListener("visibilitychange", follow);
});
