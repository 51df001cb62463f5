/*
 * The tests drive one opened game in a browser page: they change the shared run or call
 * operations, then read the result from the page's elements. The game is opened only once, so the
 * run that the first test starts is still there for the later ones. What depends on the frame
 * listener needs a drawn frame, while `updateHud` writes the gauges at once.
 */
import { beforeAll, expect, test } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";

const text = (id: string) => document.getElementById(id)?.textContent;
const isVisible = () => document.getElementById("virizaV40Hud")?.checkVisibility({ visibilityProperty: true });

beforeAll(() => openGame());

test("the HUD shows the state of the fight, and hides behind the menu and checkpoints", () => {
  ops.startGame();
  drawFrames(1);
  // The scene's canvas is the first one. From there, Tab leads to the cockpit.
  expect(document.activeElement).toBe(document.querySelector("canvas"));
  Object.assign(run, {
    playerHealth: 62.3,
    playerArmor: -1,
    carrierIntegrity: 760,
    carrierMaxIntegrity: 2200,
    score: 1500,
  });
  // `writeBoss` takes the first boss with health above 0, so the first record must be skipped. The
  // null profile leads to the name "Sector Boss".
  const boss = { isBoss: true, health: 0, maxHealth: 90, phase: 0, bossProfile: null } as EnemyRecord;
  run.enemies = [boss, { ...boss, health: 40.5 }];
  ops.updateHud();
  // Health and armor are rounded up and never negative: 62.3 gives 63, 40.5 gives 41 and -1 gives
  // 0. The carrier is rounded to the nearest percent: 760 of 2200 is 34.5…, so 35%.
  expect(["HealthText", "ArmorText", "CarrierText", "BossHp", "BossName"].map((id) => text(`virizaV40${id}`))).toEqual([
    "63/100",
    "0/38",
    "35%",
    "41/90",
    "Sector Boss",
  ]);
  expect(text("scoreDisplay")).toBe("Score: 1,500");
  expect(document.getElementById("virizaV40Carrier")?.dataset.state).toBe("critical");
  run.enemies = [];

  const visible = [isVisible()];
  // The cockpit is hidden and shown by the frame listener, so each change needs a frame before it
  // can be seen.
  for (const change of [() => ops.toggleMenu(), () => ops.toggleMenu(), () => ops.showRewardPause("level", "Done.")]) {
    change();
    drawFrames(1);
    visible.push(isVisible());
  }
  expect(visible).toEqual([true, false, true, false]);
});

test("a chip is sorted by its order, and takes no space while it is hidden", () => {
  const chip = Object.assign(document.createElement("span"), { className: "cockpit-chip", hidden: true });
  ops.placeInCockpit("effects", chip, 1.5);
  expect([chip.previousElementSibling?.id, chip.nextElementSibling?.id]).toEqual(["endHud", "evBar"]);
  expect(chip.checkVisibility()).toBe(false);
});

test("a reply to the pilot replaces a reward, which comes back once the reply is no longer true", () => {
  const texts = () => [...document.querySelectorAll(".viriza-mega-toast")].map(({ textContent }) => textContent);
  // The error takes the place of the newest reward, "+30", which is kept and returns when the id
  // "locked" ends.
  for (const text of ["+10", "+20", "+30"]) ops.showMegaToast(text, "gain");
  ops.showMegaToast("Sector locked.", "error", { id: "locked" });
  expect(texts()).toEqual(["+10", "+20", "Sector locked."]);
  ops.endNotices("locked");
  expect(texts()).toEqual(["+10", "+20", "+30"]);
  clock.skip(2500);
  // A repeated text raises the count of its own notice instead of adding a fourth one.
  ops.showMegaToast("+20", "gain");
  expect(texts()).toEqual(["+10", "+20 ×2", "+30"]);
});
