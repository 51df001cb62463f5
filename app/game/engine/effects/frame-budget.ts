/**
 * Adaptive rendering. Desktops lower the render resolution when frames are slow and raise it again when they are
 * smooth. Phones switch between tiers of limits instead; the tier is stored.
 */

import { getViewportSize, runtimeProfile } from "../../core/browser/runtime-profile";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { requestCanvasResize } from "../../core/browser/viewport";
import { exposeToConsole } from "../../core/console-names";
import { requestNextFrame, restartFrameClock } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { define, ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { ANDROID_PERF_TIER_KEY } from "../../core/tables/constants";
import { applyRendererQuality } from "../scene/quality";
import { ResolutionMonitor } from "./frame-rate-monitors";
import { FrameStatistics } from "./frame-statistics";
import { phonePreset, pixelRatioFor, readTier } from "./phone-tiers";

declare module "../../core/operations" {
  interface Operations {
    /** The pixel ratio to draw at. */
    getRenderPixelRatio(): number;
  }
}

export const frameStatistics = new FrameStatistics();
export const renderBudget = { scale: 1, tier: 0 };
const monitor = new ResolutionMonitor(renderBudget);
/** All frame rate monitors. They are reset when the page becomes visible again, since hidden pages get no frames. */
export const frameRateMonitors: { reset(): void }[] = [monitor];

on("starting", () => {
  renderBudget.tier = readTier(safeStorageGet(ANDROID_PERF_TIER_KEY));
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) return;
    restartFrameClock();
    frameStatistics.restart();
    lastPhoneFrameAt = 0;
    for (const each of frameRateMonitors) each.reset();
  });
});

define("getRenderPixelRatio", () => {
  const display = {
    ...getViewportSize(),
    deviceRatio: window.devicePixelRatio,
    isPhone: runtimeProfile.isPhone,
  };
  return pixelRatioFor(display, ops.getGraphicsQuality(), ops.getQualityPreset().pixelRatio, renderBudget);
});

wrap("getQualityPreset", "frame-budget", (next) => () => {
  const preset = next();
  return runtimeProfile.isPhone ? phonePreset(preset, renderBudget.tier) : preset;
});

/** Records a frame and adapts the render budget once per second. */
export function trackPerformance(now: number): void {
  if (!frameStatistics.addFrame(now)) return;
  const window = { now, p95: frameStatistics.p95, fps: frameStatistics.average };
  if (!monitor.update(window, runtimeProfile.isPhone, progress.autoQuality !== false)) return;
  if (runtimeProfile.isPhone) {
    safeStorageSet(ANDROID_PERF_TIER_KEY, String(renderBudget.tier));
    applyRendererQuality({ keepShaders: true }); // they are the same in all tiers
  } else {
    requestCanvasResize();
  }
}

/** Caps phones with fast screens at 60 frames per second. The tolerance absorbs timestamp jitter. */
const PHONE_FRAME_MS = 1000 / 60 - 0.5;
let lastPhoneFrameAt = 0;

wrap("animate", "frame-budget", (next) => (now) => {
  if (runtimeProfile.isPhone) {
    if (now - lastPhoneFrameAt < PHONE_FRAME_MS) {
      requestNextFrame();
      return;
    }
    lastPhoneFrameAt = now;
  }
  next(now);
});

exposeToConsole({ trackPerformance });
