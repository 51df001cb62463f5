/*
 * Plays the opening of the game in a browser page: tutorial, first hints, training run, defeat
 * screen and checkpoint buttons. The game opens once, so module state such as `run`, `progress`
 * and the record of read hints carries over between tests, and what one test changes can reach the
 * next. Before each test some progress fields are reset and a new run starts. The tests then set
 * state directly, let time pass with `advance`, `passSeconds` or `clock.skip`, and read the result
 * from the DOM or the state objects.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { page as browser, userEvent } from "vitest/browser";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { damageViriza } from "../../combat/threats/hurt-meteor";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getWeaponLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { changeStoryPrefs } from "../../core/state/settings";
import { stage } from "../../core/state/stage";
import { renderRewardChoices } from "../../progression/run/checkpoint-view";
import { getWaveProgressSummary } from "../../progression/run/wave-progress";

beforeAll(async () => {
  await openGame();
  changeStoryPrefs({ radio: false }); // hints wait for the radio
});
beforeEach(async () => {
  // Reset before the run starts, so that it begins with the tutorial still to do. Other fields,
  // such as `maxSector`, keep their values, so a test that changes them must restore them.
  Object.assign(progress, { tutorialComplete: false, sectorFailures: {}, coins: 0, bestScore: 0 });
  await ops.startGame();
  drawFrames(1);
});

/**
 * Null once the tutorial has ended or been skipped. Several tests rely on that to tell whether it
 * runs.
 */
const tutorial = () => services.virizaOnboarding?.training();
const step = () => document.getElementById("dvCoach")?.dataset.step;
/** Advances frames without simulation steps, 100 ms each. */
function passSeconds(seconds: number): void {
  // Ten frames make a second, so 0.3 seconds are 3 frames and 10.5 seconds are 105.
  for (let i = 0; i < 10 * seconds; i++) emit("frame", clock.now(), 6);
}

test("a hint waits for the tutorial, and appears until it has been read", async () => {
  services.virizaOnboarding?.skip();
  // The first pass ends the banner after 0.3 seconds, which leaves the hint unread, so the second
  // pass can show it again. Six seconds exceed the 4.5 that a hint stays up, so it then counts as
  // read and the last `show` does nothing.
  for (const seconds of [0.3, 6]) {
    // After 0.3 seconds it hasn't been read, so it appears again.
    services.virizaHints?.show("coins");
    drawFrames(1);
    expect(document.querySelector("#dvHint.visible")?.textContent).toContain("Spend them in the Hangar");
    passSeconds(seconds);
    ops.endBanner("dvHint");
  }
  services.virizaHints?.show("coins");
  drawFrames(1);
  expect(document.querySelector("#dvHint.visible")).toBeNull();
});

test("a hint that is no longer true waits for the next occasion", async () => {
  services.virizaHints?.show("wave"); // dropped, because a new run starts
  await ops.startGame();
  services.virizaOnboarding?.skip();
  const hint = () => document.querySelector("#dvHint.visible")?.textContent ?? "";
  // Both hints are queued, but their conditions are false when their turn comes. They are dropped
  // without being marked as read.
  services.virizaHints?.show("lowHull"); // the hull is full
  services.virizaHints?.show("powerup"); // there is no power-up
  passSeconds(6);
  expect(hint()).toBe("");
  run.playerHealth = 10;
  // The HUD update queues the hint about the hull again, this time with 10 hull points left. That
  // only works because the earlier drop didn't record it.
  ops.updateHud();
  passSeconds(0.2);
  expect(hint()).toContain("Hull low");
});

