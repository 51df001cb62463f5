/** The graphics quality: how it is chosen and kept, and what it does to the renderer. */

import { DirectionalLight } from "three";
import { drawsInSoftware } from "../../core/browser/graphics-card";
import { page, setHudText } from "../../core/browser/page-elements";
import { detectRuntimeProfile, runtimeProfile } from "../../core/browser/runtime-profile";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { refitCanvas } from "../../core/browser/viewport";
import { exposeToConsole } from "../../core/console-names";
import { emit, on } from "../../core/moments";
import { define, ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { stage } from "../../core/state/stage";
import { GRAPHICS_QUALITY_PRESETS, type QualityName, type QualityPreset } from "../../core/tables";
import { GRAPHICS_QUALITY_KEY, QUALITY_DEFAULT_KEY } from "../../core/tables/constants";

declare module "../../core/operations" {
  interface Operations {
    /** The present quality. */
    getGraphicsQuality(): QualityName;
    /** Keeps and applies a quality. Without a reason, which the frame-rate panel shows, it is the pilot's choice. */
    setGraphicsQuality(value: string, reason?: string): QualityName;
    /** The numbers of the present quality; only read them. Phones add a frame rate to draw at. */
    getQualityPreset(): QualityPreset & { targetFps?: number };
  }
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The pilot has picked the quality. One that was picked for the device stays there. */
    qualityChosen?: boolean;
  }
}

/** The quality of this name; an unknown name gives the device's default. */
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
  keepQuality(quality);
  applyRendererQuality();
  if (reason) setHudText(page.statusDisplay, reason);
  return quality;
});

function keepQuality(quality: QualityName): void {
  progress.graphicsQuality = quality;
  safeStorageSet(GRAPHICS_QUALITY_KEY, quality);
  ops.saveProgress();
}

/**
 * A desktop starts one step above the general default, once: who then chooses
 * medium keeps it. Without a graphics card it starts where it can play.
 */
on("starting", () => {
  if (safeStorageGet(QUALITY_DEFAULT_KEY) === "1") return;
  safeStorageSet(QUALITY_DEFAULT_KEY, "1");
  const quality = ops.getGraphicsQuality();
  const isUnchosen = !runtimeProfile.isMobile && quality === "medium";
  keepQuality(isUnchosen ? (drawsInSoftware() ? "low" : "high") : quality);
});

define("getQualityPreset", () => GRAPHICS_QUALITY_PRESETS[ops.getGraphicsQuality()]);

/** One of three numbers, by quality. */
export function getQualityNumber(low: number, medium: number, high: number): number {
  const quality = ops.getGraphicsQuality();
  if (quality === "low") return low;
  return quality === "high" ? high : medium;
}

/** Applies the present quality to the renderer and the scene. */
export function applyRendererQuality(): void {
  const { renderer, scene } = stage;
  if (!renderer) return;
  const preset = ops.getQualityPreset();
  refitCanvas();
  renderer.shadowMap.enabled = preset.shadows;
  scene.traverse((node) => {
    if (node instanceof DirectionalLight) applyShadowQuality(node, preset);
  });
  emit("qualityChanged");
}

/**
 * Shadows go on and off with their lights alone. Meshes keep their own marks,
 * so that shadows come back with the quality.
 */
function applyShadowQuality(light: DirectionalLight, { shadows, shadowMapSize }: QualityPreset): void {
  light.userData.castsShadow ??= light.castShadow;
  light.castShadow = shadows && light.userData.castsShadow;
  const { shadow } = light;
  if (shadow.mapSize.x === shadowMapSize) return;
  shadow.mapSize.set(shadowMapSize, shadowMapSize);
  shadow.map?.dispose();
  shadow.map = null;
}

let frames = 0;
on("frameStart", () => {
  frames += 1;
});

/** Whether this frame moves the scenery. */
export function shouldUpdateVisualLayer(step: number = ops.getQualityPreset().visualUpdateStep): boolean {
  return step <= 1 || frames % step === 0;
}

/** The small ambient effects run on every second frame that moves the scenery. */
let polishCalls = 0;
wrap("updateVisualPolishFX", "quality", (next) => (now) => {
  polishCalls += 1;
  if (polishCalls % 2 === 0) next(now);
});

exposeToConsole({ getQualityNumber, shouldUpdateVisualLayer, applyRendererQuality });
