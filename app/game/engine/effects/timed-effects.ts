/**
 * Timers and animated effects for abilities and carrier systems. They run on simulation time, which stops behind the
 * menu and at a checkpoint, and are all cancelled when the run ends.
 */
import { SIMULATION_STEP_MS, stepFraction } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { uploadLights } from "./light-shapes";

interface Timer {
  at: number;
  callback(): void;
}

interface Effect {
  startedAt: number;
  duration: number;
  /** Draws the effect for one frame; `t` goes from 0 to 1. */
  draw(t: number): void;
  onEnd?(): void;
}

/** Simulation time in ms, and the interpolated time of the last drawn frame. */
let time = 0;
let drawnTime = 0;
let timers: Timer[] = [];
let effects: Effect[] = [];

/** The effects' time in ms, for animations that rotate or flicker. */
export const effectTime = () => drawnTime;

/** Calls back after `delay` ms. */
export function schedule(delay: number, callback: () => void): void {
  timers.push({ at: time + delay, callback });
}

/** Calls back with the next step, and then every `interval` ms until `duration` ms have passed. */
export function repeat(interval: number, duration: number, callback: () => void): void {
  const endsAt = time + duration;
  const again = () => {
    if (time >= endsAt) return;
    schedule(interval, again);
    callback();
  };
  schedule(0, again);
}

/** Calls `draw` in every frame for `duration` ms, with `t` from 0 to 1, then `onEnd`. */
export function startEffect(duration: number, draw: (t: number) => void, onEnd?: () => void): void {
  effects.push({ startedAt: time, duration, draw, onEnd });
}

/** The number of running effects. */
export const activeEffects = () => effects.length;

function runTimer({ callback }: Timer): void {
  try {
    callback();
  } catch (error) {
    console.warn("A timed effect failed:", error);
  }
}

on(
  "runStep",
  () => {
    time += SIMULATION_STEP_MS;
    // A callback may add to the lists, or end the run and clear them.
    for (let i = timers.length - 1; i >= 0; i--) {
      const timer = timers[i];
      if (!timer || timer.at > time) continue;
      timers.splice(i, 1);
      runTimer(timer);
    }
    for (let i = effects.length - 1; i >= 0; i--) {
      const effect = effects[i];
      if (!effect || time - effect.startedAt < effect.duration) continue;
      effects.splice(i, 1);
      effect.onEnd?.();
    }
  },
  { order: "first" },
);

// Last, because this also uploads the light shapes that other listeners draw for this frame.
on(
  "draw",
  () => {
    drawnTime = Math.max(drawnTime, time - (1 - stepFraction()) * SIMULATION_STEP_MS);
    for (const { draw, startedAt, duration } of effects) {
      draw(Math.min(1, Math.max(0, (drawnTime - startedAt) / duration)));
    }
    uploadLights(drawnTime);
  },
  { order: "last" },
);

function clear(): void {
  timers = [];
  effects = [];
}

// Others may still add effects when they reset.
on("fieldCleared", clear, { order: "last" });
on(
  "runEnded",
  () => {
    clear();
  },
  { order: "first" },
);
