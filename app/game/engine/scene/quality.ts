/** The graphics quality setting: choosing and storing it, and applying it to the renderer. */

import { DirectionalLight } from "three";
import { page, setHudText } from "../../core/browser/page-elements";
import { detectRuntimeProfile, runtimeProfile } from "../../core/browser/runtime-profile";
import { usesSoftwareRendering } from "../../core/browser/software-rendering";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { requestCanvasResize } from "../../core/browser/viewport";
import { exposeToConsole } from "../../core/console-names";
import { emit, on } from "../../core/moments";
import { define, ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { stage } from "../../core/state/stage";
import { GRAPHICS_QUALITY_PRESETS, type QualityName, type QualityPreset } from "../../core/tables";
import { GRAPHICS_QUALITY_KEY, QUALITY_DEFAULT_KEY } from "../../core/tables/constants";

declare module "../../core/operations" {
  interface Operations {
    /** The current quality. */
    getGraphicsQuality(): QualityName;
    /** Stores and applies a quality. A `reason` marks an automatic change and is shown in the status line. */
    setGraphicsQuality(value: string, reason?: string): QualityName;
    /** The read-only preset of the current quality. On phones it also has a target frame rate. */
    getQualityPreset(): QualityPreset & { targetFps?: number };
  }
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The player chose the quality. A quality chosen automatically for one device isn't used on others. */
    qualityChosen?: boolean;
  }
}

/** Returns a valid quality name; the device's default if the value is unknown. */
function normalizeGraphicsQuality(value: unknown): QualityName {
  if (typeof value === "string" && Object.hasOwn(GRAPHICS_QUALITY_PRESETS, value)) return value as QualityName;
  return detectRuntimeProfile().isMobile ? "low" : "medium";
}

define("getGraphicsQuality", () => {
  const quality = progress.graphicsQuality || safeStorageGet(GRAPHICS_QUALITY_KEY);
  if (quality && Object.hasOwn(GRAPHICS_QUALITY_PRESETS, quality)) return quality as QualityName;
  progress.graphicsQuality = normalizeGraphicsQuality(quality);
  return progress.graphicsQuality as QualityName;
});

define("setGraphicsQuality", (value, reason = "") => {
  const quality = normalizeGraphicsQuality(value);
  if (!reason) progress.qualityChosen = true;
  storeQuality(quality);
  applyRendererQuality();
  if (reason) setHudText(page.statusDisplay, reason);
  return quality;
});

function storeQuality(quality: QualityName): void {
  progress.graphicsQuality = quality;
  safeStorageSet(GRAPHICS_QUALITY_KEY, quality);
  ops.saveProgress();
}

/**
 * On the first start, desktops switch from the default "medium" to "high", or to "low" without a GPU. This happens only
 * once, so that a player can still choose "medium" later.
 */
on("starting", () => {
  if (safeStorageGet(QUALITY_DEFAULT_KEY) === "1") return;
  safeStorageSet(QUALITY_DEFAULT_KEY, "1");
  const quality = ops.getGraphicsQuality();
  const isDesktopDefault = !runtimeProfile.isMobile && quality === "medium";
  storeQuality(isDesktopDefault ? (usesSoftwareRendering() ? "low" : "high") : quality);
});

define("getQualityPreset", () => GRAPHICS_QUALITY_PRESETS[ops.getGraphicsQuality()]);

/** Picks one of three numbers by quality. */
export function getQualityNumber(low: number, medium: number, high: number): number {
  const quality = ops.getGraphicsQuality();
  if (quality === "low") return low;
  return quality === "high" ? high : medium;
}

/** The quality that the scene's lights, shadows and materials were made for. */
let shaderQuality: QualityName | undefined;

/** Whether the scene has the few lights and simple materials of low quality. */
export function hasSimpleShaders(): boolean {
  return (shaderQuality ?? ops.getGraphicsQuality()) === "low";
}

/**
 * Applies the current quality to the renderer and the scene. During a fight, automatic changes keep what the shaders
 * depend on: compiling all of them again would freeze the game. They follow at the end of the run.
 */
export function applyRendererQuality({ keepShaders = false } = {}): void {
  const { renderer, scene } = stage;
  if (!renderer) return;
  const preset = ops.getQualityPreset();
  requestCanvasResize();
  if (!keepShaders) {
    shaderQuality = ops.getGraphicsQuality();
    renderer.shadowMap.enabled = preset.shadows;
  }
  renderer.shadowMap.autoUpdate = preset.shadows;
  scene.traverse((node) => {
    if (node instanceof DirectionalLight) applyShadowQuality(node, preset, keepShaders);
  });
  emit("qualityChanged");
  if (!keepShaders) emit("shadersChanged");
}

on("runEnded", () => {
  if (shaderQuality !== ops.getGraphicsQuality()) applyRendererQuality();
});

/** Switches shadows at the lights only. The meshes' `castShadow` flags are kept for when the quality goes up again. */
function applyShadowQuality(light: DirectionalLight, preset: QualityPreset, keepShaders: boolean): void {
  const { shadows, shadowMapSize } = preset;
  const { shadow } = light;
  shadow.intensity = shadows ? 1 : 0;
  if (keepShaders) return;
  light.userData.castsShadow ??= light.castShadow;
  light.castShadow = shadows && light.userData.castsShadow;
  if (shadow.mapSize.x === shadowMapSize) return;
  shadow.mapSize.set(shadowMapSize, shadowMapSize);
  shadow.map?.dispose();
  shadow.map = null;
}

let frames = 0;
on("frameStart", () => {
  frames += 1;
});

/** Whether the scenery is updated in this frame; in low qualities it isn't in every frame. */
export function shouldUpdateVisualLayer(step: number = ops.getQualityPreset().visualUpdateStep): boolean {
  return step <= 1 || frames % step === 0;
}

/** The ambient effects run only on every second scenery update. */
let polishCalls = 0;
wrap("updateVisualPolishFX", "quality", (next) => (now) => {
  polishCalls += 1;
  if (polishCalls % 2 === 0) next(now);
});

exposeToConsole({ getQualityNumber, shouldUpdateVisualLayer, applyRendererQuality });
