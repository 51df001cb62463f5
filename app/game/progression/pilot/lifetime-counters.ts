/**
 * The pilot's lifetime counters: meteors, waves, runs and so on. They are saved in the pilot's record and only grow.
 * Achievements and weekly missions are based on them. Other modules add to them by
 * `services.virizaLive?.count("salvos")`.
 */

import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isPlainRecord } from "../record/plain-values";

/** The part of the pilot's record that covers the whole career. Other modules declare their own fields in it. */
export interface LiveProgressRecord {
  /** Value by counter. */
  stats: Record<string, number>;
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    live?: LiveProgressRecord;
  }
}

const lifetimeCounters = {
  version: "1.3.1",
  /** Adds to a counter and dispatches the window event `viriza-live-count`. */
  count(key: string, n = 1): void {
    if (!key || !(n > 0)) return;
    const { stats } = careerRecord();
    const total = getCounter(key) + n;
    stats[key] = total;
    ops.requestProgressSave();
    window.dispatchEvent(new CustomEvent("viriza-live-count", { detail: { key, n, total } }));
  },
  get: getCounter,
  live: careerRecord,
};

declare module "../../core/services" {
  interface Services {
    virizaLive: typeof lifetimeCounters;
  }
}

publish("virizaLive", lifetimeCounters);

/** Don't keep the result: a sync may replace the record at any time. */
export function careerRecord(): LiveProgressRecord {
  if (!isPlainRecord(progress.live)) progress.live = { stats: {} };
  const record = progress.live as LiveProgressRecord;
  if (!isPlainRecord(record.stats)) record.stats = {};
  return record;
}

export function getCounter(key: string): number {
  return Math.max(0, Number(careerRecord().stats[key]) || 0);
}

const { count } = lifetimeCounters;

on("meteorDestroyed", (_meteor, ending) => {
  if (ending === "shot") count("meteors");
});

on("enemyDestroyed", (enemy, ending) => {
  if (ending === "shot") count(enemy.isBoss ? "bosses" : enemy.__elite ? "elites" : "raiders");
});

on("waveCleared", () => {
  if (!run.tutorialMode) count("waves");
});

wrap("completeLevel", "lifetime-counters", (next) => (now) => {
  const wasCleared = run.levelPauseUntil !== 0;
  next(now);
  // A daily run ends with its sector.
  const isCleared = run.levelPauseUntil !== 0 || !run.gameRunning;
  if (!wasCleared && isCleared && !run.tutorialMode) count("sectors");
});

on("runStarted", () => count("runs"));
on("dashed", () => count("dashes"));

// This one is a maximum, not a count.
on("comboRaised", () => {
  const { stats } = careerRecord();
  if (run.bestCombo > getCounter("combo")) stats.combo = run.bestCombo;
});
