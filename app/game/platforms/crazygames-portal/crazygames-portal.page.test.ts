/** The game with the portal's adapter and a fake SDK. */
import "../../../../test/portal-kits/crazygames.js";
import "./crazygames-portal";
import { beforeAll, expect, test, vi } from "vitest";
import { openGame } from "../../../../test/open-game";
import { isPageCovered } from "../../core/browser/dialogs";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { SESSION_KEY, STORAGE_KEY } from "../../core/tables/constants";
import { playAd } from "./ads";
import { restorePendingSave, storePendingSave } from "./pending-save";
import { type AdCallbacks, getSdk } from "./sdk";

const { portalKit } = globalThis as unknown as {
  portalKit: { ad: string; adMs: number; signIn(player: string): void };
};

/** Waits for an enabled button. */
const button = (selector: string) =>
  vi.waitFor(() => {
    const found = document.querySelector<HTMLButtonElement>(`${selector}:enabled`);
    // Throwing makes `waitFor` try again, until its timeout.
    if (!found) throw new Error(`There is no ${selector}.`);
    return found;
  }, 60_000);

beforeAll(async () => {
  await openGame();
  // Until the SDK is ready, `playAd` only answers "busy" and a defeat offers no ads.
  await vi.waitUntil(() => services.virizaCrazySdk?.ready, 60_000);
  progress.tutorialComplete = true;
});

test("an ad revives the pilot once per run, and doubles its coins only if it was watched to its end", async () => {
  const { state } = services.virizaCrazySdk as NonNullable<typeof services.virizaCrazySdk>;
  // Coins are only offered for doubling once ads are known to work, and nothing may have shown
  // that yet.
  state.adsWork = true;
  Object.assign(portalKit, { ad: "watched", adMs: 50 });
  await ops.startGame();
  Object.assign(run, { runCoins: 75, score: 900 });
  run.playerHealth = 0;
  ops.gameOver("Shot down.");
  ops.gameOver("Hit again."); // from the same volley
  // The second call must not end the run while the revival is on offer: the run is paused, not
  // over.
  expect(run.gameRunning && run.menuPauseActive).toBe(true);
  (await button("#dvCgRevive .go")).click();
  // Nothing is awaited after the click, so the ad has to have silenced the game already.
  expect(stage.masterGainNode?.gain.value).toBe(0);
  await vi.waitUntil(() => !run.menuPauseActive, 60_000);
  // A revival restores 60% of the full health, rounded up: 61 of 101.
  expect(run).toMatchObject({ gameRunning: true, score: 900, playerHealth: Math.ceil(0.6 * ops.getMaxHealth()) });

  // The revival is used up, so this defeat ends the run at once.
  run.carrierIntegrity = 0;
  ops.gameOver("The carrier broke apart.");
  expect(run.gameRunning).toBe(false);
  const { coins } = progress;
  localStorage.removeItem("virizaCalendarShown"); // otherwise the calendar would open in the menu
  // Lasts long enough for the polling below to look at the page several times during the ad.
  Object.assign(portalKit, { ad: "closed", adMs: 1000 });
  (await button(".dv-cg-double")).click();
  ops.renderMenus();
  let dialogs = 0; // that cover the ad
  await vi.waitUntil(() => {
    // Adds up over all polls, so a dialog that was open at just one of them still fails the test.
    if (state.adMuted) dialogs += document.querySelectorAll("dialog:modal").length;
    return !state.adBusy;
  }, 60_000);
  expect(dialogs).toBe(0);
  expect(progress.coins).toBe(coins);
  // The failed ad's message replaces the label for 2.5 seconds. Then the label is emptied, which
  // removes the button.
  await vi.waitUntil(() => !document.querySelector(".dv-cg-double"), 60_000);
});

test("an ad that starts after its timeout still pays if it was watched", async () => {
  let late: AdCallbacks | undefined;
  const requestAd = vi.spyOn(getSdk().ad, "requestAd").mockImplementation((_type, callbacks) => {
    late = callbacks;
  });
  const pay = vi.fn();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const result = playAd("rewarded", pay);
  // Exactly the time that `playAd` gives an ad to start.
  await vi.advanceTimersByTimeAsync(12_000);
  vi.useRealTimers();
  requestAd.mockRestore();
  expect(await result).toEqual({ ok: false, code: "timeout" });
  late?.adStarted();
  // The promise has already resolved, but the late ad still covers the page. Starting it pays
  // nothing.
  expect([isPageCovered(), pay.mock.calls.length]).toEqual([true, 0]);
  late?.adFinished();
  // The end of the ad uncovers the page again and pays once, although the result stays "timeout".
  expect([isPageCovered(), pay.mock.calls.length]).toEqual([false, 1]);
});

test("a player who signs in at the portal keeps the save there, even if the game is saved meanwhile", async () => {
  const key = "portal Nova kalvionSaveStamp";
  // An old timestamp, so the save isn't restored from the portal, and any upload shows by
  // replacing it.
  localStorage.setItem(key, "5");
  portalKit.signIn("Nova");
  progress.coins++;
  ops.saveProgress();
  // Normally this uploads a changed save at once. After a sign-in it must not, until the timer has
  // ended and the other player's storage was checked.
  window.dispatchEvent(new Event("pagehide"));
  expect(localStorage.getItem(key)).toBe("5");
  await vi.waitUntil(() => localStorage.getItem(key) !== "5", 60_000); // there was none yet, so this one was uploaded
});

test("a save from the portal is restored as a whole or not at all, and keeps the device's own settings", () => {
  const cloudSave = {
    [STORAGE_KEY]: "theirs",
    virizaGuestKey: "theirs",
    drovanneGraphicsQuality: "theirs",
    other: "theirs",
  };
  // Values in the order of `cloudSave`, with the session last; null stands for a missing key.
  const stored = () => [...Object.keys(cloudSave), SESSION_KEY].map((key) => localStorage.getItem(key));
  const own = { [STORAGE_KEY]: "own", virizaGuestKey: "own", drovanneGraphicsQuality: "own", [SESSION_KEY]: "own" };
  Object.assign(localStorage, own);

  vi.spyOn(console, "warn").mockImplementationOnce(() => {});
  storePendingSave(5, cloudSave);
  const { setItem } = Storage.prototype;
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(function (this: Storage, key, text) {
    // Fails only for the portal's value, so that writing the device's own value back still works.
    if (key === "virizaGuestKey" && text === "theirs") throw new Error("The store is full.");
    setItem.call(this, key, text);
  });
  restorePendingSave();
  full.mockRestore();
  // The first key is back to its own value too, and the session is kept.
  expect(stored()).toEqual(["own", "own", "own", null, "own"]);

  storePendingSave(6, cloudSave);
  restorePendingSave();
  // Now the save and the guest key are replaced and the session is gone. The graphics setting
  // stays, and the unknown key `other` isn't stored.
  expect(stored()).toEqual(["theirs", "theirs", "own", null, null]);
});
