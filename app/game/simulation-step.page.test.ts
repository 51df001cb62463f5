/*
 * Breaks one meteor's step, a layer around the simulation step and a layer around drawing, then
 * checks that the run still reaches its next wave pause. A spy takes the place of console.error
 * from the start, and its calls are compared at the end.
 */
import { expect, test, vi } from "vitest";
import { startRun } from "../../test/fight";
import { advance, drawFrames, openGame } from "../../test/open-game";
import { spawnKind } from "./combat/meteors/meteor-kinds/kinds";
import { wrap } from "./core/operations";
import { progress } from "./core/state/progress";
import { run } from "./core/state/run";
import { stage } from "./core/state/stage";

test("a run goes on without the features that fail in it", async () => {
  const report = vi.spyOn(console, "error").mockImplementation(() => {});
  const fail = () => {
    throw new Error("broken");
  };
  await openGame();
  Object.assign(progress, { tutorialComplete: true, weaponLevels: { [progress.weapon]: 45 } });
  startRun();

  const meteor = spawnKind("magnetic");
  Object.assign(meteor?.__mt ?? {}, { step: fail });
  wrap("runSimulationStep", "story", () => fail);
  wrap("drawScene", "story", () => fail);

  const height = meteor?.mesh.position.y;
  const { frame } = stage.renderer.info.render;
  drawFrames(10);
  expect(meteor?.mesh.position.y).toBeLessThan(height as number);
  expect(stage.renderer.info.render.frame).toBeGreaterThanOrEqual(frame + 10);

  const step = vi.fn();
  // A step that has thrown is not switched off: with a working function in its place, the next
  // step calls it.
  Object.assign(meteor?.__mt ?? {}, { step });
  advance(1);
  expect(step).toHaveBeenCalled(); // it is tried again
  Object.assign(meteor?.__mt ?? {}, { step: fail });

  // The bound of 120 rounds lets the test end even if no pause ever comes.
  for (let second = 0; second < 120 && run.wavePauseUntil === 0; second++) advance(60);
  expect(run.wavePauseUntil).toBeGreaterThan(0);
  // The whole list is compared, so a failure that repeats in many steps must be reported only
  // once.
  expect(report.mock.calls.map(([text]) => text)).toEqual([
    "The layer story around runSimulationStep failed:",
    "stepMeteorKinds failed:",
    "The layer story around drawScene failed:",
  ]);
});
