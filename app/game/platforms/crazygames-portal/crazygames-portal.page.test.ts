/** The game with the portal's adapter and a stand-in for its kit. */
import "../../../../test/portal-kits/crazygames.js";
import "./crazygames-portal";
import { beforeAll, expect, test, vi } from "vitest";
import { openGame } from "../../../../test/open-game";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { SESSION_KEY, STORAGE_KEY } from "../../core/tables/constants";
import { handOver, putSaveInPlace } from "./handed-save";

const { portalKit } = globalThis as unknown as {
  portalKit: { ad: string; adMs: number; signIn(player: string): void };
};

/** A button of the page, once it is there. */
const button = (selector: string) =>
  vi.waitFor(() => {
    const found = document.querySelector<HTMLButtonElement>(`${selector}:enabled`);
    if (!found) throw new Error(`There is no ${selector}.`);
    return found;
  }, 5000);

beforeAll(async () => {
  portalKit.adMs = 50;
  await openGame();
  await vi.waitUntil(() => services.virizaCrazySdk?.ready);
  progress.tutorialComplete = true;
});

test("an ad brings a lost run back once, and doubles its coins only when it was seen to its end", async () => {
  const { state } = services.virizaCrazySdk as NonNullable<typeof services.virizaCrazySdk>;
  state.adsWork = true;
  await ops.startGame();
  Object.assign(run, { runCoins: 75, score: 900 });
  run.playerHealth = 0;
  ops.gameOver("Shot down.");
  ops.gameOver("Hit again."); // by the same volley
  expect(run.gameRunning && run.menuPauseActive).toBe(true);
  (await button("#dvCgRevive .go")).click();
  expect(stage.masterGainNode?.gain.value).toBe(0);
  await vi.waitUntil(() => !run.menuPauseActive);
  expect(run).toMatchObject({ gameRunning: true, score: 900, playerHealth: Math.ceil(0.6 * ops.getMaxHealth()) });

  run.carrierIntegrity = 0;
  ops.gameOver("The carrier broke apart.");
  expect(run.gameRunning).toBe(false);
  const { coins } = progress;
  localStorage.removeItem("virizaCalendarShown"); // the calendar would open on a free deck
  Object.assign(portalKit, { ad: "closed", adMs: 1000 });
  (await button(".dv-cg-double")).click();
  ops.renderMenus();
  let dialogs = 0; // over the ad
  await vi.waitUntil(() => {
    if (state.adMuted) dialogs += document.querySelectorAll("dialog:modal").length;
    return !state.adBusy;
  }, 3000);
  expect(dialogs).toBe(0);
  expect(progress.coins).toBe(coins);
  await vi.waitUntil(() => !document.querySelector(".dv-cg-double"), 5000);
});

test("whoever signs in at the portal finds the own save there, whatever happens meanwhile", async () => {
  const key = "portal Nova kalvionSaveStamp";
  localStorage.setItem(key, "5");
  portalKit.signIn("Nova");
  progress.coins++;
  ops.saveProgress();
  window.dispatchEvent(new Event("pagehide"));
  expect(localStorage.getItem(key)).toBe("5");
  await vi.waitUntil(() => localStorage.getItem(key) !== "5", 3000); // there was none, and this one goes there
});

test("a save from the portal takes its place whole or not at all, and leaves the device's own settings", () => {
  const taken = {
    [STORAGE_KEY]: "theirs",
    virizaGuestKey: "theirs",
    drovanneGraphicsQuality: "theirs",
    other: "theirs",
  };
  const stored = () => [...Object.keys(taken), SESSION_KEY].map((key) => localStorage.getItem(key));
  const own = { [STORAGE_KEY]: "own", virizaGuestKey: "own", drovanneGraphicsQuality: "own", [SESSION_KEY]: "own" };
  Object.assign(localStorage, own);

  vi.spyOn(console, "warn").mockImplementationOnce(() => {});
  handOver(5, taken);
  const { setItem } = Storage.prototype;
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(function (this: Storage, key, text) {
    if (key === "virizaGuestKey" && text === "theirs") throw new Error("The store is full.");
    setItem.call(this, key, text);
  });
  putSaveInPlace();
  full.mockRestore();
  expect(stored()).toEqual(["own", "own", "own", null, "own"]);

  handOver(6, taken);
  putSaveInPlace();
  expect(stored()).toEqual(["theirs", "theirs", "own", null, null]);
});