test("the tutorial continues when a step is done, or after a while", async () => {
  expect([step(), ops.isCoachSpeaking()]).toEqual(["move", true]);
  // Its time stops while the menu is open.
  const { seenMs } = tutorial() ?? {};
  ops.toggleMenu();
  passSeconds(20);
  expect([tutorial()?.seenMs, ops.isCoachSpeaking()]).toEqual([seenMs, false]);
  ops.toggleMenu();

  await userEvent.keyboard("{w>}");
  advance(60);
  await userEvent.keyboard("{/w}");
  // A completed step stays for a moment with the class `ok`. After 0.1 seconds it is still "move",
  // and half a second later the next step is there.
  passSeconds(0.1);
  expect([step(), document.querySelector("#dvCoach.ok")]).toEqual(["move", expect.anything()]);
  passSeconds(0.5);
  expect(step()).toBe("dash");
  expect(document.querySelector(".dv-coach-target")?.id).toBe("virizaV106DashButton");

  services.VirizaControlsV107?.trigger("ability"); // doesn't count for the dash step
  passSeconds(1);
  expect(step()).toBe("dash");
  // Nobody dashes, so this step ends by itself. It was still there after 1 second and is gone
  // after 11.
  passSeconds(10);
  expect(step()).toBe("ability");
  passSeconds(10.5);
  expect(step()).toBe("goal");
  passSeconds(6);
  expect([tutorial(), document.querySelector(".dv-coach-target")]).toEqual([null, null]);
});

test("Enter skips the tutorial, except in a text field", async () => {
  const field = document.createElement("input");
  document.body.append(field);
  field.focus();
  await userEvent.keyboard("{Enter}");
  expect(tutorial()).not.toBeNull();
  field.remove();
  await userEvent.keyboard("{Enter}");
  expect(tutorial()).toBeNull();
});

test("the training run has its own rules, and losing the ship repairs it", () => {
  // `toMatchObject` ignores the other fields of the wave plan.
  expect([run.obstacles.length, ops.getWavePlan()]).toMatchObject([3, { regularTarget: 9, enemyTarget: 0 }]);
  // Without armor the hull takes the whole hit. Only 20 of the 40 points arrive in training, so 50
  // becomes 30.
  run.playerArmor = 0;
  run.playerHealth = 50;
  ops.applyPlayerDamage(40);
  expect(run.playerHealth).toBe(30);

  // Ends the grace period that the last hit began, otherwise the next one wouldn't count.
  run.playerHitGraceUntil = 0;
  ops.applyPlayerDamage(400);
  expect([run.gameRunning, run.playerHealth, run.playerArmor]).toEqual([true, 70, ops.getMaxArmor()]);
  expect(ops.applyPlayerDamage(400)).toBe(false); // invulnerable for three seconds
  expect(ops.spawnGroundHazard(clock.now())).toBeUndefined();
  advance(60 * 30);
  expect(run.currentDangerEvent).toBeNull();
  // If the player does nothing, the wave never ends, the guns earn no more coins, and the tutorial starts again.
  const { coins } = progress;
  services.virizaOnboarding?.skip();
  advance(60 * 30);
  expect(tutorial()?.index).toBe(0);
  // The target is 9, so a count that stops at 8 keeps the wave open.
  expect([getWaveProgressSummary().totalDone, progress.coins]).toEqual([8, coins]);
  // Meteors that don't count must not flash the screen red, as hits on the carrier do.
  const red = document.getElementById("virizaV41DamageOverlay") as HTMLElement;
  // Earlier hits may have left animations running. Without them, the list below can only contain a
  // flash from this meteor.
  for (const flash of red.getAnimations()) flash.cancel();
  damageViriza(ops.spawnObstacle(clock.now()) as VirizaRecord, 1e6, 0xffffff);
  expect(red.getAnimations()).toEqual([]);
  // The ship was lost above, but a loss in training isn't counted as a defeat in the sector.
  expect(progress.sectorFailures).toEqual({});
  // A player who has flown about counts as active, even when the ship is back in the middle.
  const { player } = stage;
  player.position.x += 3;
  // The step between the two moves lets the game notice the ship away from the middle. Without it,
  // the position would look unchanged.
  advance(1);
  player.position.x -= 3;
  damageViriza(ops.spawnObstacle(clock.now()) as VirizaRecord, 1e6, 0xffffff);
  expect(progress.coins).toBeGreaterThan(coins);
});

/**
 * Undefined if the element is missing or the screen is closed, so `shown("h2")` also tells whether
 * the screen is open.
 */
const shown = (selector: string) => document.querySelector(`#dvDeathScreen[open] ${selector}`)?.textContent?.trim();

