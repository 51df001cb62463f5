/**
 * The heartbeat of the page: one display frame after another, and inside them
 * the simulation in fixed steps. Everything in a step sees the frame's time;
 * nothing in the game reads a clock of its own.
 */

import { runtimeProfile } from "../browser/runtime-profile";
import { fitCanvas } from "../browser/viewport";
import { exposeToConsole } from "../console-names";
import { emit } from "../moments";
import { define, ops } from "../operations";
import { services } from "../services";
import { run } from "../state/run";
import { stage } from "../state/stage";
import { clock } from "./clock";

/** Length of one simulation step, in ms. */
export const SIMULATION_STEP_MS = 1000 / 60;
/** Most steps in one frame; a longer backlog is dropped, not caught up. */
const MAX_SIMULATION_STEPS = 4;
const MAX_FRAME_MS = 100;
const MAX_HIT_STOP_MS = 220;
/** Minor hit-stops closer together than this are ignored. */
const SMALL_HIT_STOP_GAP_MS = 220;
const HUD_INTERVAL_MS = 100;

declare module "../operations" {
  interface Operations {
    /** One display frame at the time `now`. */
    animate(now: number): void;
    /** One fixed step of the simulation at the time `now`. */
    runSimulationStep(now: number): void;
    /** Draws the scene. */
    drawScene(now: number): void;
  }
}

const loop = {
  /** The request for the next frame; there is never more than one. */
  nextFrame: 0,
  /** Time of the previous frame; 0 = there was none. */
  lastAnimationTime: 0,
  /** Frame time not yet turned into steps. */
  simulationAccumulator: 0,
  hitStopUntil: 0,
  lastSmallHitStopAt: 0,
  lastLeaseTickAt: 0,
  lastHudUpdateAt: 0,
  lastRendererRenderAt: 0,
  /** Steps since the page was opened. */
  steps: 0,
};

export function countStep(): void {
  loop.steps++;
}

/** How many simulation steps have run since the page was opened. */
export function simulationSteps(): number {
  return loop.steps;
}

/** The share of a step that has passed since the last one, for drawing between steps. */
export function stepFraction(): number {
  return loop.simulationAccumulator / SIMULATION_STEP_MS;
}

define("animate", (now) => {
  // Asked for first, so that a failure later in this frame costs only this frame.
  requestNextFrame();
  checkPlayPermission(now);

  const frameTime =
    loop.lastAnimationTime === 0
      ? SIMULATION_STEP_MS
      : Math.min(MAX_FRAME_MS, Math.max(0, now - loop.lastAnimationTime));
  loop.lastAnimationTime = now;
  const frameScale = frameTime / SIMULATION_STEP_MS;
  loop.simulationAccumulator = Math.min(
    loop.simulationAccumulator + frameTime,
    MAX_SIMULATION_STEPS * SIMULATION_STEP_MS,
  );

  emit("frameStart", now, frameScale);
  smoothAim(frameScale);
  runDueSteps(now);

  if (run.gameRunning && now - loop.lastHudUpdateAt >= HUD_INTERVAL_MS) {
    loop.lastHudUpdateAt = now;
    ops.updateHud();
  }
  emit("frame", now, frameScale);
  if (fitCanvas() || isDrawDue(now)) {
    loop.lastRendererRenderAt = now;
    ops.drawScene(now);
  }
});

/** Asks for the next frame; a layer that leaves one out calls it in place of the frame. */
export function requestNextFrame(): void {
  cancelAnimationFrame(loop.nextFrame);
  loop.nextFrame = requestAnimationFrame((timestamp) => ops.animate(clock.frameTime(timestamp)));
}

/** Lets the next frame follow on from nothing, as after a time away from the page. */
export function restartFrameClock(): void {
  loop.lastAnimationTime = loop.simulationAccumulator = 0;
}

/** The run goes on only while this device may play. */
function checkPlayPermission(now: number): void {
  if (!run.gameRunning) return;
  const account = services.virizaOnlineProfile;
  if (now - loop.lastLeaseTickAt > 1000) {
    loop.lastLeaseTickAt = now;
    account?.tickLease();
  }
  if (account && !account.canPlay()) {
    account.stop();
    run.gameRunning = false;
  }
}

/** The drawn aim follows the pointer by 9.5 % per step's length of time. */
function smoothAim(frameScale: number): void {
  if (!run.aimTarget || !run.smoothedAimTarget) return;
  run.smoothedAimTarget.lerp(run.aimTarget, 1 - (1 - 0.095) ** frameScale);
  run.mouse.x = run.smoothedAimTarget.x;
  run.mouse.y = run.smoothedAimTarget.z;
}

function runStep(now: number): void {
  clock.duringStep(() => ops.runSimulationStep(now));
}

function runDueSteps(now: number): void {
  if (now < loop.hitStopUntil) loop.simulationAccumulator = 0;
  let steps = 0;
  // A hair of slack keeps rounding from costing an even frame its step.
  while (loop.simulationAccumulator >= SIMULATION_STEP_MS - 1e-6 && steps < MAX_SIMULATION_STEPS) {
    runStep(now);
    loop.simulationAccumulator = Math.max(0, loop.simulationAccumulator - SIMULATION_STEP_MS);
    steps++;
  }
  if (steps === MAX_SIMULATION_STEPS) loop.simulationAccumulator = 0;
}

/** Phones draw at their preset's rate; all others at every frame in which time has passed. */
function isDrawDue(now: number): boolean {
  if (now === loop.lastRendererRenderAt) return false;
  if (!runtimeProfile.isPhone || loop.lastRendererRenderAt === 0) return true;
  const interval = 1000 / (ops.getQualityPreset().targetFps || 60);
  // The slack draws an on-time frame whose timestamp came a little early.
  return now - loop.lastRendererRenderAt >= interval - 0.75;
}

define("drawScene", (now) => {
  emit("draw", now);
  stage.renderer.render(stage.scene, stage.camera);
});

/** Freezes the simulation for a moment while drawing goes on; a minor stop gives way to a recent one. */
export function triggerHitStop(ms: number, major = false): void {
  const now = clock.now();
  if (!major) {
    if (loop.lastSmallHitStopAt && now - loop.lastSmallHitStopAt < SMALL_HIT_STOP_GAP_MS) return;
    loop.lastSmallHitStopAt = now;
  }
  loop.hitStopUntil = Math.max(loop.hitStopUntil, now + Math.min(MAX_HIT_STOP_MS, Math.max(0, ms)));
}

/** Runs simulation steps at once, the clock rising by one step's length for each. */
export function advance(steps: number): void {
  for (let i = 0; i < steps; i++) {
    clock.skip(SIMULATION_STEP_MS);
    runStep(clock.now());
  }
  // The next frame continues from here instead of catching up.
  loop.lastAnimationTime = clock.now();
}

exposeToConsole({ triggerHitStop });
