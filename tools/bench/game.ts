/** Benchmarks the built page in a real browser and prints one row per figure. */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { type BrowserContext, chromium, type Page } from "playwright";
import { startServer } from "../../service/server.ts";
import { TEST_BROWSER } from "../../test/chromium-options.ts";
import { signInGuest, waitForSignIn } from "../../test/sign-in.ts";
import { skipDrawing } from "../../test/skip-drawing.ts";
import { until } from "../../test/until.ts";
import { busyFrame, drawCheaply, startFrames, stopFrames } from "./main-thread.ts";
import { newcomersLongestFrame } from "./newcomer.ts";
import { report } from "./report.ts";

/** One minute of play, in simulation steps. */
const MINUTE = 3600;

const middle = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1];

/** Opens the game in a new tab, after closing the previous one and releasing its game session. */
async function openPage(context: BrowserContext, address: string): Promise<Page> {
  for (const old of context.pages()) {
    await old.evaluate("window.releaseGameSession && ((gameRunning = false), releaseGameSession())");
    await old.close();
  }
  await sleep(700); // the closed tab may still be drawing
  const page = await context.newPage();
  await page.goto(address);
  await until(page, "window.__virizaGameInitialized === true");
  await page.evaluate(drawCheaply);
  return page;
}

/** Time from opening the page to its first frame, in ms; NaN if there is none within 5 s. */
function firstFrame(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const firstFrame = () => performance.getEntriesByName("first-frame")[0]?.startTime;
    for (let tries = 0; tries < 100 && firstFrame() === undefined; tries++) await new Promise((r) => setTimeout(r, 50));
    return firstFrame() ?? Number.NaN;
  });
}

/** Gives `performance.now()` a resolution of 5 µs instead of 100 µs, by isolating the page. It isn't cached then. */
async function sharpenClock(context: BrowserContext, address: string): Promise<void> {
  // The service worker would bypass the route below.
  await context
    .pages()[0]
    ?.evaluate("navigator.serviceWorker.getRegistrations().then((all) => all.forEach((one) => one.unregister()))");
  // The browser can't tell where a routed page comes from, so it would block its WebSocket to this machine.
  await context.grantPermissions(["local-network-access"]);
  await context.route(address, async (route) => {
    const response = await route.fetch();
    const isolation = { "cross-origin-opener-policy": "same-origin", "cross-origin-embedder-policy": "require-corp" };
    await route.fulfill({ response, headers: { ...response.headers(), ...isolation } });
  });
}

