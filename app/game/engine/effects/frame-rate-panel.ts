/** The frame-rate read-out, which stands with the graphics settings: how many frames a second, and how evenly they come. */

import { page, setHudText } from "../../core/browser/page-elements";
import { exposeToConsole } from "../../core/console-names";
import { on } from "../../core/moments";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { pictureBudget, statistics } from "./frame-budget";
import { diagnostics, type Timing } from "./frame-timing";

const LOW_FPS = 42;
const REFRESH_FRAMES = 30;

/** Refreshes the frame-rate read-out; a reason goes to the status line. */
export function updatePerformanceHud(reason = ""): void {
  if (reason) setHudText(page.statusDisplay, reason);
  const panel = document.getElementById("virizaPerformanceHud");
  const readout = document.getElementById("virizaFpsReadout");
  if (!panel || !readout) return;
  const { average, p95 } = statistics;
  panel.hidden = progress.showFps === false;
  panel.classList.toggle("low-fps", average < LOW_FPS);
  setHudText(readout, `${Math.round(average)} FPS | p95 ${Math.round(p95)} ms`);
  const frames = frameDetails();
  panel.ariaLabel = frames;
  panel.title = frames + drawingDetails();
}

function frameDetails(): string {
  const { p95, p99, lastHitches, totalHitches } = statistics;
  const frames = `Frame time p95 ${p95.toFixed(1)} ms, p99 ${p99.toFixed(1)} ms`;
  const hitches = `hitches over 33 ms in last sample: ${lastHitches}; total: ${totalHitches}`;
  const scale = `adaptive render scale: ${Math.round(pictureBudget.scale * 100)}%`;
  return `${frames}; ${hitches}; ${scale}; Android effects tier: ${pictureBudget.tier}`;
}

function drawingDetails(): string {
  const { simulation, render, renderer } = diagnostics.snapshot();
  const times = ({ averageMs, maxMs }: Timing) => `${averageMs}/${maxMs} ms avg/max`;
  const counts = `draw calls ${renderer?.drawCalls ?? "--"}; triangles ${renderer?.triangles ?? "--"}`;
  return ` | sim ${times(simulation)}; render ${times(render)}; ${counts}`;
}

on("qualityChanged", () => updatePerformanceHud());

let frames = 0;
on("frameStart", () => {
  frames += 1;
  if (frames % REFRESH_FRAMES === 0 && !(run.gameRunning && !run.menuOpen)) updatePerformanceHud();
});

exposeToConsole({ updatePerformanceHud });
