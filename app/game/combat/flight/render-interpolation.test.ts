/*
 * Checks where objects are drawn between two steps, with a fake renderer that notes a position
 * while the scene is displaced. No frame loop runs, so the fraction of a step is 0 and an object
 * is drawn where it was before the step. Each test therefore calls storePositions, then moves the
 * object, then draws.
 */
import { Group } from "three";
import { beforeEach, expect, test } from "vitest";
import "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import type { CoinRecord, EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { addFollower, storePositions } from "./render-interpolation";

/** Returns where an object is drawn right after a step. Its real position must be unchanged afterwards. */
function drawnX(object: Group): number {
  // Stays NaN if nothing is rendered, so the comparisons fail.
  let drawn = Number.NaN;
  const render = () => {
    drawn = object.position.x;
  };
  stage.renderer = { render } as unknown as typeof stage.renderer;
  const { x } = object.position;
  ops.drawScene(0);
  expect(object.position.x).toBe(x);
  return drawn;
}

beforeEach(() => {
  // Without a running game, drawScene passes straight through and displaces nothing.
  run.gameRunning = true;
  run.enemies = [];
  run.coins = [];
});

// The two distances lie on either side of the 2.5 limit, beyond which a move counts as a jump.
test.each([
  { distance: 2.4, drawn: 0 },
  { distance: 2.6, drawn: 2.6 },
])("an object that moved by $distance is drawn at $drawn", ({ distance, drawn }) => {
  const mesh = new Group();
  run.coins = [{ mesh } as CoinRecord];
  storePositions();
  mesh.position.x += distance;
  expect(drawnX(mesh)).toBe(drawn);
});

test("a raider that only moves on every third step is drawn moving evenly", () => {
  const mesh = new Group();
  run.enemies = [{ mesh } as EnemyRecord];
  const positions: number[] = [];
  for (let step = 0; step < 12; step++) {
    storePositions();
    if (step % 3 === 0) mesh.position.x += 0.3;
    positions.push(drawnX(mesh));
  }
  // In step 4 the last three stored positions are 0.6, 0.3 and 0.3, which average 0.4; in step 3
  // the average is 0.3.
  const distances = positions.slice(4).map((x, i) => x - (positions[i + 3] as number));
  for (const distance of distances) expect(distance).toBeCloseTo(0.1);
});

test("followers move with the ship, and all positions are restored even if drawing fails", () => {
  const [ship, glow] = [new Group(), new Group()];
  stage.player = ship;
  // Followers without a parent are skipped, so the glow needs one.
  new Group().add(glow);
  addFollower(glow);
  storePositions();
  ship.position.x = 0.5;
  // The ship is drawn 0.5 behind its real position, and the glow at 0 gets the same offset.
  expect(drawnX(glow)).toBe(-0.5);

  const render = () => {
    throw new Error("The context is lost.");
  };
  stage.renderer = { render } as unknown as typeof stage.renderer;
  expect(() => ops.drawScene(0)).toThrow();
  expect([ship.position.x, glow.position.x]).toEqual([0.5, 0]);
});
