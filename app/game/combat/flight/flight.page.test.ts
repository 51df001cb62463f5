/*
 * Drives the real game on an opened page, with key presses, a clock that can be skipped and single
 * steps or frames, and checks the ship's controls, dashes and drawing. The tests share one page,
 * so module state outlives each of them: the setup before each test closes the menu, moves time
 * on, starts a new run and puts the ship at the centre of an empty sky. A test that holds a key or
 * changes a binding undoes it before it ends.
 */
import { Vector3 } from "three";
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { stopSpawning } from "../../../../test/fight";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getHero } from "../../core/state/lookups";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { closeMenu } from "../../progression/run/menu-pause";
import { getVirizaPlatformImpactY } from "../threats/impact-height";
import { beginBindingCapture } from "./controls/key-capture";

/** Removes all threats and stops new ones, so that only the ship is tested. */
function clearSky(): void {
  ops.clearDangerObjects();
  stopSpawning();
}

beforeAll(() => openGame());

beforeEach(() => {
  // The test of text fields and buttons ends with the menu open, so the next one has to close it
  // first.
  if (run.menuOpen) closeMenu();
  // Longer than the 440 ms of slow motion that an earlier dodge may have started.
  clock.skip(5000);
  ops.startGame();
  clearSky();
  stage.player.position.set(0, stage.player.position.y, 0);
});

test("W accelerates the ship to its top speed; with W released, a held arrow key keeps it moving", async () => {
  const hero = getHero();
  const topSpeed = 0.2 * hero.speed * (hero.ability.speed ?? 1);
  await userEvent.keyboard("[KeyW>]");
  advance(1);
  expect(stage.player.position.z).toBeLessThan(0);
  advance(60);
  // The scout's share of the desired velocity is 0.13 × 0.982 / (1 − 0.87 × 0.982) ≈ 0.8764, and
  // speedNorm gives every hull the same share. It is negative because forward is −z.
  expect(run.playerVelocity.z / topSpeed).toBeCloseTo(-0.8764, 3);

  // Both keys set the same flag, so the arrow goes down before W comes up: the flag must stay set
  // until neither is held.
  await userEvent.keyboard("[ArrowUp>][/KeyW]");
  expect(run.keys.w).toBe(true);
  await userEvent.keyboard("[/ArrowUp]");
  expect(run.keys.w).toBe(false);
});

test("there are two dashes, and a held key only uses one", async () => {
  const charges: number[] = [];
  // The first entry holds Space through three keydown events, which must cost one charge. The last
  // press finds no charge left.
  for (const key of ["[Space>3]", "[/Space]", "[Space]", "[Space]"]) {
    await userEvent.keyboard(key);
    charges.push(run.dashCharges);
    advance(15);
  }
  expect(charges).toEqual([1, 1, 0, 0]);
  expect(stage.player.position.z).toBeLessThan(-5);
});

test("losing focus releases all keys and opens the menu; P resumes", async () => {
  await userEvent.keyboard("[KeyW>]");
  window.dispatchEvent(new Event("blur"));
  expect([run.keys.w, run.menuOpen, run.menuPauseActive]).toEqual([false, true, true]);
  // The blur was only dispatched, so the simulated keyboard still holds W and has to release it.
  // The next W is pressed while the menu is open, before P closes it.
  await userEvent.keyboard("[/KeyW][KeyW>][/KeyW][KeyP]");
  expect([run.keys.w, run.menuOpen, run.menuPauseActive]).toEqual([false, false, false]);
});

