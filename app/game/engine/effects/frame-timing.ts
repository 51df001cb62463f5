/** Measures how long simulation steps and rendering take, for the frame rate panel, diagnostics and the benchmark. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { roundTo } from "../../core/tables";
import { frameStatistics, renderBudget } from "./frame-budget";
import { liveParticles } from "./particles";

/**
 * Both values are rounded to hundredths and are 0 until something has been measured.
 */
export interface Timing {
  averageMs: number;
  maxMs: number;
}

interface FrameStatisticsService {
  version: string;
  /**
   * `hitchesOver33Ms` is the running total, while `lastWindowHitches` covers only the last
   * complete window.
   */
  snapshot(): {
    averageFps: number;
    frameTimeP95Ms: number;
    frameTimeP99Ms: number;
    hitchesOver33Ms: number;
    lastWindowHitches: number;
    adaptiveRenderScale: number;
  };
}

interface FrameDiagnosticsService {
  version: string;
  snapshot(): {
    version: string;
    platform: "android" | "desktop" | "browser";
    simulation: Timing;
    render: Timing;
    renderer: { drawCalls: number; triangles: number } | null;
    activeCounts: Record<"enemies" | "meteors" | "projectiles" | "enemyProjectiles" | "particles", number>;
  };
}

declare module "../../core/services" {
  interface Services {
    VirizaPerformanceV59: FrameStatisticsService;
    VirizaPerformanceV60: FrameDiagnosticsService;
  }
}

/** The last 120 durations, in ms. */
class Durations {
  private readonly values = new Float64Array(120);
  private count = 0;

  add(ms: number): void {
    // The count keeps growing and its remainder picks the slot, so the 121st duration overwrites
    // the first. The order in the array gets lost, which matters neither to an average nor to a
    // maximum.
    this.values[this.count++ % this.values.length] = ms;
  }

  summary(): Timing {
    // Until 120 durations are in, the unused slots hold zeros that would pull the average down, so
    // only the filled part is read.
    const filled = this.values.subarray(0, Math.min(this.count, this.values.length));
    const sum = filled.reduce((total, ms) => total + ms, 0);
    // With no durations yet, the divisor 1 prevents 0/0 and the leading 0 keeps the maximum from
    // being -Infinity. Durations of 2, 4 and 9 ms give an average of 5 and a maximum of 9.
    return { averageMs: roundTo(sum / (filled.length || 1), 2), maxMs: roundTo(Math.max(0, ...filled), 2) };
  }
}

const steps = new Durations();
const renders = new Durations();

// Uses performance.now(), because tests stop the game's clock.
wrap("runSimulationStep", "frame-timing", (next) => (now) => {
  const start = performance.now();
  // A step that throws is still timed, and its error passes on to the caller.
  try {
    next(now);
  } finally {
    steps.add(performance.now() - start);
  }
});

// Covers the time spent inside the call; the graphics card may still be working on the commands
// afterwards. A call that throws adds no duration.
wrap("drawScene", "frame-timing", (next) => (now) => {
  const start = performance.now();
  next(now);
  renders.add(performance.now() - start);
});

const STATISTICS_VERSION = "v59-android-frame-sharpness";
const DIAGNOSTICS_VERSION = "v60-cpu-render-frame-diagnostics";

publish("VirizaPerformanceV59", {
  version: STATISTICS_VERSION,
  // The values are read at each call, so a caller that wants current numbers has to ask again.
  snapshot: () => ({
    averageFps: Math.round(frameStatistics.average),
    frameTimeP95Ms: roundTo(frameStatistics.p95, 1),
    frameTimeP99Ms: roundTo(frameStatistics.p99, 1),
    hitchesOver33Ms: frameStatistics.totalHitches,
    lastWindowHitches: frameStatistics.lastHitches,
    adaptiveRenderScale: roundTo(renderBudget.scale, 2),
  }),
});

/** Simulation and render times, draw calls and object counts. */
export const diagnostics: FrameDiagnosticsService = {
  version: DIAGNOSTICS_VERSION,
  // Android is tested first and wins over the desktop shell; whatever has neither counts as a
  // browser. The particle count adds those in the run's own list to the live ones that the
  // particles module reports.
  snapshot: () => ({
    version: DIAGNOSTICS_VERSION,
    platform: runtimeProfile.isAndroid ? "android" : globalThis.virizaShell ? "desktop" : "browser",
    simulation: steps.summary(),
    render: renders.summary(),
    renderer: stage.renderer
      ? { drawCalls: stage.renderer.info.render.calls, triangles: stage.renderer.info.render.triangles }
      : null,
    activeCounts: {
      enemies: run.enemies.length,
      meteors: run.obstacles.length,
      projectiles: run.projectiles.length,
      enemyProjectiles: run.enemyProjectiles.length,
      particles: run.particles.length + liveParticles(),
    },
  }),
};

// Publishes the same object that the frame rate panel imports, so both report from the same two
// buffers of durations.
publish("VirizaPerformanceV60", diagnostics);
