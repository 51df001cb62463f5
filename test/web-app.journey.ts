/** Tests the installable web app: offline use, and updates to a newer build. */
import { cpSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import type { BrowserContext, Worker } from "playwright";
import { expect, onTestFinished, test } from "vitest";
import { startServer } from "../service/server.ts";
import { openPage } from "./browser.ts";
import { until } from "./until.ts";

test("offline, the game opens and waits for the network, then continues", async () => {
  const { page } = await openPage({ calm: true });
  // The service worker must control the page before the network goes away, or the offline reload
  // would have nothing to answer it.
  await until(page, "navigator.serviceWorker.controller");

  await page.context().setOffline(true);
  await page.reload();
  await page.getByText("You are offline. Kalvion waits for the network to sign you in.").waitFor();
  // Shows that the service itself is unreachable: a stored answer to this request would hide the
  // outage from the game.
  expect(await page.evaluate("fetch('api/health').catch(() => 'no answer')")).toBe("no answer");

  await page.context().setOffline(false);
  await page.locator("#dvLaunch").waitFor();

  // Requests to the service bypass the worker. A closing page can't wait for it, so its last report would be lost.
  const worker = page.context().serviceWorkers()[0] as Worker;
  // The worker is kept busy for 60 seconds by a loop that the test doesn't await. A request that
  // passed through the worker would have to wait for the loop, and `isBusy` would be false by the
  // time it returned. `end` also handles a rejection, in case the page closes before the loop is
  // over.
  let isBusy = true;
  const end = () => {
    isBusy = false;
  };
  worker.evaluate("for (const end = Date.now() + 60_000; Date.now() < end; );").then(end, end);
  // Gives the loop time to start, so that the request really meets a blocked worker.
  await setTimeout(500);
  await page.evaluate("fetch('api/health')");
  expect(isBusy).toBe(true);
});

/** Starts a server on which a newer build can be released. */
async function serveReleases() {
  // Releases rename and rewrite files, so they work on a copy and leave `dist` as it was built.
  const folder = mkdtempSync(join(tmpdir(), "kalvion-releases-"));
  const page = join(folder, "page");
  cpSync("dist", page, { recursive: true });
  const server = await startServer({ port: 0, dataDir: join(folder, "data"), page });
  onTestFinished(async () => {
    await server.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });
  return {
    address: server.address,
    // Gives the game's script the name `build` and puts that name into the page and the service
    // worker. With `isWhole` false the script keeps its old name, so the page asks for a file that
    // isn't there.
    release(build: string, isWhole = true) {
      const code = join(page, "code/game");
      const [old = ""] = readdirSync(code).filter((name) => name.endsWith(".js"));
      if (isWhole) renameSync(join(code, old), join(code, build));
      for (const name of ["index.html", "service-worker.js"]) {
        const file = join(page, name);
        const text = readFileSync(file, "utf8").replaceAll(old, build);
        // Inserts the build's name after `drovanne-`, so `drovanne-x` becomes
        // `drovanne-bundle-0123456789.js-x`. A repeated release inserts it once more, so the
        // worker's text changes even if the script's name in it is already the new one.
        writeFileSync(file, text.replace(/(?<=RELEASE = "drovanne-)/, `${build}-`));
        // The compressed copies still hold the old text, so they must go.
        for (const packed of [".br", ".gz"]) rmSync(file + packed, { force: true });
      }
    },
  };
}

test("a newer build loads after the run, without losing progress", async () => {
  const { address, release } = await serveReleases();
  const { page, errors } = await openPage({ address, calm: true });
  await until(page, "navigator.serviceWorker.controller");
  await page.evaluate("startGame()");
  release("bundle-0123456789.js");
  await page.evaluate("virizaAutoUpdate.check()");
  await page.getByText("New version ready. It will load when you are back in the menu.").waitFor();
  expect(await page.evaluate("gameRunning")).toBe(true);

  // Ending the run lets the waiting update load. The page reloads by itself, which `until`
  // tolerates, and the coins set just before must survive it. The end of the run may add some,
  // hence no exact match.
  await page.evaluate("progress.coins = 54321; gameOver('The end.')");
  await until(
    page,
    "window.virizaAutoUpdate?.build === 'game/bundle-0123456789.js' && virizaOnlineProfile.authenticated()",
  );
  expect(await page.evaluate("progress.coins")).toBeGreaterThanOrEqual(54321);
  expect(errors).toEqual([]);
});

test("an incomplete release replaces neither the open page nor the offline copy, and newcomers wait for the rest", async () => {
  const { address, release } = await serveReleases();
  const { page } = await openPage({ address, calm: true });
  await until(page, "navigator.serviceWorker.controller");
  release("bundle-0123456789.js", false);
  await page.evaluate("virizaAutoUpdate.check()");
  expect(await page.locator("#dvUpd").count()).toBe(0);
  // The browser tries to install the new service worker, and drops it.
  const update = async () => {
    const known = await navigator.serviceWorker.ready;
    await known.update();
    await new Promise((settle) => known.installing?.addEventListener("statechange", settle) ?? settle(null));
  };
  // Inserts the function's source text and calls it in the page, so `update` can use only what
  // exists there, not this test's variables.
  await page.evaluate(`(${update})()`);
  await page.reload();
  await page.locator("#dvLaunch").waitFor();
  // A new context has neither a service worker nor stored files, so the newcomer depends on what
  // the server has now.
  const newDevice = (await page.context().browser()?.newContext()) as BrowserContext;
  onTestFinished(() => newDevice.close());
  const newcomer = await newDevice.newPage();
  await newcomer.goto(address);
  await newcomer.getByText("The game could not be loaded.").waitFor();

  // Only the first context goes offline. Its page must open from the copy of the old build, while
  // the newcomer stays online.
  await page.context().setOffline(true);
  await page.reload();
  await page.getByText("You are offline. Kalvion waits for the network to sign you in.").waitFor();

  // Completes the release: the script still has its old name on the server, so this call finds it
  // and renames it to the one the page already asks for.
  release("bundle-0123456789.js");
  await until(newcomer, "window.__virizaGameInitialized"); // without a reload by hand
});
