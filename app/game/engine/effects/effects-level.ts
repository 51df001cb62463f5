/**
 * How much the effects may cost: 2 full, 1 fewer, 0 minimal. A machine that draws
 * too slowly in play goes down a level and draws in low quality, and comes back
 * when it runs smoothly. The pilot's own choice of quality stays as it was.
 */

import { safeStorageGet, safeStorageRemove, safeStorageSet } from "../../core/browser/storage";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { comfort } from "../../core/state/settings";
import { isTraining } from "../../core/state/training";
import { applyRendererQuality } from "../scene/quality";
import { frameWatches } from "./frame-budget";
import { EffectsWatch } from "./frame-rate-watchers";

type Level = 0 | 1 | 2;

const LEVEL_KEY = "virizaFxLevel";
/** Holds the pilot's quality while the game draws in low in its place. */
const REDUCED_KEY = "virizaFxPrevQuality";

const clampLevel = (value: unknown): Level => Math.min(2, Math.max(0, Math.trunc(Number(value)))) as Level;

let automatic: Level = 2;
let isQualityReduced = false;
let wasReduced = false;

const watch = new EffectsWatch();
frameWatches.push(watch);

on("starting", () => {
  const level = safeStorageGet(LEVEL_KEY);
  if (level !== null && !Number.isNaN(Number(level))) automatic = clampLevel(level);
  isQualityReduced = Boolean(safeStorageGet(REDUCED_KEY));
});

/** The level that holds: the pilot's choice, else the automatic one. */
export function effectsLevel(): Level {
  if (comfort.effects === "auto") return automatic;
  return comfort.effects === "full" ? 2 : 0;
}

function setLevel(value: number): void {
  const level = clampLevel(value);
  if (level === automatic) return;
  const isLower = level < automatic;
  automatic = level;
  safeStorageSet(LEVEL_KEY, String(level));
  watch.forget();
  if (isLower) {
    wasReduced = true;
    reduceQuality();
    notify(level === 0 ? "Performance mode: minimal effects" : "Performance mode: fewer effects");
  } else if (level === 2) {
    restoreQuality();
  }
}

function reduceQuality(): void {
  const quality = ops.getGraphicsQuality();
  if (quality === "low") return;
  isQualityReduced = true;
  safeStorageSet(REDUCED_KEY, quality);
  applyRendererQuality();
}

function restoreQuality(): void {
  if (!isQualityReduced) return;
  isQualityReduced = false;
  safeStorageRemove(REDUCED_KEY);
  applyRendererQuality();
}

wrap("getGraphicsQuality", "effects-level", (next) => () => (isQualityReduced ? "low" : next()));

/** A pilot who picks a quality gets it. Only changes that nobody picked give a reason. */
wrap("setGraphicsQuality", "effects-level", (next) => (value, reason) => {
  if (!reason) restoreQuality();
  return next(value, reason);
});

function notify(text: string): void {
  if (isTraining()) return;
  ops.showMegaToast(text, "", { id: "pgToast", ms: 3200 });
}

on("frame", (now) => {
  const isAutomatic = progress.autoQuality !== false;
  if (!isAutomatic) restoreQuality();
  const step = watch.frame(now, isPlaying() && !document.hidden, isAutomatic && comfort.effects === "auto");
  if (step === 0 || clampLevel(automatic + step) === automatic) return;
  setLevel(automatic + step);
  if (step > 0) notify("Smooth again: more effects");
});

on("runStarted", () => {
  wasReduced = effectsLevel() < 2;
  watch.forget();
});

declare module "../../core/services" {
  interface Services {
    virizaPerfGuard: {
      version: string;
      /** Effects: 2 full, 1 fewer, 0 minimal. Without this service they are full. */
      readonly level: 0 | 1 | 2;
      /** Whether the present run has at any time gone without full effects. */
      readonly wasReduced: boolean;
      set(level: number): void;
      readonly fps: number;
      toast(message: string): void;
    };
  }
}

publish("virizaPerfGuard", {
  version: "1.3.1",
  get level() {
    return effectsLevel();
  },
  get wasReduced() {
    return wasReduced;
  },
  set: setLevel,
  get fps() {
    return watch.fps;
  },
  toast: notify,
});
