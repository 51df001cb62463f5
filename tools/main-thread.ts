/**
 * What whole frames cost the page's main thread: script, styles, layout and paint
 * lists. Measured is its processor time, so neither the time that it waits for a
 * software renderer counts, nor what other programs take from the machine. The
 * page's own frames are stopped and asked for one by one, in a small picture:
 * pixels are the graphics card's matter.
 */
import type { CDPSession, Page } from "playwright";

/** From now on the page draws only when `spend` asks it to. */
export async function stopFrames(page: Page): Promise<CDPSession> {
  await page.evaluate(`{
    const askForFrame = requestAnimationFrame;
    pageShown = () => new Promise((done) => askForFrame(() => setTimeout(done)));
    requestAnimationFrame = () => 0;
    getRenderPixelRatio = () => 0.1;
    onWindowResize();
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

/** Runs a script in the page and gives the main thread's time for it, in ms. */
async function spend(devtools: CDPSession, script: string): Promise<number> {
  // The renderer has done all that came before.
  await run(devtools, "renderer.getContext().readPixels(0, 0, 1, 1, 6408, 5121, new Uint8Array(4))");
  const start = await spent(devtools);
  await run(devtools, "0");
  const asked = await spent(devtools);
  await run(devtools, script);
  // Asking costs time too.
  return (await spent(devtools)) - asked - (asked - start);
}

async function run(devtools: CDPSession, expression: string): Promise<void> {
  const { exceptionDetails } = await devtools.send("Runtime.evaluate", { expression, awaitPromise: true });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
}

async function spent(devtools: CDPSession): Promise<number> {
  const { metrics } = await devtools.send("Performance.getMetrics");
  return (metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN) * 1000;
}

/** The middle of the frames in the scene that `keepBusy` keeps up; the best of three rounds, for a busy machine only adds. */
export async function busyFrame(devtools: CDPSession): Promise<number> {
  const rounds = [];
  for (let round = 0; round < 3; round++) {
    const times = [];
    for (let i = 0; i < 9; i++) times.push((await spend(devtools, "keepBusy(); drawFrames(5)")) / 5);
    rounds.push(times.sort((a, b) => a - b)[4] as number);
  }
  return Math.min(...rounds);
}

/** All frames of a page's first start from the map, of the checkpoint behind that sector and of the next one's start. */
export async function startFrames(devtools: CDPSession): Promise<number[]> {
  const frames = (count: number) => Array<string>(count).fill("drawFrames(1)");
  await run(devtools, "setGraphicsQuality('high'); drawFrames(90)");
  const times = [];
  for (const script of [
    "startGame({ sector: 3 })",
    "(gameRunning || Promise.reject(new Error('No run has started, and frames without one cost little')))",
    ...frames(40),
    "showRewardPause('level', 'Sector complete.')",
    ...frames(40),
    "startNextLevel(performance.now())",
    ...frames(40),
  ]) {
    // What a frame changes on the page is its own cost, not the next one's.
    times.push(await spend(devtools, `(async () => { await ${script}; await pageShown(); })()`));
  }
  return times;
}