test("text fields and menu buttons receive key presses, HUD buttons don't", async () => {
  const field = document.body.appendChild(document.createElement("input"));
  const button = document.body.appendChild(document.createElement("button"));
  let clicks = 0;
  button.addEventListener("click", () => clicks++);

  field.focus();
  await userEvent.keyboard("wasdp ");
  expect([field.value, run.menuOpen, run.dashCharges]).toEqual(["wasdp ", false, 2]);
  button.focus();
  await userEvent.keyboard("[Space]");
  // With the menu closed, Space dashes even though a button has the focus, and the button gets no
  // click.
  expect([clicks, run.dashCharges]).toEqual([0, 1]);
  ops.toggleMenu();
  button.focus();
  await userEvent.keyboard("[Space]");
  // With the menu open it is the other way round: the button is clicked and no charge is used.
  expect([clicks, run.dashCharges]).toEqual([1, 1]);
  field.remove();
  button.remove();
});

test("an action is bound to the next valid key", async () => {
  beginBindingCapture("dash");
  // Shift can't be bound, so the capture goes on to K. That press only sets the binding and
  // doesn't dash.
  await userEvent.keyboard("{Shift}[KeyK]");
  expect(run.dashCharges).toBe(2);
  await userEvent.keyboard("[KeyK]");
  expect(run.dashCharges).toBe(1);
  beginBindingCapture("dash");
  await userEvent.keyboard("[Backspace][KeyW>]");
  // Backspace ends the capture without a change: W steers again, and the dash stays on K.
  expect([run.keys.w, services.VirizaControlsV107?.label("dash")]).toEqual([true, "K"]);
  await userEvent.keyboard("[/KeyW]");
  services.VirizaControlsV107?.resetBindings();
});

test("a dash out of a blast pays coins once and starts slow motion", () => {
  // The reward is 3 + floor(9 / 2) = 7 coins.
  run.levelIndex = 9;
  const meteor = ops.spawnObstacle(clock.now()) as VirizaRecord;
  meteor.mesh.position.set(0, getVirizaPlatformImpactY(meteor) + 10 * meteor.speed, 0);
  const coins = run.runCoins;
  expect(ops.tryDash(clock.now(), new Vector3())).toBe(true);
  // Both the threat predicted at the dash and this hit can count as a dodge, but isRewarded lets a
  // dash count only once.
  ops.applyPlayerDamage(10);
  expect([run.runCoins - coins, run.dashCharges]).toEqual([7, 2]);
  expect(document.querySelector(".pop")?.textContent).toBe("PERFECT DODGE +7");
  expect(services.virizaFlight?.timeScale()).toBe(0.3);
  // The slow motion holds for 240 ms and recovers for 200 ms, so full speed is back exactly at 440
  // ms.
  clock.skip(440);
  expect(services.virizaFlight?.timeScale()).toBe(1);

  // A second dodge soon after the first restores the charges, but doesn't pay.
  ops.tryDash(clock.now(), new Vector3());
  // The dash is refilled before the 2500 ms interval between paid rewards is checked.
  expect([run.runCoins - coins, run.dashCharges]).toEqual([7, 2]);
});

test("the ship is drawn between two steps, but its real position stays the same", () => {
  const { player, scene } = stage;
  const drawn = { x: 0, turn: 0 };
  // Three.js calls this during rendering, while the ship is displaced; after the frame its real
  // position is back.
  scene.onBeforeRender = () => {
    drawn.x = player.position.x;
    drawn.turn = player.rotation.y;
  };
  drawFrames(2);
  run.playerVelocity.set(0.2, 0, 0);
  const before = player.position.x;
  player.rotation.y = 3.1;
  drawFrames(1);
  const [x, distance] = [player.position.x, player.position.x - before];
  // The turn of −6.2 wraps to about 0.083, half of which is taken off −3.1, so the ship is drawn
  // at about −π.
  player.rotation.y = -3.1;

  // Half a step later the ship is drawn halfway between its last two positions.
  clock.skip(SIMULATION_STEP_MS / 2);
  // Half a step is too short for another step to run, so this frame only draws.
  ops.animate(clock.now());
  expect([player.position.x, player.rotation.y]).toEqual([x, -3.1]);
  expect(drawn.x).toBeCloseTo(x - distance / 2);
  // The shorter way from 3.1 to −3.1 crosses π.
  expect(Math.abs(drawn.turn)).toBeCloseTo(Math.PI);
});
