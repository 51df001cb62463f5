import { beforeAll, beforeEach, expect, test } from "vitest";
import { page as browser, userEvent } from "vitest/browser";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getWeaponLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { changeStoryPrefs } from "../../core/state/settings";
import { renderRewardChoices } from "../../progression/run/checkpoint-view";
import { getWaveProgressSummary } from "../../progression/run/wave-progress";

beforeAll(async () => {
  await openGame();
  changeStoryPrefs({ radio: false }); // hints wait for it
});
beforeEach(async () => {
  Object.assign(progress, { tutorialComplete: false, sectorFailures: {}, coins: 0, bestScore: 0 });
  await ops.startGame();
  drawFrames(1);
});

const coach = () => services.virizaOnboarding?.training();
const step = () => document.getElementById("dvCoach")?.dataset.step;
/** Lets so many seconds pass for what only looks, in frames of a tenth of a second. */
function watch(seconds: number): void {
  for (let i = 0; i < 10 * seconds; i++) emit("frame", clock.now(), 6);
}

test("a hint comes once, and waits for the coach", async () => {
  services.virizaOnboarding?.skip();
  for (const seconds of [0.3, 6]) {
    // Cut short, it comes again the next time.
    services.virizaHints?.show("coins");
    drawFrames(1);
    expect(document.querySelector("#dvHint.visible")?.textContent).toContain("Spend them in the Hangar");
    watch(seconds);
    ops.endBanner("dvHint");
  }
  services.virizaHints?.show("coins");
  drawFrames(1);
  expect(document.querySelector("#dvHint.visible")).toBeNull();
});

test("a hint that is no longer true waits for its next time", async () => {
  services.virizaHints?.show("wave"); // told too late: the run is over
  await ops.startGame();
  services.virizaOnboarding?.skip();
  const hint = () => document.querySelector("#dvHint.visible")?.textContent ?? "";
  services.virizaHints?.show("lowHull"); // mended before anybody could say it
  services.virizaHints?.show("powerup"); // taken, too
  watch(6);
  expect(hint()).toBe("");
  run.playerHealth = 10;
  ops.updateHud();
  watch(0.2);
  expect(hint()).toContain("Hull low");
});

test("the coach waits for each thing to be done, and goes on by itself", async () => {
  expect([step(), ops.isCoachSpeaking()]).toEqual(["move", true]);
  // Its time stands behind a menu.
  const { seenMs } = coach() ?? {};
  ops.toggleMenu();
  watch(20);
  expect([coach()?.seenMs, ops.isCoachSpeaking()]).toEqual([seenMs, false]);
  ops.toggleMenu();

  await userEvent.keyboard("{w>}");
  advance(60);
  await userEvent.keyboard("{/w}");
  watch(0.1);
  expect([step(), document.querySelector("#dvCoach.ok")]).toEqual(["move", expect.anything()]);
  watch(0.5);
  expect(step()).toBe("dash");
  expect(document.querySelector(".dv-coach-target")?.id).toBe("virizaV106DashButton");

  services.VirizaControlsV107?.trigger("ability"); // not what it waits for
  watch(1);
  expect(step()).toBe("dash");
  watch(10);
  expect(step()).toBe("ability");
  watch(10.5);
  expect(step()).toBe("goal");
  watch(6);
  expect([coach(), document.querySelector(".dv-coach-target")]).toEqual([null, null]);
});

test("Enter skips the coach, but not out of a text field", async () => {
  const field = document.createElement("input");
  document.body.append(field);
  field.focus();
  await userEvent.keyboard("{Enter}");
  expect(coach()).not.toBeNull();
  field.remove();
  await userEvent.keyboard("{Enter}");
  expect(coach()).toBeNull();
});

