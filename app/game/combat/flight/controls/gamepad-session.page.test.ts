/** A long session played with only a gamepad. */
import { expect, test, vi } from "vitest";
import { acceptTaps, advance, drawFrames, openGame } from "../../../../../test/open-game";
import { clock } from "../../../core/loop/clock";
import { ops } from "../../../core/operations";
import { services } from "../../../core/services";
import { progress } from "../../../core/state/progress";
import { run } from "../../../core/state/run";
import { getPlayerUpgradeCost } from "../../../progression/balance/ship-strength";

/**
 * `pad` refers to this same array, so an entry replaced here is what the game reads on its next
 * frame. The 17 entries give each index from 0 to 16 a state.
 */
const buttons = Array.from({ length: 17 }, () => ({ pressed: false }));
const pad = { index: 0, connected: true, mapping: "standard", axes: [0, 0], buttons } as unknown as Gamepad;
const [A, START, UP, DOWN, LEFT, RIGHT] = [0, 9, 12, 13, 14, 15] as const;

/**
 * One frame with the button down and one with it up. The game counts a press only if the button
 * was up at the previous reading, so without the second frame a repeated button would be ignored.
 */
function press(button: number): void {
  for (const pressed of [true, false]) {
    buttons[button] = { pressed };
    clock.skip(300);
    drawFrames(1);
  }
}

/** Moves the focus to a control with the D-pad, as a player would, and presses A. */
function choose(selector: string): void {
  const goal = document.querySelector<HTMLElement>(selector);
  if (!goal) throw new Error(`There is no ${selector}.`);
  const path: string[] = [];
  // A control that already has the focus needs no steps and gets A straight away.
  for (let step = 0; document.activeElement !== goal; step++) {
    const from = (document.activeElement as HTMLElement).getBoundingClientRect();
    const to = goal.getBoundingClientRect();
    const x = to.x + to.width / 2 - from.x - from.width / 2;
    const y = to.y + to.height / 2 - from.y - from.height / 2;
    const [across, along] = [x > 0 ? RIGHT : LEFT, y > 0 ? DOWN : UP];
    // The longer distance goes first: with x = 120 and y = -40 this tries RIGHT, then UP if the
    // focus stayed where it was.
    const wanted = Math.abs(x) > Math.abs(y) ? [across, along] : [along, across];
    const before = document.activeElement;
    press(wanted[0] as number);
    if (document.activeElement === before) press(wanted[1] as number);
    path.push(document.activeElement?.id || document.activeElement?.textContent?.trim().slice(0, 20) || "");
    // Gives up in the 27th round, so that a layout in which the focus goes in circles fails with
    // the path it took instead of hanging.
    if (step > 25) throw new Error(`The focus does not reach ${selector}: ${path.join(" > ")}`);
  }
  press(A);
}

test("sign in, shop, fly, pass a checkpoint, lose and launch again", async () => {
  navigator.getGamepads = () => [pad];
  await openGame(1, { signedIn: false });
  drawFrames(2);
  choose("#dvGuestPlay");
  await expect.poll(() => run.gameRunning).toBe(true);
  progress.coins = 5000;

  press(START);
  expect([run.menuOpen, run.menuPauseActive]).toEqual([true, true]);
  choose('.dv-nav-item[data-page="shop"]');
  choose('.dv-page[data-page="shop"] .dv-btn.primary:enabled');
  expect(progress.coins).toBeLessThan(5000);
  choose("#virizaV106CarrierDetails summary");
  choose('[data-carrier-upgrade="hull"]');
  expect(progress.carrierBaseUpgrades?.hull).toBe(1);
  // In flight START triggers the pause action directly; with the menu open over a running game it
  // goes through `resumeOrLaunch`, which triggers the same action to get back.
  press(START);
  expect(run.menuOpen).toBe(false);

  Object.assign(pad, { axes: [1, 0] }); // the first wave requires the player to fly
  drawFrames(60);
  Object.assign(pad, { axes: [0, 0] });
  // Refilling hull and carrier before each stretch keeps the run alive until the checkpoint sets
  // `rewardPause`. After 200 rounds without one, the expectation below fails.
  for (let i = 0; i < 200 && !run.rewardPause; i++) {
    Object.assign(run, { playerHealth: ops.getMaxHealth(), carrierIntegrity: run.carrierMaxIntegrity });
    advance(120);
  }
  drawFrames(2);
  for (let i = 0; i < 3; i++) press(A); // still meant for the fight
  expect(run.rewardPause).not.toBeNull();
  acceptTaps();
  choose("#rewardContinueButton");
  expect([run.gameRunning, run.rewardPause]).toEqual([true, null]);

  // Two presses of A with one step to the right between them must add up to a single stack of a
  // single perk.
  services.virizaPerks?.showOffer(services.virizaPerks.perks.slice(0, 3));
  acceptTaps();
  press(A);
  press(RIGHT);
  press(A);
  expect(services.virizaPerks?.run.stacks).toEqual({ loader: 1 });

  ops.gameOver("The hull gave way.");
  // The menu doesn't have to open at once after the loss, so each attempt draws 30 more frames
  // before it looks again.
  await vi.waitFor(() => {
    drawFrames(30);
    expect(run.menuOpen).toBe(true);
  }, 60_000);
  press(START);
  await expect.poll(() => [run.gameRunning, run.menuOpen]).toEqual([true, false]);
});

// Continues from the test before: the run launched at its end is still going, so the first START
// pauses it and opens the menu.
test("scroll a page without controls, and launch an earlier sector from the map", async () => {
  progress.bestSector = 9;
  press(START);
  choose('.dv-nav-item[data-page="missions"]');
  press(RIGHT);
  const content = document.querySelector(".dv-content") as HTMLElement;
  const left = () => content.scrollHeight - content.clientHeight - content.scrollTop;
  // Stops within a pixel of the end, because scroll positions can be fractional.
  for (let step = 0; step < 12 && left() > 1; step++) press(DOWN);
  expect(left()).toBeLessThan(2);

  // The last coins are spent: navigation continues from the button that is now disabled.
  choose('.dv-nav-item[data-page="shop"]');
  // Exactly the price of one upgrade, so the purchase leaves 0 coins. The menus are rendered again
  // because the coins were changed behind their back.
  progress.coins = getPlayerUpgradeCost("armor");
  ops.renderMenus();
  choose('[data-upgrade-stat="armor"]');
  press(A);
  press(UP);
  expect([progress.coins, document.activeElement?.closest(".dv-content")]).toEqual([0, content]);

  choose('.dv-nav-item[data-page="campaign"]');
  choose('[data-sector="4"]');
  press(A);
  expect(document.activeElement?.id).toBe("campaignLaunchButton");
  press(A);
  choose('.question [value="ok"]');
  // `levelIndex` counts from 0, so sector 4 is 3.
  await expect.poll(() => [run.levelIndex, run.menuOpen]).toEqual([3, false]);
});