/** Sets up the busiest scene that the game's rules allow. If a new feature makes it busier, add it here. */
async function enterBusiestScene(page: Page): Promise<void> {
  await waitForSignIn(page);
  await page.evaluate(`progress.tutorialComplete = true; // a first run is a gentle one
    progress.carrierBaseUpgrades = { shield: 4, turret: 5, repair: 4, missile: 4, drone: 5, radar: 3 };
    progress.shipSkills = { [progress.hero]: ["reactor", "autocast", "survival", "carrier", "mastery"] };
    setGraphicsQuality("high");
    virizaCoopV2.join({ private: true })`);
  await until(page, "virizaOnlineCoopV48.getRoom()");
  await page.evaluate("startGame({ sector: 51 })"); // resolves when the run has started
  await until(page, "virizaCoopV2.state().players[0]?.ready");
  // Three wingmen join. The room doesn't know them, so its own states are ignored from now on.
  await page.evaluate(`const squad = ["void", "knight", "plasma"].map((hero, index) => ({
    ...{ id: hero, hero, name: "Wingman " + index, connected: true, ready: true, health: 80, kills: 0, roll: 0 },
  }));
  squad.push({ id: virizaOnlineCoopV48.getPlayerId(), connected: true, ready: true, authority: true, kills: 0 });
  const { onMessage } = virizaCoopV2;
  virizaCoopV2.onMessage = (message) => message.type === "room-state" || onMessage(message);
  keepBusy = () => {
    for (const [index, pilot] of squad.entries()) {
      const angle = performance.now() / 900 + 2 * index;
      Object.assign(pilot, { position: { x: 6 * Math.cos(angle), z: 6 * Math.sin(angle) }, yaw: -angle, kills: pilot.kills + 1 });
    }
    onMessage({ type: "room-state", players: squad });
    for (const { id } of squad) {
      onMessage({ type: "world", from: id, ev: [["f", "s", Math.random() * 9, 8, 0, ""], ["f", "d", 0, 0, 0, ""]] });
    }
    playerHealth = getMaxHealth();
    carrierIntegrity = carrierMaxIntegrity;
    virizaCarrierDefense.run.charges = 1;
    virizaCarrierDefense.activateShield();
    waveSpawned = waveEnemySpawned = waveVirizaAirKills = waveEnemyKills = 0; // the wave never ends
    const place = { x: Math.random() * 12 - 6, y: 2, z: Math.random() * 12 - 6 };
    while (VirizaParticleBatch.hasRoom()) emitParticles(place, 50, 0xff7a1a);
    const now = performance.now();
    const kinds = new Set(obstacles.map((meteor) => meteor.specialVirizaType));
    for (const { id } of virizaTypesV2.types) if (!kinds.has(id)) virizaTypesV2.spawn(id);
    // Spawning can fail, so count the attempts instead of looping until the list is full.
    for (let n = obstacles.length; n < getMaxActiveVirizas(); n++) spawnObstacle(now);
    for (let n = enemies.length; n < 5; n++) virizaElites.spawn(virizaElites.affixes[enemies.length].id);
    if (coins.length < 5) virizaDrops.coinsFrom(place, 5);
    if (!enemies.some((enemy) => enemy.isBoss)) spawnEnemyShip(now, true);
    if (virizaBossV2.attacks.length === 0) virizaBossV2.force("strike"); // the attack with the most effects
    levelMinesSpawned = groundHazards.length;
    for (let n = groundHazards.length; n < 7; n++) spawnGroundHazard(now); // the maximum per sector
    // The carrier's systems always have some effects active; the ability's come on top.
    if (VirizaAbilitiesV2.activeEffects() < 24) {
      __virizaUniversalAbilityState.cooldownUntil = 0;
      activateVirizaShipAbility();
    }
    for (const { id } of virizaGameplayV3.types) if (!virizaGameplayV3.isOn(id)) virizaGameplayV3.give(id);
    while (virizaGameplayV3.capsules().length < 3) virizaGameplayV3.drop(undefined, 5, 5);
    if (virizaSalvo.state.missiles.length === 0) {
      virizaSalvo.state.readyAt = 0;
      virizaSalvo.launch();
    }
    while ((virizaPerks.run.stacks.wingman ?? 0) < 2) virizaPerks.grant("wingman");
    if (!virizaEvents.active("golden")) virizaEvents.start("golden", true);
    const target = obstacles[0] ?? enemies[0];
    for (let n = projectiles.length; target && n < 46; n++) spawnProjectile(target, getWeapon(), {}, Math.random() - 0.5);
    const raider = { mesh: player, role: "fighter", color: 0xff4d2e, isBoss: false, projectileStyle: "", phase: 1 };
    while (enemyProjectiles.length < 48) {
      const direction = player.position.clone().set(Math.random() - 0.5, 0, Math.random() - 0.5).normalize();
      createEnemyProjectile(raider, direction.clone().multiplyScalar(9).setY(2), direction);
    }
  }`);
}

/** Compressed size of all scripts that the page has loaded, in KB. */
function scriptSize(page: Page): Promise<number> {
  return page.evaluate(() => {
    const files = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
    const scripts = new Map(files.filter(({ name }) => name.endsWith(".js")).map((file) => [file.name, file]));
    return [...scripts.values()].reduce((sum, file) => sum + file.encodedBodySize, 0) / 1024;
  });
}

/** The durations of this many simulation steps in ms, fastest first. */
function stepTimes(page: Page, steps: number): Promise<number[]> {
  return page.evaluate((count) => {
    const { advance, keepBusy } = window as unknown as { advance(steps: number): void; keepBusy(): void };
    const times = Array.from({ length: count }, () => {
      keepBusy();
      const start = performance.now();
      advance(1);
      return performance.now() - start;
    });
    return times.sort((a, b) => a - b);
  }, steps);
}

/** Heap growth per minute of the busiest scene, in KB: the average of five minutes, after five to fill the pools. */
async function heapGain(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  const usedAfterFive = async () => {
    await page.evaluate(`for (let frame = 0; frame < 5 * 60 * 20; frame++) {
      keepBusy();
      animate((now += 50));
    }`);
    for (let round = 0; round < 3; round++) {
      await devtools.send("HeapProfiler.collectGarbage");
      await sleep(100); // finalizers of the previous round may release more
    }
    return (await devtools.send("Runtime.getHeapUsage")).usedSize / 1024;
  };
  // Mute the game: time runs fast here, so the sounds of many minutes would play at once. Damage numbers are cached,
  // which would count as growth.
  await page.evaluate(`progress.muted = true;
    VirizaCoreV32.saveSettings({ damageNumbers: false });
    now = performance.now()`);
  const before = await usedAfterFive();
  return ((await usedAfterFive()) - before) / 5;
}

