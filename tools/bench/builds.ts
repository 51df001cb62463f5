/**
 * Compares what two builds of the game cost to draw without a graphics card: the processor time of the browser's GPU
 * process, where all pixels are then computed. Both builds take turns in one run, so other programs slow both down.
 *
 *     npx tsx tools/bench/builds.ts OTHER/dist [PICTURES]
 *
 * compares the build in `dist/` with another one. It also saves pictures of all scenes in a folder, if one is given.
 */
import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { type CDPSession, chromium, type Page } from "playwright";
import { startServer } from "../../service/server.ts";
import { CHROMIUM_OPTIONS } from "../../test/chromium-options.ts";
import { signInGuest, waitForSignIn } from "../../test/sign-in.ts";
import { until } from "../../test/until.ts";

const QUALITIES = ["low", "medium", "high"];
const ROUNDS = 3;
const FRAMES = 4;

/** Makes the page repeatable: it only moves on request, with the same random numbers and times. */
const HOLD = `{
  requestAnimationFrame = () => 0;
  const time = 60000;
  performance.now = () => time;
  let state = 1;
  Math.random = () => ((state = (Math.imul(state, 1664525) + 1013904223) >>> 0) / 4294967296);
  progress.tutorialComplete = true;
  progress.autoQuality = false;
  progress.muted = true;
  reseed = (seed) => (state = seed);
  clockNow = () => time + skippedMs;
  skippedMs = drawnAt = 0;
  play = (steps) => {
    advance(steps);
    skippedMs += (steps * 1000) / 60;
  };
  // Without a graphics card, really drawing the scene in all these frames would take minutes.
  playFrames = (count) => {
    const { render } = renderer;
    renderer.render = (what, eye) => what.isScene || render.call(renderer, what, eye);
    for (let i = 0; i < count; i++) {
      play(1);
      animate(clockNow());
    }
    renderer.render = render;
    animate(clockNow() + 1);
  };
  stay = () => {
    playerHealth = getMaxHealth();
    carrierIntegrity = carrierMaxIntegrity;
    waveSpawned = waveEnemySpawned = waveVirizaAirKills = waveEnemyKills = 0;
  };
}`;

/** Each scene starts where the one before has ended. */
const SCENES: Record<string, string> = {
  menu: "playFrames(30)",
  sector: `startGame({ sector: 12 }).then(() => { playFrames(200); stay(); playFrames(1); })`,
  fight: `{
    reseed(7);
    for (let n = obstacles.length; n < 10; n++) spawnObstacle(clockNow());
    obstacles.forEach(({ mesh }, i) => mesh.position.set(8 * Math.cos(i * 2.4), 4 + (i % 5), 6 * Math.sin(i * 2.4)));
    if (!enemies.some((enemy) => enemy.isBoss)) spawnEnemyShip(clockNow(), true);
    playFrames(45);
    stay();
  }`,
};

interface Build {
  name: string;
  page: Page;
  devtools: CDPSession;
}

async function openBuild(name: string, address: string, quality: string): Promise<Build & { close(): Promise<void> }> {
  const browser = await chromium.launch(CHROMIUM_OPTIONS);
  const context = await browser.newContext({ viewport: { width: 1280, height: 720 } });
  await context.addInitScript(`globalThis.__name = (f) => f;
    if (location.protocol === "http:") Object.assign(localStorage, {
      drovanneGraphicsQuality: "${quality}", drovanneQualityDefaultV41: "1",
    })`);
  await signInGuest(context, address);
  const page = await context.newPage();
  await page.goto(address);
  await until(page, "window.__virizaGameInitialized === true");
  await waitForSignIn(page);
  await page.waitForTimeout(1500); // models and rocks load in the background
  await page.evaluate(HOLD);
  const devtools = await browser.newBrowserCDPSession();
  return { name, page, devtools, close: () => browser.close() };
}

/** The GPU process's total processor time, in ms. */
async function gpuTime({ devtools }: Build): Promise<number> {
  const { processInfo } = await devtools.send("SystemInfo.getProcessInfo");
  return 1000 * (processInfo.find(({ type }) => type === "GPU")?.cpuTime ?? Number.NaN);
}

/** The cost of drawing the current scene once, in ms of processor time, for a machine that draws 20 frames a second. */
async function drawCost(build: Build): Promise<number> {
  const start = await gpuTime(build);
  await build.page.evaluate(`{
    for (let i = 0; i < ${FRAMES}; i++) drawScene((drawnAt = Math.max(drawnAt, clockNow()) + 50));
    const gl = renderer.getContext();
    gl.readPixels(0, 0, 1, 1, 6408, 5121, new Uint8Array(4));
  }`);
  return ((await gpuTime(build)) - start) / FRAMES;
}

async function savePicture({ name, page }: Build, file: string): Promise<void> {
  const url = await page.evaluate<string>("drawScene(clockNow()); renderer.domElement.toDataURL()");
  await writeFile(`${file}-${name}.png`, Buffer.from(url.slice(url.indexOf(",") + 1), "base64"));
}

const middle = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] as number;

const [other, pictures] = process.argv.slice(2);
if (!other) throw new Error("Name the folder of another build to compare this one with.");
if (pictures) await mkdir(pictures, { recursive: true });
const dataDir = await mkdtemp(join(tmpdir(), "kalvion-builds-"));
const servers = [
  await startServer({ port: 0, dataDir: join(dataDir, "before"), page: resolve(other) }),
  await startServer({ port: 0, dataDir: join(dataDir, "now") }),
];
console.log("quality scene            before       now    share");
try {
  for (const quality of QUALITIES) {
    const builds = await Promise.all(
      servers.map(({ address }, i) => openBuild(i ? "now" : "before", address, quality)),
    );
    for (const [scene, script] of Object.entries(SCENES)) {
      for (const { page } of builds) await page.evaluate(script);
      const costs: number[][] = builds.map(() => []);
      for (let round = 0; round < ROUNDS; round++) {
        for (const [i, build] of builds.entries()) costs[i]?.push(await drawCost(build));
      }
      const [before, now] = costs.map(middle) as [number, number];
      const cells = [before, now].map((ms) => `${ms.toFixed(1).padStart(7)} ms`);
      console.log(quality.padEnd(8), scene.padEnd(10), ...cells, (now / before).toFixed(2).padStart(7));
      if (pictures) for (const build of builds) await savePicture(build, join(pictures, `${quality}-${scene}`));
    }
    for (const { close } of builds) await close();
  }
} finally {
  for (const server of servers) await server.close();
  await rm(dataDir, { recursive: true, force: true });
}
process.exit();
