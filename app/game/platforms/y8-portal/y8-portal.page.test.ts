/** The game with the portal's adapter and a fake SDK. */
import "../../../../test/portal-kits/y8.js";
import "./y8-portal";
import { beforeAll, expect, test, vi } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { isPageCovered } from "../../core/browser/dialogs";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { runAd } from "./ads";
import type { AdBreak } from "./sdk";

const { portalKit } = globalThis as unknown as { portalKit: { ad: string; adMs: number } };

beforeAll(async () => {
  portalKit.adMs = 50;
  await openGame();
  progress.tutorialComplete = true;
});

test("an ad that never starts doesn't block the run", async () => {
  portalKit.ad = "never";
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const started = ops.startGame();
  await vi.advanceTimersByTimeAsync(4900);
  expect(run.gameRunning).toBe(false);
  await vi.advanceTimersByTimeAsync(100);
  vi.useRealTimers();
  expect(await started).toBe(true);
});

test("an ad that starts late and never ends gives the controls and the sound back", async () => {
  let late: AdBreak | undefined;
  const showAd = vi.spyOn(y8?.sdk?.() as { showAd(ad: AdBreak): unknown }, "showAd").mockImplementation((ad) => {
    late = ad;
  });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const result = runAd("reward", "menu-coins");
  await vi.advanceTimersByTimeAsync(12_000);
  expect(await result).toEqual({ viewed: false, status: "not-started" });
  late?.beforeAd();
  expect([isPageCovered(), run.menuOpen]).toEqual([true, true]);
  await vi.advanceTimersByTimeAsync(90_000);
  vi.useRealTimers();
  showAd.mockRestore();
  expect(isPageCovered()).toBe(false);
  await vi.waitUntil(() => stage.audioContext?.state === "running", 60_000);
});

test("a launch waits for its ad with the right to fly, and ignores what is pressed under the ad", async () => {
  ops.gameOver("The run was left.");
  const start = 9;
  const buttons = Array.from({ length: 17 }, (_, index) => ({ pressed: index === start }));
  navigator.getGamepads = () => [{ index: 0, connected: true, mapping: "standard", axes: [0, 0], buttons } as never];
  const release = vi.spyOn(ops, "releaseGameSession");
  Object.assign(portalKit, { ad: "watched", adMs: 1300 }); // longer than a lease without a run is kept
  const later = vi.spyOn(performance, "now").mockReturnValue(performance.now() + 60_000); // the last ad was long ago
  const started = ops.startGame();
  later.mockRestore();
  await vi.waitUntil(() => document.body.textContent?.includes("Here an ad would play."), 60_000);
  for (const key of ["Enter", "Escape"]) {
    document.body.dispatchEvent(new KeyboardEvent("keydown", { key, code: key, bubbles: true }));
  }
  drawFrames(2);
  expect([run.gameRunning, run.menuOpen]).toEqual([false, true]);
  expect(await started).toBe(true);
  expect(release).not.toHaveBeenCalled();
  expect([run.gameRunning, run.menuOpen]).toEqual([true, false]);
  portalKit.adMs = 50;
});

test("only an ad that was watched to its end pays, and only once", async () => {
  run.runCoins = 75;
  run.carrierIntegrity = 0;
  ops.gameOver("The carrier broke apart.");
  const { coins } = progress;
  /** It isn't there during an ad. */
  const box = () => document.querySelector("#dvDeathScreen .dv-y8-reward");
  const watch = async (ad: string, answer: string) => {
    portalKit.ad = ad;
    box()?.querySelector("button")?.click();
    await vi.waitUntil(() => box()?.textContent?.includes(answer), 60_000);
    return progress.coins - coins;
  };
  expect(await watch("closed", "The ad was closed early, so no coins were added.")).toBe(0);
  expect(await watch("watched", "Ad reward: +75 coins")).toBe(75);
  expect(document.querySelector("[data-death=coins]")?.textContent).toBe("150");
  box()?.querySelector("button")?.click();
  expect(progress.coins - coins).toBe(75);
});
