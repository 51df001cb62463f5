/**
 * Keeps the frame rate up without a word: a desktop draws fewer pixels after
 * slow seconds and more after smooth ones, a phone goes down and up a tier of
 * caps, which it remembers.
 */

import { getViewportSize, runtimeProfile } from "../../core/browser/runtime-profile";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { refitCanvas } from "../../core/browser/viewport";
import { exposeToConsole } from "../../core/console-names";
import { requestNextFrame, restartFrameClock } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { define, ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { ANDROID_PERF_TIER_KEY } from "../../core/tables/constants";
import { applyRendererQuality } from "../scene/quality";
import { PictureWatch } from "./frame-rate-watchers";
import { FrameStatistics } from "./frame-statistics";
import { phonePreset, pixelRatioFor, readTier } from "./phone-tiers";

declare module "../../core/operations" {
  interface Operations {
    /** The pixel ratio to draw at. */
    getRenderPixelRatio(): number;
  }
}

export const statistics = new FrameStatistics();
export const pictureBudget = { scale: 1, tier: 0 };
const picture = new PictureWatch(pictureBudget);
/** Everyone who counts slow frames. The time away from the page says nothing about the machine. */
export const frameWatches: { forget(): void }[] = [picture];

on("starting", () => {
  pictureBudget.tier = readTier(safeStorageGet(ANDROID_PERF_TIER_KEY));
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) return;
    restartFrameClock();
    statistics.restart();
    lastPhoneFrameAt = 0;
    for (const watch of frameWatches) watch.forget();
  });
});

define("getRenderPixelRatio", () => {
  const display = {
    ...getViewportSize(),
    deviceRatio: window.devicePixelRatio,
    isPhone: runtimeProfile.isPhone,
  };
  return pixelRatioFor(display, ops.getGraphicsQuality(), ops.getQualityPreset().pixelRatio, pictureBudget);
});

wrap("getQualityPreset", "frame-budget", (next) => () => {
  const preset = next();
  return runtimeProfile.isPhone ? phonePreset(preset, pictureBudget.tier) : preset;
});

/** Counts one frame, and acts on a second of slow or smooth ones. */
export function trackPerformance(now: number): void {
  if (!statistics.frame(now)) return;
  const window = { now, p95: statistics.p95, fps: statistics.average };
  if (!picture.judge(window, runtimeProfile.isPhone, progress.autoQuality !== false)) return;
  if (runtimeProfile.isPhone) {
    safeStorageSet(ANDROID_PERF_TIER_KEY, String(pictureBudget.tier));
    applyRendererQuality();
  } else {
    refitCanvas();
  }
}

/** Phones with faster screens still run 60 frames a second; a hair less than a frame's length counts as one. */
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
