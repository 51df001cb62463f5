import { Light } from "three";
import { beforeAll, expect, it } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { stage } from "../../core/state/stage";

/** Draws frames, and returns the keys of the shaders that were compiled for them. */
function drawAndListShaders(frames: number): string[] {
  const before = new Set(stage.renderer.info.programs);
  drawFrames(frames);
  return (stage.renderer.info.programs ?? []).filter((program) => !before.has(program)).map(({ cacheKey }) => cacheKey);
}

beforeAll(async () => {
  localStorage.setItem("virizaFxLevel", "1");
  await openGame(1, { drawn: true });
  wrap("getRenderPixelRatio", "frame-budget", () => () => 0.1); // rendering is slow without a graphics card
});

it("a run's first frames don't compile shaders, also after a change of quality with reduced effects", async () => {
  // The scenery isn't needed either, only the models that appear during a run.
  for (const node of stage.scene.children) if (!(node instanceof Light)) node.visible = false;
  progress.tutorialComplete = true;
  ops.setGraphicsQuality("medium");
  drawFrames(90);
  await ops.startGame({ sector: 3 });
  expect(drawAndListShaders(20)).toEqual([]);
});

it("nor does a drop to low quality during a run", () => {
  services.virizaPerfGuard?.set(2);
  ops.setGraphicsQuality("medium");
  drawFrames(20);
  services.virizaPerfGuard?.set(1);
  expect(drawAndListShaders(20)).toEqual([]);
  expect(ops.getGraphicsQuality()).toBe("low");
});