/** Visible texts outside the defeat screen. */
function textsBehindScreen(): string[] {
  const others = [
    ...document.querySelectorAll<HTMLElement>("body *:not(#dvDeathScreen, #dvDeathScreen *, .sr-only, .sr-only *)"),
  ];
  // Looks only at an element's own text nodes, so that a text isn't reported again for each of its
  // ancestors.
  const hasText = ({ childNodes }: Node) => [...childNodes].some((child) => child instanceof Text && child.data.trim());
  const visible = others.filter(
    (e) => hasText(e) && e.checkVisibility({ visibilityProperty: true, opacityProperty: true }),
  );
  // The nearest id tells where the text is when an assertion fails.
  return visible.map((e) => `${e.closest("[id]")?.id}: ${e.textContent?.trim()}`);
}

test("the defeat screen shows the cause, a tip, help after two defeats, and the next upgrade, and restarts the run", async () => {
  // The run from `beforeEach` has already started as training. The `startGame` in the loop
  // replaces it with a normal one.
  progress.tutorialComplete = true;
  run.score = 900; // the best one, in the run that is replaced
  const help = /sector 1: enemies 15% weaker, 20% less damage taken\.$/;
  // The order matters, because the defeats add up: after the first there is no help and the
  // element is missing, after the second it appears.
  for (const [cause, tip, assist] of [
    [
      "Boss hull impact. Keep distance and target the core.",
      /^Enemy shots hurt the most\. .* Space to dodge/,
      undefined,
    ],
    ["Seeker mine! Keep moving or dash through them.", /^Coins buy upgrades/, expect.stringMatching(help)],
  ] as const) {
    await ops.startGame();
    // Set after `startGame`, so that the values belong to the new run. With 1 hull point and no
    // armor, a hit of 40 destroys the ship.
    run.playerArmor = 0;
    run.playerHealth = 1;
    progress.coins = 200;
    ops.applyPlayerDamage(40, cause);
    clock.skip(1300); // the ship breaks up
    passSeconds(2);
    expect(shown("#dvDeathTitle")).toBe("Ship destroyed");
    expect(textsBehindScreen()).toEqual([]);
    expect(shown(".dv-death-cause")).toBe(cause);
    expect(shown(".dv-death-tip")).toMatch(tip);
    expect(shown(".dv-death-assist")).toEqual(assist);
    expect(shown(".dv-death-best")).toBe("Best score: 900");
  }
  // A toast that arrives while the defeat screen is open must not show through behind it.
  ops.showMegaToast("A goal is reached.", "goal");
  drawFrames(1);
  expect(textsBehindScreen()).toEqual([]);
  const level = getWeaponLevel(progress.weapon);
  await browser.getByRole("button", { name: /^Upgrade .* level/ }).click();
  expect(getWeaponLevel(progress.weapon)).toBe(level + 1);

  await new Promise((done) => setTimeout(done, 400)); // the screen ignores clicks at first
  await browser.getByRole("button", { name: "Try again" }).click();
  // The click returns before the new run has started, so this polls.
  await expect.poll(() => run.gameRunning).toBe(true);
  expect(shown("h2")).toBeUndefined();
  drawFrames(1);
  expect(document.querySelector(".stage-banner")?.textContent).toMatch(
    /after 2 attempts, this sector's enemies are 15%/,
  );

  // Ending a run with an intact ship isn't a defeat: no screen opens, and sector 1 stays at 2
  // failures.
  ops.gameOver("Left with everything intact.");
  expect([shown("h2"), progress.sectorFailures]).toEqual([undefined, { 1: 2 }]);
});

test("checkpoints have fewer buttons for new pilots", () => {
  ops.showRewardPause("wave", "Wave done.");
  const buttons = () =>
    [...document.querySelectorAll("#rewardOverlay button")].filter((b) => b.checkVisibility()).length;
  expect(buttons()).toBe(4);
  progress.maxSector = 3;
  renderRewardChoices();
  expect(buttons()).toBe(7);
  // `beforeEach` doesn't reset this field.
  progress.maxSector = 1;
});
