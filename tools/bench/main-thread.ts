/**
 * Measures the main thread's cost of whole frames: scripts, styles, layout and paint lists. It counts the thread's CPU
 * time, so waiting for the software renderer and the load of other programs don't matter. The page's own frame loop is
 * stopped and frames are drawn on request, at a low resolution, because filling pixels is the GPU's job.
 */
import type { CDPSession, Page } from "playwright";
import { referenceScript } from "./reference.ts";

/** Lowers the resolution: without a graphics card, a frame of the busiest scene would take a second. */
export const drawCheaply = "getRenderPixelRatio = () => 0.1; onWindowResize()";

/** Stops the page's frame loop. From now on it only draws on request. */
export async function stopFrames(page: Page): Promise<CDPSession> {
  await page.evaluate(`{
    const askForFrame = requestAnimationFrame;
    pageShown = () => new Promise((done) => askForFrame(() => setTimeout(done)));
    requestAnimationFrame = () => 0;
    let now = performance.now();
    drawFrames = (count) => {
      for (let i = 0; i < count; i++) {
        animate((now += 1000 / 60));
        document.body.offsetHeight; // styles and layout belong to the frame
      }
    };
  }`);
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  return devtools;
}

/** Runs a script in the page and returns the main thread's CPU time for it, in ms. */
async function measure(devtools: CDPSession, script: string): Promise<number> {
  // Wait until the renderer has finished everything before.
  await run(devtools, "renderer.getContext().readPixels(0, 0, 1, 1, 6408, 5121, new Uint8Array(4))");
  const start = await cpuTime(devtools);
  await run(devtools, "0");
  const afterEmptyRun = await cpuTime(devtools);
  await run(devtools, script);
  const overhead = afterEmptyRun - start;
  return (await cpuTime(devtools)) - afterEmptyRun - overhead;
}

async function run(devtools: CDPSession, expression: string): Promise<void> {
  const { exceptionDetails } = await devtools.send("Runtime.evaluate", { expression, awaitPromise: true });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
}

/** The main thread's total CPU time, in ms. */
async function cpuTime(devtools: CDPSession): Promise<number> {
  const { metrics } = await devtools.send("Performance.getMetrics");
  return (metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN) * 1000;
}

/** The first measurements don't count: the browser still optimizes the code. */
const WARM_UP = 100;
const MEASUREMENTS = 200;
/** Chosen so that the build for which the limit was set still measures 3.5 ms. */
const REFERENCE_MS = 0.6;

/**
 * The median frame of the busiest scene, in ms on a machine that draws the reference frame in `REFERENCE_MS`. The speed of
 * a shared machine changes by half within minutes, so both frames are measured in turns. Call `skipDrawing` in the page
 * first.
 */
export async function busyFrame(devtools: CDPSession): Promise<number> {
  await run(devtools, await referenceScript());
  const ratios = [];
  for (let i = 0; i < WARM_UP + MEASUREMENTS; i++) {
    const busy = (await measure(devtools, "keepBusy(); drawFrames(5)")) / 5;
    const reference = (await measure(devtools, "for (let i = 0; i < 10; i++) drawReference()")) / 10;
    ratios.push(busy / reference);
  }
  const sorted = ratios.slice(WARM_UP).sort((a, b) => a - b);
  return (sorted[MEASUREMENTS / 2] ?? Number.NaN) * REFERENCE_MS;
}

/** The cost of each frame around a run's start, the checkpoint after its first sector, and the next sector's start. */
export async function startFrames(devtools: CDPSession): Promise<number[]> {
  const frames = (count: number) => Array<string>(count).fill("drawFrames(1)");
  await run(devtools, "setGraphicsQuality('high'); drawFrames(90)");
  const times = [];
  for (const script of [
    "startGame({ sector: 3 })",
    "(gameRunning || Promise.reject(new Error('No run has started')))",
    ...frames(40),
    "showRewardPause('level', 'Sector complete.')",
    ...frames(40),
    "startNextLevel(performance.now())",
    ...frames(40),
  ]) {
    // Wait until the page has been updated, so that this work counts for this frame and not for the next one.
    times.push(await measure(devtools, `(async () => { await ${script}; await pageShown(); })()`));
  }
  return times;
}
