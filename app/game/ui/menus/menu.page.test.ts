/*
 * Drives the real menu in a browser page: the tests change `progress` and `run` directly, act
 * through `ops`, clicks or keys, and then read the state and the DOM. One game is opened for the
 * whole file, so the tests share its state and its page. Before each test the progress is reset, a
 * run that is still going is ended, and the menu returns to the Play page. Whatever this reset
 * doesn't cover, such as the shop's search text or fields of `run`, has to be set or cleaned up by
 * the test that depends on it.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page as browser, userEvent } from "vitest/browser";
import { drawFrames, openGame } from "../../../../test/open-game";
import { showDialog } from "../../core/browser/dialogs";
import { ops } from "../../core/operations";
import { getUnlockedShipSkills, getWeaponLevel } from "../../core/state/lookups";
import { createDefaultProgress, progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { awardCompletedQuests } from "../../progression/pilot/quests";
import { openRewardShop } from "../../progression/run/checkpoint";
import { copyText } from "./copy-text";
import { buyOrEquipCosmetic, buyOrEquipWeapon, unlockShipSkill, upgradePlayerStat, upgradeWeapon } from "./purchases";

/**
 * The cast hides a null: a selector without a match only fails where the result is used.
 */
const element = <E extends HTMLElement>(selector: string) => document.querySelector(selector) as E;
/**
 * Tells whether the element is rendered, not whether it is scrolled into view.
 */
const isVisible = (selector: string) => element(selector).checkVisibility();

beforeAll(() => openGame());

// Name and account id outlive the reset. The goals card, whose button a test below presses, stays
// hidden while the account id is empty.
beforeEach(() => {
  const { playerName, accountId } = progress;
  // Fills the existing object instead of replacing it, because the game's modules hold the same
  // `progress`.
  Object.assign(progress, createDefaultProgress(), { playerName, accountId, tutorialComplete: true });
  if (run.gameRunning) ops.gameOver();
  ops.openMenu();
  ops.openMenuPage("play");
});

// Each row has a name, the price, the purchase, a reader, and the reader's result before and
// after. Purchase and reader are functions, so they run after the reset and not while the table is
// built.
test.each([
  ["hull", 116, () => upgradePlayerStat("health"), () => ops.getMaxHealth(), [100, 121]],
  ["armor", 105, () => upgradePlayerStat("armor"), () => ops.getMaxArmor(), [38, 57]],
  ["a weapon", 480, () => buyOrEquipWeapon("spark"), () => progress.weapon, ["pulse", "spark"]],
  ["a weapon level", 92, () => upgradeWeapon("pulse"), () => getWeaponLevel("pulse"), [1, 2]],
  ["an engine trail", 45, () => buyOrEquipCosmetic("aqua"), () => progress.cosmetic, ["default", "aqua"]],
  ["a ship upgrade", 840, () => unlockShipSkill("scout:reactor"), () => getUnlockedShipSkills().length, [0, 1]],
])("%s costs exactly %i coins", (_, price, buy, read, [before, after]) => {
  // One coin short must change nothing: with 115 coins the hull stays at 100 and the coins at 115.
  // With 116 it reaches 121 and no coins are left.
  progress.coins = price - 1;
  buy();
  expect([read(), progress.coins]).toEqual([before, price - 1]);
  expect(element("#statusDisplay").textContent).toMatch(/^Collect more coins/);
  progress.coins = price;
  buy();
  expect([read(), progress.coins]).toEqual([after, 0]);
});

