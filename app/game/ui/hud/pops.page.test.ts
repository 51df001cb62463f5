/*
 * Checks in a running game, at three window sizes, where pops land when a boss and a raider are
 * close to the ship. The game is started once and shared, so each case spawns its own enemies and
 * empties the list at its end. `popArea` must be clear of ships and names, and must match the
 * element on the page.
 */
import { beforeAll, expect, test } from "vitest";
import { drawFrames, layoutSettled, openGame, resizeWindow } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { coversName, coversShip, popArea } from "../../engine/effects/label-areas";

beforeAll(async () => {
  await openGame();
  await ops.startGame();
});

test.each([
  [1366, 768],
  [390, 844],
  [844, 390],
])("pops at %i × %i stay beside the ship, and off a boss and raiders' names", async (width, height) => {
  await resizeWindow(width, height);
  const boss = ops.spawnEnemyShip(clock.now(), true) as EnemyRecord;
  const raider = ops.spawnEnemyShip(clock.now()) as EnemyRecord;
  boss.arrivesAt = raider.arrivesAt = 0;
  const pops = document.getElementById("pops") as HTMLElement;
  for (const [x, z] of [
    [0, -9],
    [-9, 0],
    [9, 0],
    [0, 8],
  ] as const) {
    stage.player.position.set(x, stage.player.position.y, z);
    boss.mesh.position.set(x, 2, z - 4);
    raider.mesh.position.set(x + 3, 1, z + 1);
    stage.camera.updateMatrixWorld();
    ops.showPop("dodge", () => "PERFECT DODGE +7");
    // The pop would disappear after a second of real time, which is too short on a busy machine.
    for (const animation of pops.getAnimations({ subtree: true })) animation.pause();
    // `follow` places nothing while `popArea` has no width, and a ResizeObserver sets that width,
    // so layout must settle before frames are drawn.
    await layoutSettled();
    drawFrames(2);
    expect([x, z, coversShip(popArea), coversName(popArea)]).toEqual([x, z, false, false]);
    // Converts the centre to the range -1 to 1: at width 1366, a centre of 683 gives 1366 / 1366 -
    // 1 = 0.
    const { left, right, top, bottom } = pops.getBoundingClientRect();
    expect((left + right) / width - 1).toBeCloseTo(popArea.x);
    expect(1 - (top + bottom) / height).toBeCloseTo(popArea.y);
  }
  run.enemies.length = 0;
});
