/**
 * Every place and every voice of the cockpit at once, with the longest names and numbers: nothing covers anything.
 * Whoever adds an element to the cockpit puts it here, in place of its stand-in.
 */
import { html, render } from "lit-html";
import { beforeAll, expect, test } from "vitest";
import { page as browser } from "vitest/browser";
import { drawFrames, openGame } from "../../../test/open-game";
import { clock } from "../core/clock";
import { ops } from "../core/operations";
import { progress } from "../core/progress";
import type { EnemyRecord } from "../core/records";
import { run } from "../core/run";
import { services } from "../core/services";
import type { CockpitPlace } from "./places";

const chip = (name: string) => html`<span class="cockpit-chip"><i>◆</i><span>${name}</span></span>`;

/** What is still to come, in the size that it will have on a desk's screen and on a phone. */
const STAND_INS: [CockpitPlace, string, unknown][] = [
  ["effects", "evBar", chip("Golden shower 24 s")],
  ["effects", "prkChips", Array.from({ length: 8 }, (_, index) => chip(`Second Wind ${index + 1}`))],
  [
    "radio",
    "dvRadio",
    html`<div class="cockpit-card">Commander Ostrava: Falcon, the Vireon needs you over the port deck now.</div>`,
  ],
  [
    "squad",
    "coopSquad",
    ["Wingman-of-18-char", "Two", "Three"].map((name) => html`<span class="cockpit-card mate">${name}</span>`),
  ],
  [
    "offer",
    "prkOffer",
    ["Second Wind", "Chain Blast", "Wingmen"].map(
      (name) =>
        html`<button class="cockpit-button perk">${name}<small>Meteors that you shoot down burst and hurt what is near.</small></button>`,
    ),
  ],
];

const STYLE = `
  #coopSquad { display: grid; gap: 6px; }
  #prkOffer { display: grid; grid-template-columns: repeat(3, minmax(0, 188px)); gap: 8px; }
  .perk small { display: block; margin-top: 6px; font-size: 11px; }
  :is([data-layout="upright"], [data-layout="lying"]) {
    #coopSquad { display: flex; }
    .mate { width: 30px; height: 12px; padding: 0; font-size: 0; }
    .perk { font-size: 12px; }
  }
`;

// Fills the cockpit once for all cases below. The game has to be started first, because the
// records written afterwards belong to a running flight, and the HUD is updated last so that it
// shows them.
beforeAll(async () => {
  await openGame();
  progress.tutorialComplete = true;
  document.head.append(Object.assign(document.createElement("style"), { textContent: STYLE }));
  await ops.startGame();
  drawFrames(1);
  for (const [place, id, content] of STAND_INS) {
    const element = document.createElement("div");
    element.id = id;
    render(content, element);
    ops.placeInCockpit(place, element);
  }
  // Gives every type at once, so that their displays stand side by side. Without the service the
  // loop has nothing to go through.
  for (const { id } of services.virizaGameplayV3?.types ?? []) services.virizaGameplayV3?.give(id);
  // Without an end, the boost is still there when the last size is measured.
  ops.activateShipBoost("Guardian Matrix", Number.POSITIVE_INFINITY, {}, 0xffffff);
  Object.assign(run, { score: 8_888_888, levelCoins: 88_888, levelIndex: 50, comboStreak: 88 });
  progress.coins = 8_888_888;
  // The carrier's shop is open in countdowns.
  run.wavePauseUntil = clock.now() + 60_000;
  ops.spawnEnemyShip(clock.now(), true);
  // Needs the enemy spawned just above, as it writes to the first record. Health equals its
  // maximum, so both numbers are at their longest.
  Object.assign(run.enemies[0] as EnemyRecord, { health: 98_765, maxHealth: 98_765 });
  ops.updateHud();
});

