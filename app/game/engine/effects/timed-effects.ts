/**
 * What an ability or the carrier has begun and what still comes of it. Its time goes with the steps of the run and stands
 * behind the menu and at a checkpoint: what is on its way then arrives afterwards. All of it ends with the run at the latest.
 */
import { SIMULATION_STEP_MS, stepFraction } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { showLights } from "./lights";

interface Job {
  at: number;
  act(): void;
}

interface Effect {
  startedAt: number;
  duration: number;
  /** Writes the effect into the picture; `t` goes from 0 to 1. */
  draw(t: number): void;
  end?(): void;
}

/** Milliseconds. */
let time = 0;
let drawnTime = 0;
let jobs: Job[] = [];
let effects: Effect[] = [];

/** The present time for what turns or flickers, in ms. */
export const effectTime = () => drawnTime;

export function schedule(delay: number, act: () => void): void {
  jobs.push({ at: time + delay, act });
}

/** Does something at once with the next step, and then every so many ms until the time is over. */
export function repeat(interval: number, duration: number, act: () => void): void {
  const endsAt = time + duration;
  const again = () => {
    if (time >= endsAt) return;
    schedule(interval, again);
    act();
  };
  schedule(0, again);
}

/** Shows something for so many ms, and then does what comes of it. */
export function fx(duration: number, draw: (t: number) => void, end?: () => void): void {
  effects.push({ startedAt: time, duration, draw, end });
}

/** The number of live effects. */
export const activeEffects = () => effects.length;

function doJob({ act }: Job): void {
  try {
    act();
  } catch (error) {
    console.warn("A timed effect failed:", error);
  }
}

on("runStep", () => {
  time += SIMULATION_STEP_MS;
  // What is due may add to the lists, or end the run and empty them.
  for (let i = jobs.length - 1; i >= 0; i--) {
    const job = jobs[i];
    if (!job || job.at > time) continue;
    jobs.splice(i, 1);
    doJob(job);
  }
  for (let i = effects.length - 1; i >= 0; i--) {
    const effect = effects[i];
    if (!effect || time - effect.startedAt < effect.duration) continue;
    effects.splice(i, 1);
    effect.end?.();
  }
});

/** Everything is in the place where it will be drawn. Layers further out write their own light into the same picture. */
on("draw", () => {
  drawnTime = Math.max(drawnTime, time - (1 - stepFraction()) * SIMULATION_STEP_MS);
  for (const { draw, startedAt, duration } of effects) {
    draw(Math.min(1, Math.max(0, (drawnTime - startedAt) / duration)));
  }
  showLights(drawnTime);
});

function clear(): void {
  jobs = [];
  effects = [];
}

on("fieldCleared", clear);
on("runEnded", () => {
  clear();
});
