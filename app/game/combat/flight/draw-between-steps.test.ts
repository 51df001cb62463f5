/*
 * Checks that drawing shows objects between two steps without changing their real places. The
 * tests follow the order of the game: note the places, move the objects as a step would, then
 * draw. No frame loop runs here, so the expected values are those for no time passed since the
 * step: a moved object still appears where it was before.
 */
import { Group } from "three";
import { beforeEach, expect, test } from "vitest";
import "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import type { CoinRecord, EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { addFollower, notePlaces } from "./draw-between-steps";

/** Where an object is drawn right after a step; its own place must be the same afterwards. */
function drawnX(object: Group): number {
  // Stays NaN if nothing is rendered, which then fails the caller's comparison.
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

// Without a running game, drawing would skip the displacement.
beforeEach(() => {
  run.gameRunning = true;
  run.enemies = [];
  run.coins = [];
});

test.each([
  { way: 2.4, drawn: 0 },
  { way: 2.6, drawn: 2.6 },
])("after a step of $way a thing is drawn at $drawn", ({ way, drawn }) => {
  const mesh = new Group();
  run.coins = [{ mesh } as CoinRecord];
  notePlaces();
  mesh.position.x += way;
  expect(drawnX(mesh)).toBe(drawn);
});

test("a raider that moves on every third step is drawn gliding evenly", () => {
  const mesh = new Group();
  run.enemies = [{ mesh } as EnemyRecord];
  const places: number[] = [];
  for (let step = 0; step < 12; step++) {
    notePlaces();
    if (step % 3 === 0) mesh.position.x += 0.3;
    places.push(drawnX(mesh));
  }
  // Differences between neighbouring places, from the fifth on. Moves of 0.3 on every third step
  // spread out to 0.1 per step.
  const ways = places.slice(4).map((x, i) => x - (places[i + 3] as number));
  for (const way of ways) expect(way).toBeCloseTo(0.1);
});

test("what follows the ship goes with it, and all is put back when drawing fails", () => {
  const [ship, glow] = [new Group(), new Group()];
  stage.player = ship;
  // Followers without a parent are left out of the displacement.
  new Group().add(glow);
  addFollower(glow);
  notePlaces();
  ship.position.x = 0.5;
  expect(drawnX(glow)).toBe(-0.5);

  const render = () => {
    throw new Error("The context is lost.");
  };
  stage.renderer = { render } as unknown as typeof stage.renderer;
  expect(() => ops.drawScene(0)).toThrow();
  // The ship keeps its step's place and the glow loses its shift of -0.5, although rendering
  // threw.
  expect([ship.position.x, glow.position.x]).toEqual([0.5, 0]);
});
