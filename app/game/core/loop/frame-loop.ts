/**
 * The main loop. Each animation frame runs as many fixed simulation steps as fit into the time since the last frame,
 * then renders the scene.
 */

import { runtimeProfile } from "../browser/runtime-profile";
import { resizeCanvasIfNeeded } from "../browser/viewport";
import { exposeToConsole } from "../console-names";
import { inOrder } from "../contained";
import { emit } from "../moments";
import { defineLoop, ops } from "../operations";
import { services } from "../services";
import { run } from "../state/run";
import { isContextLost, stage } from "../state/stage";
import { clock } from "./clock";

/** Length of one simulation step, in ms. */
export const SIMULATION_STEP_MS = 1000 / 60;
/** Steps per frame. If the page falls further behind, the game slows down instead of catching up. */
const MAX_SIMULATION_STEPS = 4;
const MAX_FRAME_MS = 100;
const MAX_HIT_STOP_MS = 220;
/** Minimum time between two minor hit stops. */
const SMALL_HIT_STOP_GAP_MS = 220;
const HUD_INTERVAL_MS = 100;

declare module "../operations" {
  interface Operations {
    /** Runs one frame. */
    animate(now: number): void;
    /** Runs one simulation step. simulation-step.ts lists what it does. */
    runSimulationStep(now: number): void;
    /** Renders the scene. */
    drawScene(now: number): void;
  }
}

const loop = {
  /** Id of the requested animation frame. There is never more than one. */
  nextFrame: 0,
  /** Time of the previous frame, or 0 if there was none. */
  lastAnimationTime: 0,
  /** Time in ms that no simulation step has used yet. */
  simulationAccumulator: 0,
  hitStopUntil: 0,
  lastSmallHitStopAt: 0,
  lastLeaseTickAt: 0,
  lastHudUpdateAt: 0,
  lastRendererRenderAt: 0,
  /** Steps since the page was loaded. */
  steps: 0,
};

export function countStep(): void {
  loop.steps++;
}

/** The number of simulation steps since the page was loaded. */
export function simulationSteps(): number {
  return loop.steps;
}

/** How far the current time is between two simulation steps, 0 to 1. For interpolating positions. */
export function stepFraction(): number {
  return loop.simulationAccumulator / SIMULATION_STEP_MS;
}

/** What happens in each frame, in this order. */
const doFrame = inOrder({
  checkPlayPermission,
  startFrame: (now, frameScale) => emit("frameStart", now, frameScale),
  smoothAim,
  runDueSteps,
  updateHud,
  endFrame: (now, frameScale) => emit("frame", now, frameScale),
  draw,
});

defineLoop("animate", (now) => {
  requestNextFrame();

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

  doFrame(now, frameScale);
});

function updateHud(now: number): void {
  if (!run.gameRunning || now - loop.lastHudUpdateAt < HUD_INTERVAL_MS) return;
  loop.lastHudUpdateAt = now;
  ops.updateHud();
}

function draw(now: number): void {
  if (isContextLost() || (!resizeCanvasIfNeeded() && !isDrawDue(now))) return;
  loop.lastRendererRenderAt = now;
  ops.drawScene(now);
}

/** Requests the next frame. A layer that skips a frame must call this itself. */
export function requestNextFrame(): void {
  cancelAnimationFrame(loop.nextFrame);
  loop.nextFrame = requestAnimationFrame((timestamp) => ops.animate(clock.frameTime(timestamp)));
}

/** Forgets the time since the last frame, for example when the player returns to the tab. */
export function restartFrameClock(): void {
  loop.lastAnimationTime = loop.simulationAccumulator = 0;
}

/** Ends the run if this page may no longer fly. */
function checkPlayPermission(now: number): void {
  if (!run.gameRunning) return;
  const account = services.virizaOnlineProfile;
  if (now - loop.lastLeaseTickAt > 1000) {
    loop.lastLeaseTickAt = now;
    account?.tickLease();
  }
  if (account && !account.canPlay()) account.endRun();
}

/** For the console: moves the smoothed aim point 9.5 % of the way to the pointer in the time of one step. */
function smoothAim(_now: number, frameScale: number): void {
  if (!run.aimTarget || !run.smoothedAimTarget) return;
  run.smoothedAimTarget.lerp(run.aimTarget, 1 - (1 - 0.095) ** frameScale);
  run.mouse.x = run.smoothedAimTarget.x;
  run.mouse.y = run.smoothedAimTarget.z;
}

/** All steps of a frame see the frame's time. */
function runStep(now: number): void {
  clock.duringStep(() => ops.runSimulationStep(now));
}

function runDueSteps(now: number): void {
  if (now < loop.hitStopUntil) loop.simulationAccumulator = 0;
  let steps = 0;
  // The tolerance keeps rounding errors from delaying a step to the next frame.
  while (loop.simulationAccumulator >= SIMULATION_STEP_MS - 1e-6 && steps < MAX_SIMULATION_STEPS) {
    runStep(now);
    loop.simulationAccumulator = Math.max(0, loop.simulationAccumulator - SIMULATION_STEP_MS);
    steps++;
  }
  if (steps === MAX_SIMULATION_STEPS) loop.simulationAccumulator = 0;
}

/** Phones render at the frame rate of the quality preset, other devices in every frame. */
function isDrawDue(now: number): boolean {
  if (now === loop.lastRendererRenderAt) return false;
  if (!runtimeProfile.isPhone || loop.lastRendererRenderAt === 0) return true;
  const interval = 1000 / (ops.getQualityPreset().targetFps || 60);
  // Timestamps of frames can be slightly early.
  return now - loop.lastRendererRenderAt >= interval - 0.75;
}

defineLoop("drawScene", (now) => {
  emit("draw", now);
  stage.renderer.render(stage.scene, stage.camera);
});

/**
 * Freezes the simulation for a moment to give a hit more weight. A minor hit stop is ignored if there was one just
 * before.
 */
export function triggerHitStop(ms: number, major = false): void {
  const now = clock.now();
  if (!major) {
    if (loop.lastSmallHitStopAt && now - loop.lastSmallHitStopAt < SMALL_HIT_STOP_GAP_MS) return;
    loop.lastSmallHitStopAt = now;
  }
  loop.hitStopUntil = Math.max(loop.hitStopUntil, now + Math.min(MAX_HIT_STOP_MS, Math.max(0, ms)));
}

/** Runs simulation steps immediately, and moves the clock forward with each. For tests and the console. */
export function advance(steps: number): void {
  for (let i = 0; i < steps; i++) {
    clock.skip(SIMULATION_STEP_MS);
    runStep(clock.now());
  }
  // Otherwise the next frame would run these steps again.
  loop.lastAnimationTime = clock.now();
}

exposeToConsole({ triggerHitStop });
