/** The frame rate readout in the graphics settings. */

import { page, setHudText } from "../../core/browser/page-elements";
import { exposeToConsole } from "../../core/console-names";
import { on } from "../../core/moments";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { frameStatistics, renderBudget } from "./frame-budget";
import { diagnostics, type Timing } from "./frame-timing";

/**
 * The comparison uses the unrounded average, so 41.7 marks the panel as low although the readout
 * rounds it to "42 FPS".
 */
const LOW_FPS = 42;
const REFRESH_FRAMES = 30;

/** Refreshes the readout. If there is a reason, it is shown in the status line. */
export function updatePerformanceHud(reason = ""): void {
  // The reason goes out before the panel is looked up, so it reaches the status line even on a
  // page without the panel's elements.
  if (reason) setHudText(page.statusDisplay, reason);
  const panel = document.getElementById("virizaPerformanceHud");
  const readout = document.getElementById("virizaFpsReadout");
  if (!panel || !readout) return;
  const { average, p95 } = frameStatistics;
  // Only an explicit false hides the panel; a setting that is still undefined leaves it visible.
  panel.hidden = progress.showFps === false;
  panel.classList.toggle("low-fps", average < LOW_FPS);
  setHudText(readout, `${Math.round(average)} FPS | p95 ${Math.round(p95)} ms`);
  // Kept in a variable because the label takes these details alone, while the tooltip adds the
  // render details to them.
  const frames = frameDetails();
  panel.ariaLabel = frames;
  panel.title = frames + renderDetails();
}

function frameDetails(): string {
  const { p95, p99, lastHitches, totalHitches } = frameStatistics;
  const frames = `Frame time p95 ${p95.toFixed(1)} ms, p99 ${p99.toFixed(1)} ms`;
  const hitches = `hitches over 33 ms in last sample: ${lastHitches}; total: ${totalHitches}`;
  const scale = `adaptive render scale: ${Math.round(renderBudget.scale * 100)}%`;
  return `${frames}; ${hitches}; ${scale}; Android effects tier: ${renderBudget.tier}`;
}

function renderDetails(): string {
  const { simulation, render, renderer } = diagnostics.snapshot();
  const times = ({ averageMs, maxMs }: Timing) => `${averageMs}/${maxMs} ms avg/max`;
  // The snapshot's renderer is null as long as the stage has none, and both counts then read "--".
  const counts = `draw calls ${renderer?.drawCalls ?? "--"}; triangles ${renderer?.triangles ?? "--"}`;
  return ` | sim ${times(simulation)}; render ${times(render)}; ${counts}`;
}

on("qualityChanged", () => updatePerformanceHud());

let frames = 0;
on("frameStart", () => {
  frames += 1;
  // During play with the menu closed this handler leaves the panel alone, so the readout then
  // changes only through quality changes and direct calls. The count runs on meanwhile, so after
  // play the next refresh is at most 30 frames away.
  if (frames % REFRESH_FRAMES === 0 && !(run.gameRunning && !run.menuOpen)) updatePerformanceHud();
});

exposeToConsole({ updatePerformanceHud });
