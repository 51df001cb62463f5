/** Touch, gamepad and keyboard input in the running game. */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { page as browser, userEvent } from "vitest/browser";
import { meteorAt, stopSpawning } from "../../../../../test/fight";
import { advance, drawFrames, openGame } from "../../../../../test/open-game";
import { onWindowResize } from "../../../core/browser/viewport";
import { clock } from "../../../core/loop/clock";
import { ops } from "../../../core/operations";
import { services } from "../../../core/services";
import { progress } from "../../../core/state/progress";
import type { VirizaRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { shooting } from "../../../core/state/settings";
import { stage } from "../../../core/state/stage";
import { openRewardShop } from "../../../progression/run/checkpoint";
import { closeMenu } from "../../../progression/run/menu-pause";
import { updateCameraEffects } from "../carrier-camera";
import { stickMovement } from "../stick-movement";

/** A simulated gamepad. */
const pad = {
  index: 0,
  connected: true,
  mapping: "standard",
  axes: [0, 0],
  buttons: Array.from({ length: 17 }, () => ({ pressed: false })),
};

/**
 * Sets the whole gamepad at once: buttons that aren't listed are up. Exactly one frame follows, so
 * the game takes one reading per call, and two equal calls mean a button that is held.
 */
function holdPad(axes: number[], ...buttons: number[]): void {
  pad.axes = axes;
  for (const [index, button] of pad.buttons.entries()) button.pressed = buttons.includes(index);
  drawFrames(1);
}

/**
 * The second call matters as much as the first: only a reading with the button up lets the next
 * press count as new.
 */
function press(button: number): void {
  holdPad([0, 0], button);
  holdPad([0, 0]);
}

// The touch points and the gamepad are in place before the game opens, so its setup already finds
// them.
beforeAll(async () => {
  Object.defineProperty(navigator, "maxTouchPoints", { value: 5 });
  navigator.getGamepads = () => [pad as unknown as Gamepad];
  await openGame();
});

// The gamepad is released first, because the game remembers the buttons of its last reading across
// tests. Spawning stops so that the targets in a test are the ones it places itself.
beforeEach(() => {
  holdPad([0, 0]);
  if (run.menuOpen) closeMenu();
  ops.startGame();
  ops.clearDangerObjects();
  stopSpawning();
  drawFrames(1);
});

test.each([
  [390, 844],
  [844, 390],
])("%i × %i: dragging a thumb flies the ship, until it lifts or a menu opens", async (width, height) => {
  await browser.viewport(width, height);
  const zone = document.getElementById("virizaTouchZone") as HTMLElement;
  const touch = (type: string, x: number, y: number, pointerId = 7) =>
    zone.dispatchEvent(
      new PointerEvent(type, { pointerId, pointerType: "touch", buttons: 1, clientX: x, clientY: y, bubbles: true }),
    );
  // This is close to the left edge on purpose: the ring can't be centred under the thumb there,
  // and has to stay 6 pixels inside the window, as checked below.
  touch("pointerdown", 20, height - 90);
  progress.maxSector = 2; // with the salvo's button
  onWindowResize();
  ops.updateHud();
  drawFrames(1);
  const stick = document.getElementById("virizaTouchStick") as HTMLElement;
  const ring = stick.getBoundingClientRect();
  expect(ring.left).toBeCloseTo(6, 0);
  // Lists the visible elements that overlap the stick's height and don't start to the right of it.
  // Hidden ones have a width of 0 and drop out.
  const covering = () =>
    [...document.querySelectorAll("#hudScore, .viriza-mega-toast, #prkOffer")].filter((element) => {
      const { left, top, bottom, width } = element.getBoundingClientRect();
      const isAside = left >= stick.offsetLeft + stick.offsetWidth;
      return width > 0 && !isAside && top < stick.offsetTop + stick.offsetHeight && bottom > stick.offsetTop;
    });
  services.virizaPerks?.showOffer(services.virizaPerks.perks.slice(0, 3));
  expect(covering(), "nothing covers the stick's usual place while a perk is offered").toEqual([]);
  services.virizaPerks?.choose("overcharge"); // with a notice
  expect(covering(), "nothing covers it in a fight").toEqual([]);
  const [x, y] = [ring.left + ring.width / 2, ring.top + ring.height / 2];

  touch("pointermove", x + 0.3 * 0.34 * ring.width, y);
  expect([stickMovement.x.toFixed(3), run.keys.d]).toEqual(["0.205", true]);
  // Far outside the ring the deflection stops at 1. The second move belongs to another finger,
  // with id 8, and must not pull the stick to the left.
  touch("pointermove", x + 300, y);
  touch("pointermove", x - 300, y, 8);
  expect(stickMovement).toEqual({ x: 1, y: 0, active: true });
  advance(30);
  expect(stage.player.position.x).toBeGreaterThan(1);

  touch("pointerup", x + 300, y);
  expect([stickMovement.active, run.keys.d]).toEqual([false, false]);
  touch("pointerdown", x, y);
  touch("pointermove", x, y - 50);
  // Opening the menu clears the movement although the thumb is still down, and the ten frames must
  // not bring it back.
  ops.toggleMenu();
  drawFrames(10);
  expect([stickMovement.active, run.keys.w]).toEqual([false, false]);

  // The thumb stays on the screen while the other one taps the button that resumes the run.
  ops.openMenuPage("play");
  const back = document.getElementById("dvLaunch") as HTMLElement;
  const { left, top } = back.getBoundingClientRect();
  const finger = (identifier: number, target: Element) =>
    new Touch({ identifier, target, clientX: left + 9, clientY: top + 9 });
  // In a touch event `touches` holds the fingers still on the screen and `changedTouches` those
  // that just lifted. The thumb is therefore still down on the zone when the other finger leaves
  // the button.
  const lifted = { touches: [finger(1, zone)], changedTouches: [finger(2, back)] };
  back.dispatchEvent(new TouchEvent("touchend", { ...lifted, bubbles: true, cancelable: true }));
  expect(run.menuOpen).toBe(false);
  drawFrames(1);
  // No new pointerdown is sent: the thumb that stayed down must be able to steer again by moving
  // alone.
  touch("pointermove", x, y);
  touch("pointermove", x, y - 50);
  expect([stickMovement.active, run.keys.w]).toEqual([true, true]);
  touch("pointerup", x, y - 50);
});

test("with manual aim, a tap in the stick's half of the screen also picks a target", () => {
  const meteor = meteorAt(-6, 6);
  drawFrames(1);
  // Projection gives -1 to 1 on both axes, with y pointing up, while the page counts pixels from
  // the top left. So x = -0.5 becomes a quarter of the width, and y = 0.5 a quarter of the height
  // from the top.
  const { x, y } = meteor.mesh.position.clone().project(stage.camera);
  const place = { clientX: (innerWidth * (1 + x)) / 2, clientY: (innerHeight * (1 - y)) / 2 };
  const zone = document.getElementById("virizaTouchZone") as HTMLElement;
  shooting.aim = "manual";
  for (const type of ["pointerdown", "pointerup"])
    zone.dispatchEvent(new PointerEvent(type, { pointerId: 7, pointerType: "touch", ...place }));
  // Restored before the expectation, so that a failure doesn't leave manual aim on for the tests
  // that follow.
  shooting.aim = "auto";
  expect(services.VirizaControlsV107?.isManualTarget(meteor)).toBe(true);
});

test("a gamepad stick at 0.61 means half speed, and a centred one doesn't release held keys", async () => {
  // 0.61 arrives as 0.5, so the deflection is rescaled rather than passed on, and 0.2 already
  // counts as centred.
  holdPad([0.61, 0]);
  expect(stickMovement).toEqual({ x: 0.5, y: 0, active: true });
  holdPad([0.2, 0]);
  expect(stickMovement.active).toBe(false);
  // The trailing > keeps the key down. During both frames the centred gamepad releases its own
  // stick, which must leave the movement of the held key alone.
  await userEvent.keyboard("[KeyW>]");
  drawFrames(2);
  expect(run.keys.w).toBe(true);
  await userEvent.keyboard("[/KeyW]");
});

test("a new notice about the gamepad replaces the last one", () => {
  // Plain events are enough, because the handlers read nothing from them. Both notices share an
  // id, and the second handler ends the first notice before it shows its own.
  for (const type of ["gamepadconnected", "gamepaddisconnected"]) window.dispatchEvent(new Event(type));
  const notices = [...document.querySelectorAll("#virizaMegaToastWrap > #gpToast")];
  expect(notices.map(({ textContent }) => textContent)).toEqual(["Controller disconnected"]);
});

test("the cockpit shows the button names of the input device in use", async () => {
  const named = () => {
    ops.updateHud();
    return ["universalAbilityHud", "slvCard"].map((id) => document.querySelector(`#${id} button span`)?.textContent);
  };
  ops.startGame({ sector: 5 });
  holdPad([1, 0]);
  expect([...named(), document.getElementById("menuButton")?.dataset.key]).toEqual(["X", "Y", "Start"]);
  holdPad([0, 0]);
  // Other input is ignored for 300 ms after the gamepad's last activity, so 400 ms must pass
  // before a key can switch the names back. The stick is centred first, since a deflected one
  // would renew that time on each frame.
  clock.skip(400);
  await userEvent.keyboard("[KeyW]");
  expect([...named(), document.getElementById("menuButton")?.dataset.key]).toEqual(["1", "F", "P"]);
});

test("Enter clicks a focused cockpit button, while other keys control the ship", async () => {
  ops.startGame({ sector: 5 });
  ops.updateHud();
  const shield = document.getElementById("cdBadge");
  const charges = () => services.virizaCarrierDefense?.run.charges;
  shield?.focus();
  // Space is the dash key, so it costs one of the two dashes and leaves the shield's charge,
  // although the shield's button has the focus.
  await userEvent.keyboard("[Space]");
  expect([charges(), run.dashCharges]).toEqual([1, 1]);
  shield?.focus();
  await userEvent.keyboard("[Enter]");
  expect([charges(), run.dashCharges]).toEqual([0, 1]);
});

test("Start pauses and resumes; the A press that resumes a run doesn't dash", () => {
  press(9);
  expect([run.menuOpen, run.menuPauseActive]).toEqual([true, true]);
  press(9);
  expect([run.menuOpen, run.menuPauseActive]).toEqual([false, false]);

  press(9);
  services.virizaMenuV2?.open("play");
  document.getElementById("dvLaunch")?.focus();
  // A is held over two readings. The first clicks the button and resumes the run; by the second
  // the ship has control, but A was already down, so it isn't a new press and both dashes remain.
  holdPad([0, 0], 0);
  holdPad([0, 0], 0);
  expect([run.menuOpen, run.dashCharges]).toEqual([false, 2]);
  holdPad([0, 0]);
  clock.skip(300);
  press(0);
  expect(run.dashCharges).toBe(1);
});

test("B first leaves a text field, then the menu", () => {
  press(9);
  services.virizaMenuV2?.open("online");
  document.getElementById("coopCode")?.focus();
  // The first B only blurs the field, which returns the focus to the body. With no field left, the
  // second B acts like Escape and closes the menu.
  press(1);
  expect([run.menuOpen, document.activeElement]).toEqual([true, document.body]);
  press(1);
  expect(run.menuOpen).toBe(false);
});

test("the right trigger charges the Rail Lance until it is released or the gamepad disconnects", () => {
  progress.weapon = "rail";
  const holds = () => services.virizaTargetingV2?.state.press != null;
  holdPad([0, 0], 7);
  expect(holds()).toBe(true);
  // The trigger is still down at this point, so it is the missing gamepad alone that must end the
  // charge.
  pad.connected = false;
  drawFrames(1);
  expect(holds()).toBe(false);
  pad.connected = true;
  progress.weapon = "pulse";
});

test("E cycles through the targets clockwise; Q clears the target and holds fire for 250 ms", async () => {
  // Listed in clockwise order from the front left, so the indices must come out as 0, 1, 2 and
  // then wrap to 0.
  const meteors = [
    [-4, -4],
    [0, -5],
    [5, 0],
  ].map(([x = 0, z]) => meteorAt(x, 6, z));
  await userEvent.keyboard("[KeyQ]"); // the guns may have chosen one by themselves
  const locked: number[] = [];
  for (let i = 0; i < 4; i++) {
    await userEvent.keyboard("[KeyE]");
    locked.push(meteors.indexOf(ops.findPrimaryTarget()?.item as VirizaRecord));
  }
  expect(locked).toEqual([0, 1, 2, 0]);
  // A shot that has already hit the target gets another one.
  expect(ops.findPrimaryTarget(clock.now(), new Set([meteors[0] as VirizaRecord]))?.item).not.toBe(meteors[0]);

  await userEvent.keyboard("[KeyQ]");
  expect(ops.findPrimaryTarget()).toBeNull();
  // Checks both sides of the limit: at 249 ms there is still no target, and one millisecond later
  // the guns may choose again.
  clock.skip(249);
  expect([ops.findPrimaryTarget(), services.VirizaControlsV107?.getState().targetMode]).toEqual([null, "clear"]);
  clock.skip(1);
  expect(ops.findPrimaryTarget()).not.toBeNull();
});

test("the shake setting limits the camera's shake", () => {
  const comfort = services.__virizaA11y;
  if (!comfort) throw new Error("No comfort settings.");
  // Each round starts again from 0.3, because the update writes its result back to `cameraShake`:
  // nothing is left when off, 0.06 when reduced, and the full 0.3 when on.
  const seen = (["off", "reduced", "on"] as const).map((shake) => {
    comfort.prefs.shake = shake;
    run.cameraShake = 0.3;
    updateCameraEffects(clock.now(), 0);
    return run.cameraShake;
  });
  expect(seen).toEqual([0, 0.06, 0.3]);
});

test("a shake strength stored by an older version applies until the player picks a new setting", () => {
  const settings = services.VirizaCoreV32;
  // A number is stored here instead of a named choice. 0.3 has to show as Reduced, and picking On
  // then has to replace it with 1.
  settings?.saveSettings({ screenShake: 0.3 });
  ops.toggleMenu();
  const choices = document.querySelector('[aria-label="Screen shake"]');
  expect(choices?.querySelector('[aria-checked="true"]')?.textContent?.trim()).toBe("Reduced");
  choices?.querySelector<HTMLElement>('[data-value="on"]')?.click();
  expect([settings?.settings().screenShake, services.__virizaA11y?.prefs.shake]).toEqual([1, "on"]);
  expect(choices?.querySelector('[aria-checked="true"]')?.textContent?.trim()).toBe("On");
});

test.each([
  [1366, 768],
  [390, 844],
  [844, 390],
])("%i × %i: the controls pass their self-check, and their panel fits", async (width, height) => {
  await browser.viewport(width, height);
  ops.toggleMenu();
  services.virizaMenuV2?.open("settings");
  document.getElementById("virizaV107ControlsButton")?.click();
  const controls = services.VirizaControlsV107;
  expect([controls?.assert().errors, controls?.measureViewport().errors]).toEqual([[], []]);
  // Escape closes just the panel and leaves the menu open. Measuring then reports the hidden panel
  // as an error instead of passing without having measured anything.
  await userEvent.keyboard("{Escape}");
  expect([controls?.measureViewport().errors[0], run.menuOpen]).toEqual(["panel-hidden", true]);
});

test("Enter can choose the button for a new key without becoming that key", () => {
  const down = (code: string, repeat: boolean) =>
    document.body.dispatchEvent(new KeyboardEvent("keydown", { key: code, code, repeat, bubbles: true }));
  const binding = () => services.VirizaControlsV107?.getBindings().dash;
  document.querySelector<HTMLElement>('#virizaV107ControlsGrid button[data-action="dash"]')?.click();
  // The Enter that clicked the button may still be held and repeat. Repeats must not be taken as
  // the new key, so the binding stays Space until a fresh press arrives.
  down("Enter", true);
  expect(binding()).toBe("Space");
  down("KeyG", false);
  expect(binding()).toBe("KeyG");
  // Later tests share these bindings and expect Space to dash.
  services.VirizaControlsV107?.resetBindings();
});

test("B activates the carrier's shield, and Start leaves a checkpoint's shop", () => {
  ops.startGame({ sector: 5 });
  press(1);
  expect(services.virizaCarrierDefense?.run.charges).toBe(0);
  ops.showRewardPause("wave", "");
  openRewardShop();
  // The shop is a menu on top of the checkpoint. Start closes just the menu, so `rewardPause` must
  // still hold the wave's checkpoint.
  press(9);
  expect([run.menuOpen, run.rewardPause?.type]).toEqual([false, "wave"]);
});

test("a checkpoint releases held keys and keeps Tab inside it", async () => {
  await userEvent.keyboard("[KeyW>]");
  ops.showRewardPause("wave", "");
  // The key is physically still down: opening the checkpoint itself must clear the movement, since
  // the keyup may never reach the ship's controls.
  expect(run.keys.w).toBe(false);
  await userEvent.keyboard("[/KeyW]");
  const next = document.getElementById("rewardContinueButton");
  next?.focus();
  // Tab from this button must land on another control inside the overlay, and Shift+Tab from there
  // must lead back to it.
  await userEvent.keyboard("{Tab}");
  const first = document.activeElement;
  expect([first === next, first?.closest("#rewardOverlay") !== null]).toEqual([false, true]);
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  expect(document.activeElement).toBe(next);
});
