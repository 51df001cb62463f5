/** The fight over the deck as it is played. */
import { beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { advance, openGame } from "../../../test/open-game";
import { clock } from "../core/clock";
import { ops } from "../core/operations";
import { page } from "../core/page-elements";
import { progress } from "../core/progress";
import type { VirizaRecord } from "../core/records";
import { run } from "../core/run";
import { stage } from "../core/stage";

beforeAll(() => openGame());
beforeEach(() => {
  progress.tutorialComplete = true;
  ops.startGame({ sector: 1 });
  run.menuOpen = false;
});

/**
 * Relies on spawnObstacle adding the new meteor at the end of the list. The world matrices are
 * updated by hand because a moved mesh otherwise keeps its old ones until the next drawn frame.
 */
function meteorAt(x: number, y: number, z: number): VirizaRecord {
  ops.spawnObstacle(clock.now());
  const added = run.obstacles.at(-1) as VirizaRecord;
  added.mesh.position.set(x, y, z);
  added.mesh.updateWorldMatrix(true, true);
  return added;
}

it("plays a minute of sector 1", () => {
  const errors = vi.spyOn(console, "error");
  const warnings = vi.spyOn(console, "warn");
  expect(ops.getWavePlan()).toMatchObject({ regularTarget: 17, enemyTarget: 1 });

  let steps = 0;
  // Stops at the first damage to the carrier, so that the next check sees this one loss and not a
  // sum of several. The counter only rises while the carrier is intact, so after a hit in step
  // 1000 the remaining 2600 steps complete the minute.
  while (run.carrierIntegrity === run.carrierMaxIntegrity && steps++ < 3600) advance(1);
  expect(run.carrierMaxIntegrity - run.carrierIntegrity).toBe(45);
  advance(3600 - steps);
  expect(run.gameRunning).toBe(true);
  expect(run.obstaclesDodged).toBeGreaterThan(5);
  expect(run.score).toBeGreaterThan(100);
  expect(run.runCoins).toBeGreaterThan(10);
  expect([...errors.mock.calls, ...warnings.mock.calls]).toEqual([]);
});

it("sends a piercing shot through what stands in a line, one after the other", () => {
  const line = [0, 1, 2, 3].map((i) => meteorAt(5 + 2 * i, 1.85, 0));
  for (const meteor of line) meteor.health = 0.1;
  // A copy, so that the weapon itself keeps its speed. Only one projectile step follows, and
  // within it the shot has to get through the whole line.
  const lance = { ...ops.getWeapon(), speed: 12 };
  // Piercing 2 means two more hits after the first: the meteors at x = 5, 7 and 9 go, the one at
  // 11 stays, and the shot is used up.
  ops.spawnProjectile(line[0] as VirizaRecord, lance, { pierce: 2 }, 0);
  ops.updateProjectiles();
  expect(line.map((meteor) => run.obstacles.includes(meteor))).toEqual([false, false, false, true]);
  expect(run.projectiles).toHaveLength(0);
});

describe("a click", () => {
  const click = (x: number, y: number) => {
    const { left, top } = stage.canvas.getBoundingClientRect();
    const place = { clientX: left + x, clientY: top + y, bubbles: true, button: 0 };
    stage.canvas.dispatchEvent(new PointerEvent("pointerdown", { ...place, pointerType: "mouse" }));
  };

  it.each([
    ["on a meteor", 0],
    ["a little beside it", 50],
  ])("%s locks it, one on empty sky lets it be", (_where, beside) => {
    const meteor = meteorAt(4, 3, -2);
    // A second meteor, so that the lock has a wrong one to choose from.
    meteorAt(-6, 2, 1);
    const spot = meteor.mesh.position.clone().project(stage.camera);
    const { clientWidth: width, clientHeight: height } = stage.canvas;
    // Projected positions run from −1 to 1 with y pointing up, while pixels count from the top
    // left. A spot at (0.5, 0.5) is therefore at 75 % of the width and 25 % of the height.
    click(((spot.x + 1) / 2) * width + beside, ((1 - spot.y) / 2) * height);
    expect(run.damageNoticeText).toBe("Viriza target locked.");
    click(5, height - 5);
    // Comparing first keeps a failed test from printing the whole mesh with its scene.
    expect(run.lockedCombatTarget === meteor).toBe(true);
    // Gives the guns up to 60 steps to fire. If they don't, the next check fails, as there is no
    // projectile to have a target.
    for (let steps = 0; steps < 60 && run.projectiles.length === 0; steps++) advance(1);
    expect(run.projectiles[0]?.target === meteor).toBe(true);
  });
});

// The ship's reason is the text handed over with the damage; the carrier's comes from the game
// itself.
it.each([
  ["the ship", () => ops.applyPlayerDamage(1e4, "Viriza impact damaged your hull."), /^Viriza impact damaged/],
  ["the carrier", () => ops.applyCarrierDamage(1e4), /^The evacuation carrier broke apart/],
])("the run ends with %s", (_what, strike, reason) => {
  strike();
  expect(run.gameRunning).toBe(false);
  expect(page.statusDisplay.textContent).toMatch(reason);
});
