/**
 * The effects level: 2 full, 1 fewer, 0 minimal. When the frame rate drops during play, the level goes down and the
 * game renders in low quality; it recovers when the frame rate does. The player's stored quality setting is not
 * touched.
 */

import { safeStorageGet, safeStorageRemove, safeStorageSet } from "../../core/browser/storage";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { comfort } from "../../core/state/settings";
import { isTraining } from "../../core/state/training";
import { applyRendererQuality } from "../scene/quality";
import { frameRateMonitors } from "./frame-budget";
import { EffectsMonitor } from "./frame-rate-monitors";

type Level = 0 | 1 | 2;

const LEVEL_KEY = "virizaFxLevel";
/** Set while the game renders in low quality instead of the player's choice, which it stores. */
const REDUCED_KEY = "virizaFxPrevQuality";

const clampLevel = (value: unknown): Level => Math.min(2, Math.max(0, Math.trunc(Number(value)))) as Level;

let autoLevel: Level = 2;
let isQualityReduced = false;
let wasReduced = false;

const monitor = new EffectsMonitor();
frameRateMonitors.push(monitor);

on("starting", () => {
  const level = safeStorageGet(LEVEL_KEY);
  if (level !== null && !Number.isNaN(Number(level))) autoLevel = clampLevel(level);
  isQualityReduced = Boolean(safeStorageGet(REDUCED_KEY));
});

/** The current level: the player's setting, or the automatic level if that is set to "auto". */
export function effectsLevel(): Level {
  if (comfort.effects === "auto") return autoLevel;
  return comfort.effects === "full" ? 2 : 0;
}

function setLevel(value: number): void {
  const level = clampLevel(value);
  if (level === autoLevel) return;
  const isLower = level < autoLevel;
  autoLevel = level;
  safeStorageSet(LEVEL_KEY, String(level));
  monitor.reset();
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
  applyRendererQuality({ keepShaders: run.gameRunning });
}

function restoreQuality(): void {
  if (!isQualityReduced) return;
  isQualityReduced = false;
  safeStorageRemove(REDUCED_KEY);
  applyRendererQuality({ keepShaders: run.gameRunning });
}

wrap("getGraphicsQuality", "effects-level", (next) => () => (isQualityReduced ? "low" : next()));

/** When the player picks a quality, it applies at once. Only automatic changes pass a reason. */
wrap("setGraphicsQuality", "effects-level", (next) => (value, reason) => {
  if (!reason) restoreQuality();
  return next(value, reason);
});

function notify(text: string): void {
  if (isTraining()) return;
  ops.showMegaToast(text, "", { id: "pgToast", ms: 3200 });
}

const isAutomatic = () => progress.autoQuality !== false && comfort.effects === "auto";

on("frame", (now) => {
  if (progress.autoQuality === false) restoreQuality();
  const step = monitor.addFrame(now, isPlaying() && !document.hidden, isAutomatic());
  if (step === 0 || clampLevel(autoLevel + step) === autoLevel) return;
  setLevel(autoLevel + step);
  if (step > 0) notify("Smooth again: more effects");
});

on("runStarted", () => {
  wasReduced = effectsLevel() < 2;
  monitor.reset();
});

declare module "../../core/services" {
  interface Services {
    virizaPerfGuard: {
      version: string;
      /** 2 full, 1 fewer, 0 minimal effects. */
      readonly level: 0 | 1 | 2;
      /** Whether the effects were reduced at any time during this run. */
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
    return monitor.fps;
  },
  toast: notify,
});