test("without https, texts can still be copied, even in a dialog", async () => {
  // Browsers leave `navigator.clipboard` undefined on pages without a secure context.
  vi.spyOn(navigator, "clipboard", "get").mockReturnValue(undefined as unknown as Clipboard);
  const copied: string[] = [];
  // The event's target shows which text area was copied from, and its value is the copied text.
  const onCopy = ({ target }: ClipboardEvent) => copied.push((target as HTMLTextAreaElement).value);
  document.addEventListener("copy", onCopy);
  const dialog = document.createElement("dialog");
  const button = document.createElement("button");
  // Adds the result after the text, so the array also proves that the copy came before the reply.
  button.onclick = async () => copied.push(String(await copyText("two\nlines", "Invite link")));
  dialog.append(button);
  showDialog(dialog);
  // Registered before the first assertion, so the cleanup also happens if the test fails.
  onTestFinished(() => {
    vi.restoreAllMocks();
    document.removeEventListener("copy", onCopy);
    dialog.remove();
  });
  await userEvent.click(button);
  await expect.poll(() => copied).toEqual(["two\nlines", "true"]);
  // Copying moves the focus to a text area, and it has to come back to the button.
  expect(document.activeElement).toBe(button);
});

test("after a run the menu is scrolled to the launch button", () => {
  const content = element(".dv-content");
  content.scrollTo(0, 400);
  // Without this check the final 0 would prove nothing on a page too short to scroll.
  expect(content.scrollTop).toBeGreaterThan(0);
  ops.startGame();
  ops.gameOver();
  expect([isVisible("#dvLaunch"), content.scrollTop]).toEqual([true, 0]);
});

test("an armor upgrade during a run strengthens the ship and the carrier at once", () => {
  ops.startGame();
  // Values with room to grow: armor goes from 5 to 27 and the carrier from 1000 to 1023, while the
  // health of 50 must stay as it is.
  Object.assign(run, { playerArmor: 5, playerHealth: 50, carrierIntegrity: 1000 });
  progress.coins = 500;
  upgradePlayerStat("armor");
  expect([run.playerArmor, run.playerHealth, run.carrierIntegrity]).toEqual([27, 50, 1023]);
});

test("only the notice of the last upgrade is visible", () => {
  progress.coins = 1000;
  for (let i = 0; i < 3; i++) upgradeWeapon("pulse");
  // Searches for every element with this id, since a leftover notice would be a duplicate that a
  // search for one element misses.
  const replies = [...document.querySelectorAll("#menuReply")].map(({ textContent }) => textContent);
  expect(replies).toEqual([expect.stringContaining("upgraded to level 4")]);
});

test("completed quests pay once and share a notice", () => {
  ops.endNotices(""); // from other tests
  // 50 coins in one run reach the quests for 10, 25 and 50 together.
  Object.assign(run, { gameRunning: true, runCoins: 50, score: 0, runStartTime: 0 });
  awardCompletedQuests();
  // The second call must pay nothing: the coins stay at 120, the sum of the three rewards.
  awardCompletedQuests();
  expect([progress.completedQuests, progress.coins]).toEqual([["coin_10", "coin_25", "coin_50"], 120]);
  drawFrames(1);
  expect(element("#virizaMegaToastWrap").textContent).toContain("3 missions completed. Reward: 120 coins.");
  // The flag was set by hand without starting a run, so it is cleared before the next reset would
  // call `gameOver` for it.
  run.gameRunning = false;
});

test("a redraw keeps half-typed text, and Enter in a text field doesn't start a run", async () => {
  run.currentShopTab = "cosmetics";
  ops.openMenuPage("shop");
  await userEvent.fill(browser.getByLabelText("Search shop"), "gold");
  // Redraws between two pieces of typing. The rest, " c", only lands behind "gold" if the focus
  // and the caret survive.
  ops.renderMenus();
  await userEvent.keyboard(" c{Enter}");
  expect([document.activeElement?.id, element<HTMLInputElement>("#virizaV106ShopSearch").value]).toEqual([
    "virizaV106ShopSearch",
    "gold c",
  ]);
  expect([run.gameRunning, element("#virizaV106ShopCount").textContent]).toEqual([false, "1 of 4 visible"]);
  // The reset before each test doesn't touch the search text.
  await userEvent.fill(browser.getByLabelText("Search shop"), "");
});

