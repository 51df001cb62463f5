/*
 * Plays short runs in the opened game to check how XP is earned, stored and announced. Each test
 * starts in a fresh run with no XP except the 5 for starting it. Kills are made through the game's
 * own operations, so the listeners for destroyed meteors and enemies award the XP. Notices wait
 * for a frame, which is why frames are drawn before they are checked.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import type { EnemyRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";

const texts = (selector: string) => [...document.querySelectorAll(selector)].map(({ textContent }) => textContent);
const stored = () => JSON.parse(localStorage.getItem("drovanneMegaStatsV15") ?? "{}");

beforeAll(() => openGame());
beforeEach(async () => {
  // Without the old record, mastery counts from zero in each test.
  Object.assign(progress, { tutorialComplete: true, pilotXp: 0, virizaMegaStats: undefined });
  await ops.startGame();
  clock.skip(5000); // until the last test's texts are gone
});

function shootMeteor(): void {
  const meteor = ops.spawnObstacle(clock.now()) as VirizaRecord;
  // Pins the ordinary reward of 7 XP; a boss meteor would pay 24.
  meteor.isBoss = false;
  ops.destroyViriza(meteor, true);
}

function shootRaider(): void {
  ops.destroyEnemy(ops.spawnEnemyShip(clock.now(), false) as EnemyRecord, true);
}

test("kills pay XP at once, with one text for each kind, and both saved copies agree", () => {
  expect(progress.pilotXp).toBe(5); // for starting a run
  shootMeteor();
  expect(texts('.pop[data-kind="xp"]')).toEqual(["+7 XP"]);
  shootMeteor();
  shootMeteor();
  shootRaider();
  // `$=` matches the end of the kind, so both "xp" and "enemy-xp" are found. Three meteors share
  // one text: 3 × 7 = 21.
  expect(texts('.pop[data-kind$="xp"]').sort()).toEqual(["+21 XP", "ENEMY +12 XP"]);
  ops.destroyViriza(run.obstacles[0] ?? ({} as VirizaRecord), false); // hits the deck: no XP
  ops.saveProgress(true);
  // 5 for the start, 21 for meteors and 12 for the raider make 38.
  expect([progress.pilotXp, stored().pilotXp]).toEqual([38, 38]);
  expect(stored().mastery).toEqual({ "ship:scout": 1, "weapon:pulse": 3 });

  // XP earned on another device arrives with the synced copy.
  localStorage.setItem("drovanneMegaStatsV15", JSON.stringify({ ...stored(), pilotXp: 1000 }));
  // Loading keeps the higher XP, so the stored 1000 wins over 38.
  ops.loadProgress();
  expect(progress.pilotXp).toBe(1000);
});

test("a new level is shown once, but not during a boss attack or at a checkpoint", () => {
  const toasts = vi.spyOn(ops, "showMegaToast"); // the page itself may still show another notice
  const levels = () => toasts.mock.calls.map(([text]) => text).filter((text) => text.includes("Pilot Level"));
  // Level 2 needs 140 XP, so the next raider's 12 cross it.
  progress.pilotXp = 139;
  const banner = { id: "b2Banner", about: "danger", kicker: "", title: "Dash!", ms: 1000 } as const;
  ops.showBanner(banner);
  shootRaider();
  drawFrames(2);
  expect(levels()).toEqual([]);
  // Ended before the checkpoint opens, so that the checkpoint alone holds the notice back.
  ops.endBanner("b2Banner");
  ops.showRewardPause("wave", "");
  drawFrames(2);
  expect(levels()).toEqual([]);
  ops.continueRewardPause();
  drawFrames(2);
  // Brings 163 XP and no new level, so a second notice here would be a repeat.
  shootRaider();
  drawFrames(2);
  expect(levels()).toEqual(["Pilot Level 2! +25 materials"]);

  // A level reached just before the defeat is shown after the defeat screen.
  progress.pilotXp = 559;
  shootRaider();
  Object.assign(run, { playerHealth: 0 });
  ops.gameOver("Your ship hull failed.");
  clock.skip(2000); // until the ship has broken up
  drawFrames(2);
  // The level is reached at 571 of 560 XP, but the open defeat screen still holds its notice back.
  expect(levels()).toHaveLength(1);
  document.querySelector<HTMLDialogElement>("dialog:modal")?.close();
  drawFrames(2);
  expect(levels().slice(1)).toEqual(["Pilot Level 3! +25 materials"]);
});

test("a picked route applies to the next runs, and to the menu's preview", async () => {
  const routeId = () => run.activeRoute?.id;
  const defaultRoute = routeId();
  ops.openMenu();
  ops.openMenuPage("pilot");
  const pick = (id: string) => document.querySelector<HTMLElement>(`[data-mega-route="${id}"]`)?.click();
  pick("storm");
  expect(routeId()).toBe(defaultRoute); // the current run doesn't change
  expect(ops.getRunStart().route.id).toBe("storm");
  await ops.startGame();
  advance(1);
  expect(routeId()).toBe("storm");
  // An empty id clears the pick, and each sector uses its own route again.
  pick("");
  expect(ops.getRunStart().route.id).toBe(defaultRoute);
});
