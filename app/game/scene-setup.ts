/** Creates the renderer and the scene with everything in it, and adds the pointer and resize listeners. */

import { ACESFilmicToneMapping, Fog, PerspectiveCamera, Scene, Vector3, WebGLRenderer } from "three";
import { addCarrier } from "./combat/carrier/carrier-model";
import { createPlayer } from "./combat/ships/player-ship";
import { getViewportSize, runtimeProfile } from "./core/browser/runtime-profile";
import { usesSoftwareRendering } from "./core/browser/software-rendering";
import { scheduleOrientationResize, scheduleViewportResize } from "./core/browser/viewport";
import { exposeToConsole } from "./core/console-names";
import { emit } from "./core/moments";
import { ops } from "./core/operations";
import { run } from "./core/state/run";
import { stage } from "./core/state/stage";
import { LEVELS } from "./core/tables";
import { openAudio } from "./engine/audio/context";
import { keepVertexShaders } from "./engine/effects/vertex-shaders";
import { addLights } from "./engine/scene/lights";
import { loadCarrierPlatformModel, loadSpaceKitModels } from "./engine/scene/models";
import { applyDeckSurfaceSkin, rebuildFlightDeckFromAssets } from "./engine/scene/plain-deck";
import { applyRendererQuality } from "./engine/scene/quality";
import { updateSkyLight } from "./engine/scene/reflections";
import { addSpaceBackdrop } from "./engine/scene/space-backdrop";
import { addWorld } from "./engine/scene/world";
import { applyLevel } from "./progression/run/sector";
import { prepareWave } from "./progression/run/wave-start";
import { bindPointer } from "./ui/hud/pointer-aim";
import { installCustomCursor } from "./ui/hud/reticle";

/** False if the browser can't render the game. */
export function init(): boolean {
  try {
    emit("starting");
    run.aimTarget = new Vector3();
    run.smoothedAimTarget = new Vector3();
    run.playerVelocity = new Vector3();
    // Show the sector in which the next run will start.
    run.levelIndex = ops.getRunStart().levelIndex;
    openAudio();
    buildRenderer();
    installCustomCursor();
    addLights();
    applyRendererQuality();
    addWorld();
    updateSkyLight();
    addSpaceBackdrop();
    addCarrier();
    loadModels();
    createPlayer();
    prepareWave();
    applyLevel(run.levelIndex, true);
    bindPointer(stage.canvas);
    bindResizing();
    emit("ready");
    return true;
  } catch (error) {
    console.error("Drovanne could not initialize:", error);
    try {
      stage.renderer?.dispose();
    } catch {
      // There is nothing left to clean up.
    }
    return false;
  }
}

function buildRenderer(): void {
  const { width, height } = getViewportSize();
  stage.scene = new Scene();
  stage.scene.fog = new Fog(LEVELS[0]?.sky ?? 0, 12, 44);
  stage.camera = new PerspectiveCamera(runtimeProfile.isMobile ? 76 : 70, width / height, 0.1, 1000);
  ops.applyCameraProfile();

  const preset = ops.getQualityPreset();
  const renderer = new WebGLRenderer({ antialias: preset.antialias, powerPreference: "high-performance" });
  // Checking for shader errors makes the page wait for each shader.
  renderer.debug.checkShaderErrors = import.meta.env.DEV;
  if (usesSoftwareRendering()) keepVertexShaders(renderer.getContext());
  stage.renderer = renderer;
  stage.canvas = renderer.domElement;
  renderer.setPixelRatio(ops.getRenderPixelRatio());
  renderer.setSize(width, height);
  renderer.shadowMap.enabled = preset.shadows;
  renderer.toneMapping = ACESFilmicToneMapping;
  renderer.toneMappingExposure = 0.88;
  stage.canvas.classList.add("game-canvas");
  // The canvas is the first element of the page, so that Tab moves the focus on to the cockpit.
  document.body.prepend(stage.canvas);
}

/** Loads the models in the background, and adds them to the scene afterwards. */
function loadModels(): void {
  Promise.all([loadSpaceKitModels(), loadCarrierPlatformModel()])
    .then(() => {
      rebuildFlightDeckFromAssets();
      applyDeckSurfaceSkin(run.levelIndex);
      if (stage.player) createPlayer();
      ops.renderMenus();
    })
    .catch((error) => console.warn("A model could not be loaded:", error));
}

function bindResizing(): void {
  window.addEventListener("resize", scheduleViewportResize, { passive: true });
  window.visualViewport?.addEventListener("resize", scheduleViewportResize, { passive: true });
  window.addEventListener("orientationchange", scheduleOrientationResize);
  screen.orientation?.addEventListener("change", scheduleOrientationResize);
}

exposeToConsole({ init });
