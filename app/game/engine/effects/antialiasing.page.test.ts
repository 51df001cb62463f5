/*
 * Drops the quality from high to low in a running game and watches how the renderer gets there,
 * first through the sample count of each picture, then through the pixel ratio. The second test
 * continues in the page that the first one opened, so it can't run alone.
 */
import { expect, it, vi } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";

it("low quality ends multisampling in a fight, a few shaders at a time", async () => {
  await openGame(1, { drawn: true });
  ops.setGraphicsQuality("high");
  stage.renderer.setSize(320, 180);
  ops.startGame({ sector: 1 });
  const { renderer, scene } = stage;
  const gl = renderer.getContext();
  const render = renderer.render.bind(renderer);
  /** The samples of each complete picture. */
  const samples: number[] = [];
  vi.spyOn(renderer, "render").mockImplementation((...args) => {
    render(...args);
    // Passes with 20 draw calls or fewer are left out, such as a preparation pass that skips most
    // objects.
    if (args[0] === scene && renderer.info.render.calls > 20) samples.push(gl.getParameter(gl.SAMPLES));
  });
  drawFrames(3);
  // `splice(0)` also empties the list, so the indexes below count from the drop.
  expect(samples.splice(0)).toEqual([4, 4, 4]);

  ops.setGraphicsQuality("low");
  drawFrames(200);
  expect(samples.length).toBeGreaterThan(100);
  expect([samples[0], samples[2], samples.at(-1)]).toEqual([4, 4, 0]);
}, 90_000); // it opens the game itself, which takes long on a busy machine

it("the resolution is back to normal after a run that ends before the shaders are ready", () => {
  ops.setGraphicsQuality("high");
  drawFrames(2);
  ops.setGraphicsQuality("low");
  drawFrames(1);
  const lowered = stage.renderer.getPixelRatio();
  ops.gameOver("The carrier is lost.");
  drawFrames(2);
  expect(stage.renderer.getPixelRatio()).toBe(ops.getRenderPixelRatio());
  expect(lowered).toBeLessThan(ops.getRenderPixelRatio());
});
