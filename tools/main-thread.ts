/**
 * What whole frames cost the page's main thread: script, styles, layout and paint
 * lists. Measured is its processor time, so neither the time that it waits for a
 * software renderer counts, nor what other programs take from the machine. The
 * page's own frames are stopped and asked for one by one, in a small picture:
 * pixels are the graphics card's matter.
 */
import type { CDPSession, Page } from "playwright";

export interface MainThread {
  /** Runs a script in the page and gives the main thread's time for it, in ms. */
  spend(script: string): Promise<number>;
}

export async function watchMainThread(page: Page): Promise<MainThread> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  await page.evaluate(`{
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
    drain = () => renderer.getContext().readPixels(0, 0, 1, 1, 6408, 5121, new Uint8Array(4));
  }`);
  return {
    async spend(script) {
      await run(devtools, "drain()");
      const start = await spent(devtools);
      await run(devtools, "0");
      const empty = await spent(devtools);
      await run(devtools, script);
      // Asking costs time too.
      return (await spent(devtools)) - empty - (empty - start);
    },
  };
}

async function run(devtools: CDPSession, expression: string): Promise<void> {
  const { exceptionDetails } = await devtools.send("Runtime.evaluate", { expression });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
}

async function spent(devtools: CDPSession): Promise<number> {
  const { metrics } = await devtools.send("Performance.getMetrics");
  return (metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN) * 1000;
}