test("pressing Enter again on a button that the first press disabled doesn't start a run", async () => {
  // Exactly the price of the second level of the starting weapon, so the first press spends
  // everything and disables the button.
  progress.coins = 92;
  ops.renderMenus();
  element("#rgCard button").focus();
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => document.activeElement).toBe(document.body); // the coins are spent
  await userEvent.keyboard("{Enter}");
  expect([progress.coins, run.gameRunning]).toEqual([0, false]);
  // Another key in between ends the block, and Enter starts a run again.
  await userEvent.keyboard("{Shift}{Enter}");
  expect(run.gameRunning).toBe(true);
});

test("if no shop item matches the filters, the list says so and can reset them", async () => {
  run.currentShopTab = "cosmetics";
  ops.openMenuPage("shop");
  // With fresh progress the gold item isn't owned, so the two filters together leave nothing.
  await userEvent.selectOptions(browser.getByLabelText("Filter shop items"), "Owned");
  await userEvent.fill(browser.getByLabelText("Search shop"), "gold");
  expect(element("#shopList").textContent).toContain("Nothing here fits “Owned” and “gold”.");
  await userEvent.click(browser.getByText("Show all items"));
  expect([
    element<HTMLSelectElement>("#virizaV106ShopView").value,
    element("#virizaV106ShopCount").textContent,
  ]).toEqual(["all", "4 of 4 visible"]);
});

test("closing the shop that was opened at a checkpoint leads back there", () => {
  ops.startGame();
  ops.showRewardPause("level", "Sector done.");
  expect([isVisible("#rewardOverlay"), isVisible("#dvMenu")]).toEqual([true, false]);
  openRewardShop();
  drawFrames(1);
  expect([isVisible("#rewardOverlay"), isVisible('.dv-page[data-page="shop"]')]).toEqual([false, true]);
  // The same button that leads back to a run has to show the checkpoint again here.
  element(".dv-resume").click();
  expect([isVisible("#rewardOverlay"), isVisible("#menu")]).toEqual([true, false]);
});

test("only the topmost dialog gets keys, and Escape closes one dialog at a time", async () => {
  ops.startGame();
  ops.toggleMenu();
  // With a button focused, Enter would press it, and the test would say nothing about the keys of
  // the dialogs.
  (document.activeElement as HTMLElement).blur();
  const panel = document.createElement("dialog");
  panel.innerHTML = "<p>A panel</p><input>";
  showDialog(panel);
  // Not awaited yet: the promise settles when the question is closed below.
  const answer = ops.mayLeaveRun("Log out?");
  const open = () => [document.querySelectorAll("dialog[open]").length, run.menuOpen];

  (document.activeElement as HTMLElement).blur();
  // Enter must not answer the question, and "w" must not reach the ship's controls.
  await userEvent.keyboard("{Enter}w");
  expect([...open(), run.keys.w]).toEqual([2, true, false]);
  // Holds Escape for three key-down events. Only the question closes, with the answer false; the
  // panel below it stays.
  await userEvent.keyboard("{Escape>3/}");
  expect([...open(), await answer]).toEqual([1, true, false]);
  panel.querySelector("input")?.focus();
  await userEvent.keyboard("wp{Escape}");
  expect([...open(), panel.querySelector("input")?.value]).toEqual([0, true, "wp"]);
  // Four events, an even number: if each one toggled the menu, it would be open again at the end.
  await userEvent.keyboard("{Escape>4/}");
  expect([run.menuOpen, run.menuPauseActive]).toEqual([false, false]);
  panel.remove();
});

test("holding Enter on a button doesn't also confirm the dialog that it opens", async () => {
  ops.startGame();
  ops.toggleMenu();
  element("#dvLogout").focus();
  // Five key-down events: the first opens the question, and the repeats must not press its
  // buttons.
  await userEvent.keyboard("{Enter>5/}");
  expect([element(".question p").textContent, run.gameRunning]).toEqual([
    "Log out?\n\nThis will CANCEL your current sector immediately.\n\nContinue?",
    true,
  ]);
  await userEvent.keyboard("{Escape}");
  expect([document.querySelector("dialog[open]"), run.gameRunning, isVisible("#menu")]).toEqual([null, true, true]);
});