/** Number of geometries, textures and shader programs that ten waves leak. */
async function resourceGain(page: Page): Promise<number> {
  await page.setViewportSize({ width: 480, height: 270 });
  await page.evaluate(skipDrawing); // without a GPU, painting the skies of all sectors would take minutes
  await page.evaluate(`playWaves = async (count) => {
    const drawFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    const clearEnemies = () => {
      for (const enemy of [...enemies]) {
        enemy.health = 0;
        destroyEnemy(enemy, true);
      }
      advance(1);
    };
    for (let wave = 0; wave < count; wave++) {
      for (let i = 0; i < 8; i++) {
        keepBusy();
        advance(60);
        await drawFrame();
      }
      const plan = getWavePlan();
      waveVirizaAirKills = plan.regularTarget;
      waveEnemyKills = plan.enemyTarget;
      clearEnemies();
      await drawFrame();
      clearEnemies(); // the boss, if this wave has one
      continueRewardPause();
      await drawFrame();
      await drawFrame(); // removed objects are disposed of in the next frame
      advance(601);
    }
    return renderer.info.memory.geometries + renderer.info.memory.textures + renderer.info.programs.length;
  }`);
  // First create everything that is made once and then cached: skies, hulls, and whatever two waves need.
  await page.evaluate(`VirizaCoreV32.saveSettings({ damageNumbers: false });
    for (let index = BOSS_SECTOR_PROFILES.length - 1; index >= 0; index--) {
      while (needsSkyPainting(index)) paintSkyAhead(index);
      applyLevel(index, true);
      spawnEnemyShip(0, true);
      fireEnemyProjectile(enemies.at(-1), 0);
      drawScene(0);
    }
    for (const role in ENEMY_ROLE_MODELS) spawnEnemyShip(0, false, role);
    for (const enemy of enemies) fireEnemyProjectile(enemy, 0);
    for (const { kind } of [...virizaBossSignature.list, { kind: "ring" }]) virizaBossV2.force(kind);
    enemies.find((enemy) => enemy.isBoss).phase = 2; // the boss launches its drones
    advance(70);
    drawScene(0);
    virizaBossV2.clearAll();`);
  let before = await page.evaluate<number>("playWaves(2)");
  let gained = 0;
  // A random event may still create something for the first time, so only growth in every round counts as a leak.
  for (let tries = 0; tries < 12; tries++) {
    const after = await page.evaluate<number>("playWaves(10)");
    gained = after - before;
    if (gained <= 0) break;
    before = after;
  }
  return gained;
}

const dataDir = await mkdtemp(join(tmpdir(), "kalvion-bench-"));
const server = await startServer({ port: 0, dataDir });
const browser = await chromium.launch(TEST_BROWSER);
try {
  const context = await browser.newContext({ viewport: { width: 1280, height: 720 } });
  // tsx adds calls of this helper to all functions, including those that run in the page.
  await context.addInitScript("globalThis.__name = (f) => f");
  await signInGuest(context, server.address);
  report("script-compressed", await scriptSize(await openPage(context, server.address)), "KB", 700);
  const openings = [];
  for (let run = 0; run < 3; run++) openings.push(await firstFrame(await openPage(context, server.address)));
  report("open-to-first-frame", middle(openings), "ms", 2500);

  await sharpenClock(context, server.address);
  let page = await openPage(context, server.address);
  await enterBusiestScene(page);
  await stepTimes(page, MINUTE); // warm up: sounds and hulls are created, and the browser optimizes the code
  const times = await stepTimes(page, 3000);
  report("simulation-step-median", times[1500], "ms", 0.5, 3);
  report("simulation-step-99th", times[2970], "ms", 3, 3);
  report(
    "draw-calls",
    await page.evaluate<number>("keepBusy(); drawScene(0); renderer.info.render.calls"),
    "calls",
    250,
  );
  report("resources-gained", await resourceGain(page), "", 0);

  const starts: number[][] = [];
  for (let run = 0; run < 3; run++) {
    page = await openPage(context, server.address);
    await waitForSignIn(page);
    await sleep(3000); // a player also takes a few seconds to start, in which the sounds load
    starts.push(await startFrames(await stopFrames(page)));
  }
  // Take the best of three starts for each frame: other programs and garbage collection can only make it slower.
  const frames = starts[0]?.map((_, frame) => Math.min(...starts.map((times) => times[frame] ?? Number.NaN)));
  report("sector-start-longest-frame", Math.max(...(frames ?? [])), "ms", 50, 1);
  await page.close();
  const firstVisits = [];
  for (let run = 0; run < 3; run++) firstVisits.push(await newcomersLongestFrame(browser, server.address));
  report("first-seconds-longest-frame", Math.min(...firstVisits), "ms", 150);
  const busyFrames = [];
  for (let run = 0; run < 2; run++) {
    page = await openPage(context, server.address);
    await enterBusiestScene(page);
    await page.evaluate(skipDrawing);
    busyFrames.push(await busyFrame(await stopFrames(page)));
  }
  report("busiest-frame-median", Math.min(...busyFrames), "ms", 4, 2);
  report("heap-gain-per-minute", await heapGain(page), "KB", 200);
  await page.close();
} finally {
  await browser.close();
  await server.close();
  await rm(dataDir, { recursive: true, force: true });
}