/** What the pilot sees as one thing each. */
const THINGS = [
  "#virizaV40Vitals",
  "#virizaV40Boss",
  "#virizaV40Wave",
  "#virizaV106RunStats",
  "#virizaV40Carrier",
  "#menuButton",
  "#virizaV106DashButton",
  "#universalAbilityHud",
  "#slvCard",
  "#cdPanel",
  "#cdBadge",
  ...STAND_INS.filter(([place]) => place !== "effects").map(([, id]) => `#${id}`),
  '[data-place="effects"]',
  ".stage-banner",
  ".viriza-mega-toast",
  ".pop",
];

// Four window sizes, each at HUD scale 1 and 1.3. The cases share one page and the state filled in
// before them; only size, scale and the passing messages are set anew.
test.each([
  [1366, 768, 1],
  [1366, 768, 1.3],
  [390, 844, 1],
  [390, 844, 1.3],
  [844, 390, 1],
  [844, 390, 1.3],
  [360, 640, 1],
  [360, 640, 1.3],
])("at %i × %i and HUD scale %f nothing covers anything", async (width, height, hudScale) => {
  await browser.viewport(width, height);
  services.VirizaCoreV32?.saveSettings({ hudScale });
  window.dispatchEvent(new Event("resize"));
  ops.onWindowResize();
  // Three notices are as many as the stack shows at once. Each stays 2.7 s, well beyond the wait
  // below; those added by a later case queue until a place is free.
  for (const text of ["Manual aim: point at a target and hold to fire.", "Sector locked.", "+12,750  SECTOR CLEARED"]) {
    ops.showMegaToast(text);
  }
  // The word lives for 1000 ms from here, so the measuring has to follow within that time.
  ops.showPop("dodge", () => "PERFECT DODGE +7");
  // Stays without a time limit, so it cannot close before the boxes are read.
  ops.showBanner({
    id: "longest",
    about: "danger",
    kicker: "Signature boss - Gravity well",
    title: "Shield drones deployed",
    text: "Two beams sweep in opposite directions: find the gap or dash.",
    ms: Number.POSITIVE_INFINITY,
  });
  drawFrames(1);
  await new Promise((done) => setTimeout(done, 400)); // the banner has opened

  // A selector may match several elements, such as the notices, and each gets a box of its own.
  // What is absent or hidden has no width to measure and takes no part.
  const boxes = THINGS.flatMap((selector) =>
    [...document.querySelectorAll(selector)].map((element) => ({ selector, box: element.getBoundingClientRect() })),
  ).filter(({ box }) => box.width > 0);
  // Compares each pair once, since a box meets only those after it. Both directions must overlap
  // by more than one pixel: if one box ends at 200 and the next begins at 199, that still passes,
  // while 198 is reported.
  const covers = boxes.flatMap(({ selector, box: a }, index) =>
    boxes
      .slice(index + 1)
      .filter(
        ({ box: b }) => a.left + 1 < b.right && a.right - 1 > b.left && a.top + 1 < b.bottom && a.bottom - 1 > b.top,
      )
      .map((other) => `${selector} and ${other.selector}`),
  );
  // Here there is no pixel of tolerance: a box that sticks out by a fraction is reported.
  const outside = boxes
    .filter(({ box }) => box.left < 0 || box.top < 0 || box.right > width || box.bottom > height)
    .map(({ selector }) => selector);
  // Both sides count, so a button 60 wide and 40 high is listed. A hidden button measures 0 and is
  // listed as well.
  const small = [...document.querySelectorAll<HTMLElement>("#virizaV40Hud button")]
    .filter((button) => button.getBoundingClientRect().height < 43.5 || button.getBoundingClientRect().width < 43.5)
    .map((button) => button.textContent?.trim());
  expect(services.VirizaPresentationV106?.measureViewport().errors).toEqual([]);
  // The three lists are compared in one go, so that a failure names all offenders of this size
  // together.
  expect({ covers, outside, small }).toEqual({ covers: [], outside: [], small: [] });
});
