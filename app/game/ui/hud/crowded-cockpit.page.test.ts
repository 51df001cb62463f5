/**
 * Shows everything in the cockpit at once, with the longest names and numbers, and checks that nothing overlaps. If you
 * add an element to the cockpit, add it here too.
 */
import { beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { page as browser } from "vitest/browser";
import { drawFrames, layoutSettled, openGame, resizeWindow } from "../../../../test/open-game";
import { activateShipBoost } from "../../combat/abilities/auto-cast-boost";
import { onWindowResize } from "../../core/browser/viewport";
import { clock } from "../../core/loop/clock";
import type { RoomPilot } from "../../core/online-messages";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { NO_ROOM } from "../../online/rooms/room-state";
import { updateOpenParts } from "./open-parts";

// Everything is built once and stays for all tests below, which then switch scenes with
// `enterScene`. The order matters: the touch points are set before the game opens, and the squad
// copies the pilot who has joined the room in `openChat`.
beforeAll(async () => {
  await browser.viewport(1024, 400); // on narrow screens the radio would wait for the first banners
  Object.defineProperty(navigator, "maxTouchPoints", { value: 5 }); // adds the stick
  await openGame();
  await ops.startGame(); // with the tutorial
  progress.tutorialComplete = true;
  drawFrames(1);
  sayLongestLine();
  await openChat();
  addSquad();
  ops.updateHud();
  for (const { id } of services.virizaGameplayV3?.types ?? []) services.virizaGameplayV3?.give(id);
  const perks = services.virizaPerks;
  // Two stacks for each of the first eight perks.
  Object.assign(perks?.run.stacks ?? {}, Object.fromEntries(perks?.perks.slice(0, 8).map(({ id }) => [id, 2]) ?? []));
  perks?.grant("overcharge");
  services.virizaEvents?.start("golden");
  // The endless duration keeps the boost from running out while the many cases are tested.
  activateShipBoost("Guardian Matrix", Number.POSITIVE_INFINITY, {}, 0xffffff);
  if (services.virizaEndless) services.virizaEndless.run.waves = 188;
  // Wide digits make the texts long. Level index 50 is shown as "Sector 51", because the index
  // starts at 0.
  Object.assign(run, { mode: "endless", score: 8_888_888, levelCoins: 88_888, levelIndex: 50, comboStreak: 88 });
  progress.coins = 8_888_888;
  // The setup itself causes notices. They have to be gone before the tests add their own.
  await vi.waitFor(() => expect(document.querySelector(".viriza-mega-toast")).toBeNull(), 60_000);
  ops.spawnEnemyShip(clock.now(), true);
  // Both numbers are raised because the gauge writes the health and its maximum, here
  // "98765/98765".
  Object.assign(run.enemies[0] as EnemyRecord, { health: 98_765, maxHealth: 98_765 });
  ops.updateHud();
});

/** Joins a room and sends a message that is too long for its place. */
async function openChat(): Promise<void> {
  const client = services.virizaOnlineCoopV48;
  // Each step waits for the one before it: the connection must be open before joining, and the
  // room must be known before the message is sent. The waits use real time, up to a minute each,
  // because a server has to answer.
  await vi.waitFor(() => expect(client?.isOpen()).toBe(true), 60_000);
  services.virizaCoopV2?.join({ private: true }); // in a public room, pilots of other tests could start a new run
  await vi.waitFor(() => expect(client?.getRoom()).not.toBe(""), 60_000);
  client?.send({ type: "chat", text: "Wide ".repeat(40) });
  await vi.waitFor(() => expect(document.getElementById("virizaGlobalChatPreview")?.hidden).toBe(false), 60_000);
  expect(document.getElementById("virizaGlobalSupportButton")?.hidden).toBe(false);
}

/** Adds four pilots with the longest possible names, one of them down. */
function addSquad(): void {
  // The own pilot serves as the template, so fields that are not listed here keep real values. The
  // first copy also keeps the own id; the other three have an empty one.
  const [own] = services.virizaCoopV2?.state().players ?? [];
  const pilot = { ...(own as RoomPilot), ready: true, name: "Wingman-of-18-char", kills: 888, ping: 188 };
  const players = [pilot, { ...pilot, id: "", downed: true }, { ...pilot, id: "" }, { ...pilot, id: "" }];
  // The state is handed to the message handler directly, so no other pilots have to join. The race
  // ends 1,000,000 ms from now, more than 16 minutes.
  services.virizaCoopV2?.onMessage({ ...NO_ROOM, players, raceEndsAt: Date.now() + 1e6, mode: "race" });
}

/** The radio keeps the message; the tests decide when it is visible. */
function sayLongestLine(): void {
  const lines = Object.values(services.virizaStory?.lines.SECTOR_LINES ?? {});
  // Sorted by the length of the text, longest first. The speaker's name does not count.
  const [who, text] = lines.toSorted(([, a], [, b]) => b.length - a.length)[0] ?? ["C", ""];
  // The radio waits for the tutorial, so the tutorial is switched off until the line has started,
  // and then on again.
  run.tutorialMode = false;
  services.virizaStory?.say(who, text, { prio: 9 });
  // Stops at the first frame in which the radio is busy, and gives up after 300. The check below
  // then fails if the line was never said.
  for (let i = 0; i < 300 && !services.virizaStory?.busy(); i++) drawFrames(1); // it waits for the first banner
  run.tutorialMode = true;
  expect(document.querySelector("#dvRadio .sr-only")?.textContent).toBe(text);
}

/** Perk offers and the carrier's shop appear between waves, bosses and the tutorial during waves: never all at once. */
function enterScene(scene: "fight" | "break" | "training"): void {
  run.playerHealth = ops.getMaxHealth(); // otherwise the boss's shots would end the run during one of the tests
  run.tutorialMode = scene === "training";
  // Health 0 hides the boss's card, since `writeBoss` needs more than 0. The record stays in
  // `run.enemies`, so the next fight can set its health back to 98,765.
  for (const enemy of run.enemies) if (enemy.isBoss) enemy.health = scene === "break" ? 0 : 98_765;
  // A time on the game's clock, not a duration. 0 ends the break for the other scenes.
  run.wavePauseUntil = scene === "break" ? clock.now() + 60_000 : 0;
  const { virizaPerks: perks, virizaMissions: missions } = services;
  if (scene === "break") {
    // The longest texts, and one card more than normal.
    perks?.showOffer(perks.perks.toSorted((a, b) => b.text(1, 12).length - a.text(1, 12).length).slice(0, 4));
    missions?.start("escort");
  } else {
    // The tests share one page, so an offer and a mission left by an earlier break must be removed
    // here.
    (document.getElementById("prkOffer") as HTMLElement).hidden = true;
    missions?.end(false);
  }
  ops.updateHud();
}

/** Finishes all animations. Pops disappear, or are frozen at the same height. */
function finishAnimations({ keepPops = false } = {}): void {
  // Layout is measured after this, so nothing may still be moving. Endless animations are left
  // running, because `finish()` throws an error when an animation has no end. Pops are checked
  // first: with `keepPops` they are paused at 400 ms instead of being finished, so that they still
  // take up space when the boxes are compared.
  for (const animation of document.getAnimations()) {
    const { target } = animation.effect as KeyframeEffect;
    const isEndless = animation.effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY;
    if (keepPops && target?.matches(".pop")) {
      animation.pause();
      animation.currentTime = 400;
    } else if (!isEndless) animation.finish();
  }
}

/**
 * Sets the property that `safeSize` in the cockpit's layout reads. The value stays on the page
 * until it is set again, and counts from the next layout update on.
 */
function setSafeInset(side: string, pixels: number): void {
  document.documentElement.style.setProperty(`--safe-${side}`, `${pixels}px`);
}

/** The longest notice. */
const ACHIEVEMENT = 'Achievement unlocked: Rock crusher\n+1200 coins · title "Rock Crusher" · Solar shot trail';

/** Each match must not overlap any other. */
const SELECTORS = [
  "#virizaV40Vitals",
  "#virizaV40Boss",
  "#msnCard",
  "#virizaV40Wave",
  "#virizaV106RunStats > div",
  "#virizaV40Carrier",
  "#menuButton",
  "#virizaV106DashButton",
  "#universalAbilityHud",
  "#slvCard",
  "#cdPanel",
  "#cdBadge",
  "#prkOffer",
  "#dvCoach",
  "#dvRadio",
  "#virizaGlobalChatPreview",
  ".chat-buttons",
  "#coopSquad > *",
  '[data-place="effects"]',
  ".stage-banner",
  ".viriza-mega-toast",
  ".pop",
];

/**
 * Width, height and HUD scale. The larger scale tests the limit on the zoom: in the upright
 * layout, 360 × 640 allows at most 640 / 664, about 0.96, whatever the pilot has chosen.
 */
const SIZES = [
  [1366, 768, 1],
  [1366, 768, 1.3],
  [390, 844, 1],
  [390, 844, 1.3],
  [844, 390, 1],
  [844, 390, 1.3],
  [360, 640, 1],
  [360, 640, 1.3],
  [1180, 820, 1],
  [1024, 768, 1.3],
] as const;

// Ten sizes in three scenes make 30 cases. Fight and break alternate at each size, and training
// comes last, so the page is left in the training scene for the tests that follow.
test.each([
  ...SIZES.flatMap((size) => [["fight", ...size] as const, ["break", ...size] as const]),
  ...SIZES.map((size) => ["training", ...size] as const),
])("nothing overlaps in a %s at %i × %i and HUD scale %f", async (scene, width, height, hudScale) => {
  finishAnimations(); // removes the pops of the last test
  clock.skip(3000); // removes its notices
  enterScene(scene);
  document.documentElement.classList.toggle("viriza-touch-game", width !== 1366);
  // Phones have a notch and a home bar.
  const isLying = width === 844;
  const isUpright = width === 390;
  // Sizes without insets write 0, as the values of the case before would otherwise remain.
  for (const side of ["left", "right"]) setSafeInset(side, isLying ? 47 : 0);
  setSafeInset("top", isUpright ? 47 : 0);
  setSafeInset("bottom", isLying ? 21 : isUpright ? 34 : 0);
  services.VirizaCoreV32?.saveSettings({ hudScale });
  // Comes after the insets and the HUD scale, because `updateLayout` reads both to choose the
  // layout and the zoom. At 844 × 390 the insets leave 750 × 369 for the cockpit.
  await resizeWindow(width, height);
  for (const text of [ACHIEVEMENT, "Manual aim: point at a target and hold to fire.", "+12,750  SECTOR CLEARED"]) {
    ops.showMegaToast(text, "achievement");
  }
  ops.showPop("dodge", () => "PERFECT DODGE +7");
  // Being about danger, the banner may appear even while the tutorial reserves the stage. Its
  // endless time keeps it visible until the boxes are measured.
  ops.showBanner({
    id: "longest",
    about: "danger",
    kicker: "Signature boss - Gravity well",
    title: "Shield drones deployed",
    text: "Two beams sweep in opposite directions: find the gap or dash.",
    ms: Number.POSITIVE_INFINITY,
  });
  // This frame lets the frame listeners react to the new scene. The radio and the squad are shown
  // or hidden by hand only afterwards, and then the open parts are updated to match.
  drawFrames(1);
  // The radio waits for the tutorial, and on small screens for perk offers.
  (document.getElementById("dvRadio") as HTMLElement).hidden =
    scene === "training" || (scene === "break" && width < 1000);
  // The squad is only there in campaign runs.
  (document.getElementById("coopSquad") as HTMLElement).hidden = scene === "training";
  updateOpenParts();
  await layoutSettled();
  finishAnimations({ keepPops: true });

  // Makes sure that the scene is the intended one: the coach is there in training and only there.
  expect(document.getElementById("dvCoach")?.hidden).toBe(scene !== "training");

  // On phones, cards and notices may cover the stick between waves.
  const selectors = width > 1000 ? [...SELECTORS, "#virizaTouchStick"] : SELECTORS;
  // A selector may match several elements, and each gets its own box. Hidden elements have a width
  // of 0 and are dropped, so a selector without a visible match does not fail the test.
  const boxes = selectors
    .flatMap((selector) =>
      [...document.querySelectorAll(selector)].map((element) => ({ selector, box: element.getBoundingClientRect() })),
    )
    .filter(({ box }) => box.width > 0);
  // Compares each pair once, as `slice` skips the boxes already handled. Two boxes overlap only if
  // they share more than one pixel in both directions: with a right edge at 200, a neighbour that
  // starts at 199 is accepted and one at 198.5 is not. A parent and its child would count as
  // overlapping, so the selectors must not match both.
  const overlaps = boxes.flatMap(({ selector, box: a }, index) =>
    boxes
      .slice(index + 1)
      .filter(
        ({ box: b }) => a.left + 1 < b.right && a.right - 1 > b.left && a.top + 1 < b.bottom && a.bottom - 1 > b.top,
      )
      .map((other) => `${selector} and ${other.selector}`),
  );
  // There is no tolerance here, and the limits are the edges of the whole window, not those of the
  // safe area.
  const outside = boxes
    .filter(({ box }) => box.left < 0 || box.top < 0 || box.right > width || box.bottom > height)
    .map(({ selector }) => selector);
  // Visible buttons must measure at least 43.5 pixels in both directions. The list holds their
  // texts, so that a failure names the button.
  const small = [...document.querySelectorAll<HTMLElement>("#virizaV40Hud button")]
    .filter((button) => button.checkVisibility())
    .filter((button) => button.getBoundingClientRect().height < 43.5 || button.getBoundingClientRect().width < 43.5)
    .map((button) => button.textContent?.trim());
  expect(services.VirizaPresentationV106?.measureViewport().errors).toEqual([]);
  // Compared as one object, so that a failure lists all three kinds of problems at once.
  expect({ overlaps, outside, small }).toEqual({ overlaps: [], outside: [], small: [] });
});

test("buttons do not move when a notice disappears between waves on a phone", async () => {
  enterScene("break");
  services.VirizaCoreV32?.saveSettings({ hudScale: 1 });
  await resizeWindow(390, 844);
  const notices = document.getElementById("virizaMegaToastWrap") as HTMLElement;
  const tops = () => ["prkOffer", "cdPanel"].map((id) => document.getElementById(id)?.getBoundingClientRect().top);
  ops.showMegaToast("A goal is reached.\n+150 coins", "goal");
  await layoutSettled();
  finishAnimations();
  // Without a notice on the page, the comparison below would pass without testing anything.
  expect(notices.children.length).toBeGreaterThan(0);
  const before = tops();
  notices.replaceChildren();
  await layoutSettled();
  expect(tops()).toEqual(before);
});

test("the kills of all pilots in a squad line up", async () => {
  enterScene("fight");
  await resizeWindow(1366, 768);
  // The training cases have hidden the squad.
  (document.getElementById("coopSquad") as HTMLElement).hidden = false;
  const kills = [...document.querySelectorAll(".squad-pilot > span")].map((span) => span.getBoundingClientRect().right);
  // All right edges must equal the first one. The array of four also fails the test if a pilot
  // from `addSquad` is missing.
  expect(kills).toEqual(Array(4).fill(kills[0]));
});

/**
 * A chip can be missing for two reasons: it is hidden itself, or it has the class `no-room`.
 */
const visibleChips = () =>
  document.querySelectorAll('[data-place="effects"] .cockpit-chip:not([hidden], .no-room)').length;

test("rotating a phone fits the chips to the new layout at once", async () => {
  enterScene("fight");
  const chips = async (width: number, height: number) => {
    await browser.viewport(width, height);
    // The chips are counted right after this call, without waiting for the layout to settle.
    // Fitting them later, for example in the next frame, would fail the test.
    onWindowResize();
    return visibleChips();
  };
  expect([await chips(390, 844), await chips(844, 390)]).toEqual([4, 3]);
});

test("on a phone, a chip that disappears makes room for the next one", async () => {
  enterScene("fight");
  await resizeWindow(390, 844);
  const chip = Object.assign(document.createElement("span"), { className: "cockpit-chip" });
  onTestFinished(() => chip.remove());
  // The order -1 puts the new chip before the others, so it takes up room until it is hidden. The
  // count must then be back at four, the number that fits at this size.
  ops.placeInCockpit("effects", chip, -1);
  await layoutSettled();
  chip.hidden = true;
  await layoutSettled();
  expect(visibleChips()).toBe(4);
});

test.each([
  [390, 844],
  [844, 390],
  [1024, 768],
])(
  "at %i × %i the right thumb rests on Dash, and the ability stays where it is when the salvo joins",
  async (width, height) => {
    enterScene("fight");
    document.documentElement.classList.add("viriza-touch-game");
    // Without insets, the gaps below are measured from the edges of the window alone.
    for (const side of ["top", "right", "bottom", "left"]) setSafeInset(side, 0);
    services.VirizaCoreV32?.saveSettings({ hudScale: 1 });
    await resizeWindow(width, height);
    const box = (id: string) => (document.getElementById(id) as HTMLElement).getBoundingClientRect();
    const salvo = document.getElementById("slvCard") as HTMLElement;
    onTestFinished(() => ops.updateHud());
    // The first entry holds the places without the salvo, the second those with it. Reading a box
    // forces the layout, so no wait is needed after `hidden` changes.
    const places = [true, false].map((hidden) => {
      salvo.hidden = hidden;
      return ["universalAbilityHud", "virizaV106DashButton"].map((id) => [box(id).left, box(id).top]);
    });
    expect(places[1]).toEqual(places[0]);
    const dash = box("virizaV106DashButton");
    const pause = box("menuButton");
    // Dash must be within 20 pixels of the right and lower edges, and the menu button within 20 of
    // the right and upper ones.
    expect([width - dash.right, height - dash.bottom, width - pause.right, pause.top].every((gap) => gap <= 20)).toBe(
      true,
    );
  },
);

test("on a lying phone, notices line up at the left edge while the chat is open", async () => {
  enterScene("fight");
  await resizeWindow(844, 390);
  const chat = document.getElementById("virizaGlobalChatOverlay") as HTMLElement;
  onTestFinished(() => chat.classList.remove("unfolded"));
  // The open parts must be updated after each change of the class and before the style is read.
  const alignment = () => {
    updateOpenParts();
    return getComputedStyle(document.getElementById("virizaMegaToastWrap") as HTMLElement).justifyItems;
  };
  chat.classList.remove("unfolded");
  // Read before the chat unfolds, since the second value is taken from the same element
  // afterwards.
  const closed = alignment();
  chat.classList.add("unfolded");
  expect([closed, alignment()]).toEqual(["end", "start"]);
  const level = (place: string) =>
    Number(getComputedStyle(document.querySelector(`[data-place="${place}"]`) as HTMLElement).zIndex);
  // The chat is still unfolded here, because the cleanup runs only when the test has finished.
  expect(level("chat")).toBeGreaterThan(level("stage")); // no banner is written across it
});
