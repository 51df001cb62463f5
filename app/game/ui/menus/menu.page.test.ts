import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { page as browser, userEvent } from "vitest/browser";
import { drawFrames, openGame } from "../../../../test/open-game";
import { showDialog } from "../../core/browser/dialogs";
import { ops } from "../../core/operations";
import { getUnlockedShipSkills, getWeaponLevel } from "../../core/state/lookups";
import { createDefaultProgress, progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { awardCompletedQuests } from "../../progression/pilot/quests";
import { openRewardShop } from "../../progression/run/checkpoint";
import { buyOrEquipCosmetic, buyOrEquipWeapon, unlockShipSkill, upgradePlayerStat, upgradeWeapon } from "./purchases";

const element = <E extends HTMLElement>(selector: string) => document.querySelector(selector) as E;
const isUp = (selector: string) => element(selector).checkVisibility();

beforeAll(() => openGame());

beforeEach(() => {
  const { playerName, accountId } = progress;
  Object.assign(progress, createDefaultProgress(), { playerName, accountId, tutorialComplete: true });
  if (run.gameRunning) ops.gameOver();
  ops.openMenu();
  ops.openMenuPage("play");
});

test.each([
  ["hull", 116, () => upgradePlayerStat("health"), () => ops.getMaxHealth(), [100, 121]],
  ["armor", 105, () => upgradePlayerStat("armor"), () => ops.getMaxArmor(), [38, 57]],
  ["a weapon", 480, () => buyOrEquipWeapon("spark"), () => progress.weapon, ["pulse", "spark"]],
  ["a weapon's level", 92, () => upgradeWeapon("pulse"), () => getWeaponLevel("pulse"), [1, 2]],
  ["an engine look", 45, () => buyOrEquipCosmetic("aqua"), () => progress.cosmetic, ["default", "aqua"]],
  ["a ship's upgrade", 840, () => unlockShipSkill("scout:reactor"), () => getUnlockedShipSkills().length, [0, 1]],
])("%s costs %i coins, and not one less", (_, price, buy, read, [before, after]) => {
  progress.coins = price - 1;
  buy();
  expect([read(), progress.coins]).toEqual([before, price - 1]);
  expect(element("#statusDisplay").textContent).toMatch(/^Collect more coins/);
  progress.coins = price;
  buy();
  expect([read(), progress.coins]).toEqual([after, 0]);
});

test("the deck opens with the way into the next run, wherever the pilot had scrolled to", () => {
  const content = element(".dv-content");
  content.scrollTo(0, 400);
  expect(content.scrollTop).toBeGreaterThan(0);
  ops.startGame();
  ops.gameOver();
  expect([isUp("#dvLaunch"), content.scrollTop]).toEqual([true, 0]);
});

test("armor bought in the middle of a run strengthens ship and carrier at once", () => {
  ops.startGame();
  Object.assign(run, { playerArmor: 5, playerHealth: 50, carrierIntegrity: 1000 });
  progress.coins = 500;
  upgradePlayerStat("armor");
  expect([run.playerArmor, run.playerHealth, run.carrierIntegrity]).toEqual([27, 50, 1023]);
});

test("quests that are reached pay once, and several are told in one line", () => {
  ops.endNotices(""); // what other tests have left
  Object.assign(run, { gameRunning: true, runCoins: 50, score: 0, runStartTime: 0 });
  awardCompletedQuests();
  awardCompletedQuests();
  expect([progress.completedQuests, progress.coins]).toEqual([["coin_10", "coin_25", "coin_50"], 120]);
  drawFrames(1);
  expect(element("#virizaMegaToastWrap").textContent).toContain("3 missions completed. Reward: 120 coins.");
  run.gameRunning = false;
});

test("a redraw keeps what is being typed, and Enter there launches nothing", async () => {
  ops.openMenuPage("shop");
  await userEvent.fill(browser.getByLabelText("Search shop"), "armor");
  ops.renderMenus();
  await userEvent.keyboard(" l{Enter}");
  expect([document.activeElement?.id, element<HTMLInputElement>("#virizaV106ShopSearch").value]).toEqual([
    "virizaV106ShopSearch",
    "armor l",
  ]);
  expect([run.gameRunning, element("#virizaV106ShopCount").textContent]).toEqual([false, "1 of 2 visible"]);
  await userEvent.fill(browser.getByLabelText("Search shop"), "");
});

test("whoever spends the last coins by Enter, and presses it once more, launches nothing", async () => {
  progress.coins = 92;
  ops.renderMenus();
  element("#rgCard button").focus();
  await userEvent.keyboard("{Enter}");
  await vi.waitFor(() => expect(document.activeElement).toBe(document.body)); // the button can't be pressed again
  await userEvent.keyboard("{Enter}");
  expect([progress.coins, run.gameRunning]).toEqual([0, false]);
  await userEvent.keyboard("{Shift}{Enter}");
  expect(run.gameRunning).toBe(true);
});

test("a shop that the filters have emptied says why, and leads back", async () => {
  ops.openMenuPage("shop");
  await userEvent.selectOptions(browser.getByLabelText("Filter shop items"), "Owned");
  expect(element("#shopList").textContent).toContain("Nothing here fits “Owned”.");
  await userEvent.click(browser.getByText("Show all items"));
  expect([
    element<HTMLSelectElement>("#virizaV106ShopView").value,
    element("#virizaV106ShopCount").textContent,
  ]).toEqual(["all", "2 of 2 visible"]);
});

test("the shop opened at a checkpoint leads back to it", () => {
  ops.startGame();
  ops.showRewardPause("level", "Sector done.");
  expect([isUp("#rewardOverlay"), isUp("#dvMenu")]).toEqual([true, false]);
  openRewardShop();
  drawFrames(1);
  expect([isUp("#rewardOverlay"), isUp('.dv-page[data-page="shop"]')]).toEqual([false, true]);
  element(".dv-resume").click();
  expect([isUp("#rewardOverlay"), isUp("#menu")]).toEqual([true, false]);
});

test("keys belong to the topmost dialog, and Escape closes one thing at a time", async () => {
  ops.startGame();
  ops.toggleMenu();
  (document.activeElement as HTMLElement).blur();
  const panel = document.createElement("dialog");
  panel.innerHTML = "<p>A panel</p><input>";
  showDialog(panel);
  const answer = ops.mayLeaveRun("Log out?");
  const open = () => [document.querySelectorAll("dialog[open]").length, run.menuOpen];

  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard("{Enter}w");
  expect([...open(), run.keys.w]).toEqual([2, true, false]);
  await userEvent.keyboard("{Escape>3/}");
  expect([...open(), await answer]).toEqual([1, true, false]);
  panel.querySelector("input")?.focus();
  await userEvent.keyboard("wp{Escape}");
  expect([...open(), panel.querySelector("input")?.value]).toEqual([0, true, "wp"]);
  await userEvent.keyboard("{Escape>4/}");
  expect([run.menuOpen, run.menuPauseActive]).toEqual([false, false]);
  panel.remove();
});

test("Enter that is held on a button does not answer the question which it raised", async () => {
  ops.startGame();
  ops.toggleMenu();
  element("#dvLogout").focus();
  await userEvent.keyboard("{Enter>5/}");
  expect([element(".question p").textContent, run.gameRunning]).toEqual([
    "Log out?\n\nThis will CANCEL your current sector immediately.\n\nContinue?",
    true,
  ]);
  await userEvent.keyboard("{Escape}");
  expect([document.querySelector("dialog[open]"), run.gameRunning, isUp("#menu")]).toEqual([null, true, true]);
});
