/**
 * What a pilot has done over all runs. The totals are part of the record and only grow; achievements and missions are
 * told from them. What happens in one room alone is counted there, through the service.
 */

import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isPlainRecord } from "../record/plain-values";

/** What lasts of all runs. Each room adds what it keeps there. */
export interface LiveProgressRecord {
  /** By counter: a number that is never below 0. */
  stats: Record<string, number>;
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    live?: LiveProgressRecord;
  }
}

const lifetimeCounters = {
  version: "1.3.1",
  /** Adds to a counter, and tells it at once in the window event `viriza-live-count`. */
  count(key: string, n = 1): void {
    if (!key || !(n > 0)) return;
    const { stats } = live();
    const total = get(key) + n;
    stats[key] = total;
    ops.requestProgressSave();
    window.dispatchEvent(new CustomEvent("viriza-live-count", { detail: { key, n, total } }));
  },
  get,
  live,
};

declare module "../../core/services" {
  interface Services {
    virizaLive: typeof lifetimeCounters;
  }
}

publish("virizaLive", lifetimeCounters);

/** The record may have been replaced since it was asked for last. */
export function live(): LiveProgressRecord {
  if (!isPlainRecord(progress.live)) progress.live = { stats: {} };
  const record = progress.live as LiveProgressRecord;
  if (!isPlainRecord(record.stats)) record.stats = {};
  return record;
}

export function get(key: string): number {
  return Math.max(0, Number(live().stats[key]) || 0);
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
  // A mode may end the run with its sector.
  const isCleared = run.levelPauseUntil !== 0 || !run.gameRunning;
  if (!wasCleared && isCleared && !run.tutorialMode) count("sectors");
});

on("runStarted", () => {
  count("runs");
});

on("dashed", () => {
  count("dashes");
});

/** The longest combo of all runs is a height, not a count. */
on("comboRaised", () => {
  const { stats } = live();
  if (run.bestCombo > get("combo")) stats.combo = run.bestCombo;
});