test("the training starts lively and cannot be lost with the ship", () => {
  expect([run.obstacles.length, ops.getWavePlan()]).toMatchObject([3, { regularTarget: 9, enemyTarget: 0 }]);
  run.playerArmor = 0;
  run.playerHealth = 50;
  ops.applyPlayerDamage(40);
  expect(run.playerHealth).toBe(30);

  run.playerHitGraceUntil = 0;
  ops.applyPlayerDamage(400);
  expect([run.gameRunning, run.playerHealth, run.playerArmor]).toEqual([true, 70, ops.getMaxArmor()]);
  expect(ops.applyPlayerDamage(400)).toBe(false); // three seconds out of reach
  expect(ops.spawnGroundHazard(clock.now())).toBeUndefined();
  advance(60 * 30);
  expect(run.currentDangerEvent).toBeNull();
  // Without the pilot the wave never ends, the guns earn nothing more, and the coach asks again.
  const { coins } = progress;
  services.virizaOnboarding?.skip();
  advance(60 * 30);
  expect(coach()?.index).toBe(0);
  expect([getWaveProgressSummary().totalDone, progress.coins]).toEqual([8, coins]);
  // What they shoot down does not look like a strike on the deck.
  const red = document.getElementById("virizaV41DamageOverlay") as HTMLElement;
  for (const flash of red.getAnimations()) flash.cancel();
  ops.damageViriza(ops.spawnObstacle(clock.now()) as VirizaRecord, 1e6, 0xffffff);
  expect(red.getAnimations()).toEqual([]);
  expect(progress.sectorFailures).toEqual({});
});

const shown = (selector: string) => document.querySelector(`#dvDeathScreen[open] ${selector}`)?.textContent?.trim();

/** Words on screen outside the defeat screen; those for screen readers aside. */
function readThrough(): string[] {
  const others = [
    ...document.querySelectorAll<HTMLElement>("body *:not(#dvDeathScreen, #dvDeathScreen *, .sr-only, .sr-only *)"),
  ];
  const hasWords = ({ childNodes }: Node) =>
    [...childNodes].some((child) => child instanceof Text && child.data.trim());
  const seen = others.filter(
    (e) => hasWords(e) && e.checkVisibility({ visibilityProperty: true, opacityProperty: true }),
  );
  return seen.map((e) => `${e.closest("[id]")?.id}: ${e.textContent?.trim()}`);
}

test("a defeat names its cause, sells the next upgrade, brings help the second time and is one press from the next try", async () => {
  progress.tutorialComplete = true;
  const help = /sector 1: enemies 15% weaker, 20% less damage taken\.$/;
  for (const [cause, tip, assist] of [
    [
      "Boss hull impact. Keep distance and target the core.",
      /^Enemy shots hurt the most\. .* Space to dodge/,
      undefined,
    ],
    ["Seeker mine! Keep moving or dash through them.", /^Coins buy upgrades/, expect.stringMatching(help)],
  ] as const) {
    await ops.startGame();
    run.playerArmor = 0;
    run.playerHealth = 1;
    progress.coins = 200;
    ops.applyPlayerDamage(40, cause);
    clock.skip(1300); // the ship breaks up
    watch(2);
    expect(shown("#dvDeathTitle")).toBe("Ship destroyed");
    expect(readThrough()).toEqual([]);
    expect(shown(".dv-death-cause")).toBe(cause);
    expect(shown(".dv-death-tip")).toMatch(tip);
    expect(shown(".dv-death-assist")).toEqual(assist);
  }
  ops.showMegaToast("A goal is reached.", "goal");
  drawFrames(1);
  expect(readThrough()).toEqual([]);
  const level = getWeaponLevel(progress.weapon);
  await browser.getByRole("button", { name: /^Upgrade .* level/ }).click();
  expect(getWeaponLevel(progress.weapon)).toBe(level + 1);

  await new Promise((done) => setTimeout(done, 400)); // keys that still fight press nothing
  await browser.getByRole("button", { name: "Try again" }).click();
  await expect.poll(() => run.gameRunning).toBe(true);
  expect(shown("h2")).toBeUndefined();
  drawFrames(1);
  expect(document.querySelector(".stage-banner")?.textContent).toMatch(
    /after 2 attempts, this sector's enemies are 15%/,
  );

  ops.gameOver("Left with everything intact.");
  expect([shown("h2"), progress.sectorFailures]).toEqual([undefined, { 1: 2 }]);
});

test("a newcomer's checkpoint asks one question", () => {
  ops.showRewardPause("wave", "Wave done.");
  const buttons = () =>
    [...document.querySelectorAll("#rewardOverlay button")].filter((b) => b.checkVisibility()).length;
  expect(buttons()).toBe(4);
  progress.maxSector = 3;
  renderRewardChoices();
  expect(buttons()).toBe(7);
  progress.maxSector = 1;
});
