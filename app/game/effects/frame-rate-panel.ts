/**
 * The frame-rate read-out. In flight it is one small line; a menu that takes the
 * panel in also shows its choice of quality and its switch for the automatics.
 */
import { before, define, ops } from "../core/operations";
import { page, setHudText } from "../core/page-elements";
import { progress } from "../core/progress";
import { services } from "../core/services";
import { GRAPHICS_QUALITY_PRESETS } from "../core/tables";
import { pictureBudget, statistics } from "./frame-budget";

/**
 * Merges these two names into the shared interface, so that define() and ops know their types.
 */
declare module "../core/operations" {
  interface Operations {
    /** Builds the frame-rate panel. */
    installPerformanceHud(): void;
    /** Refreshes the frame-rate panel; a reason goes to the status line. */
    updatePerformanceHud(reason?: string): void;
  }
}

const LOW_FPS = 42;
const REFRESH_FRAMES = 30;

interface Panel {
  root: HTMLElement;
  readout: HTMLElement;
  quality: HTMLSelectElement;
  automatic: HTMLButtonElement;
}
/**
 * Undefined until the panel is installed. This makes a second installation do nothing and an early
 * refresh return at once.
 */
let panel: Panel | undefined;

define("installPerformanceHud", () => {
  if (panel) return;
  const root = document.createElement("div");
  root.id = "virizaPerformanceHud";
  const readout = document.createElement("span");
  readout.id = "virizaFpsReadout";
  readout.textContent = "FPS --";

  const quality = document.createElement("select");
  quality.id = "virizaQualitySelect";
  quality.title = "Graphics quality";
  // The preset's key is the option's value, which is what setGraphicsQuality receives; the label
  // is only shown.
  for (const [name, { label }] of Object.entries(GRAPHICS_QUALITY_PRESETS)) quality.add(new Option(label, name));
  quality.addEventListener("change", () => ops.setGraphicsQuality(quality.value));

  const automatic = document.createElement("button");
  automatic.id = "virizaAutoQualityButton";
  automatic.type = "button";
  automatic.title = "Auto quality";
  automatic.addEventListener("click", () => {
    // Only an explicit false means manual. A setting that was never stored counts as automatic, so
    // the first click turns it to false.
    progress.autoQuality = progress.autoQuality === false;
    ops.saveProgress();
    ops.updatePerformanceHud();
  });

  root.append(readout, quality, automatic);
  document.body.append(root);
  panel = { root, readout, quality, automatic };
  ops.updatePerformanceHud();
});

// Without a panel the reason is dropped as well, since the return comes before the status line.
define("updatePerformanceHud", (reason = "") => {
  if (!panel) return;
  const { average, p95 } = statistics;
  panel.root.hidden = progress.showFps === false;
  // An average of 0 is not marked as low; 41 is, and 42 is not.
  panel.root.classList.toggle("low-fps", average > 0 && average < LOW_FPS);
  setHudText(panel.readout, `${Math.round(average)} FPS | p95 ${Math.round(p95)} ms`);
  panel.readout.title = details();
  // Setting the value from code fires no change event, so this does not call setGraphicsQuality
  // again.
  panel.quality.value = ops.getGraphicsQuality();
  setHudText(panel.automatic, progress.autoQuality === false ? "Manual" : "Auto");
  if (reason) setHudText(page.statusDisplay, reason);
});

/**
 * The longer text for the read-out's tooltip. The picture's scale is shown in percent, so 0.85
 * reads 85%, and counts that are not available appear as two dashes.
 */
function details(): string {
  const { p95, p99, lastHitches, totalHitches } = statistics;
  const frames = `Frame time p95 ${p95.toFixed(1)} ms, p99 ${p99.toFixed(1)} ms`;
  const hitches = `hitches over 33 ms in last sample: ${lastHitches}; total: ${totalHitches}`;
  const scale = `adaptive render scale: ${Math.round(pictureBudget.scale * 100)}%`;
  const measured = services.VirizaPerformanceV60?.snapshot();
  const times = (timing?: { averageMs: number; maxMs: number }) => `${timing?.averageMs}/${timing?.maxMs} ms`;
  return (
    `${frames}; ${hitches}; ${scale}; Android effects tier: ${pictureBudget.tier}` +
    ` | sim ${times(measured?.simulation)} avg/max; render ${times(measured?.render)}` +
    `; draw calls ${measured?.renderer?.drawCalls ?? "--"}; triangles ${measured?.renderer?.triangles ?? "--"}`
  );
}

let frames = 0;
// Refreshes on every 30th call, about twice a second at 60 frames, to spare the page a write per
// frame. A hidden panel is passed over, so after showFps is switched on again, something else must
// call updatePerformanceHud to bring it back.
before("trackPerformance", "frame-diagnostics", () => {
  frames += 1;
  if (frames % REFRESH_FRAMES === 0 && panel && !panel.root.hidden) ops.updatePerformanceHud();
});
