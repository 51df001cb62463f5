/*
 * Warms up the menu at high quality, starts a run and compares the renderer's number of shader
 * programs before and after its first 20 frames; a higher number would mean that a shader was
 * compiled while the player was already flying.
 */
import { expect, it } from "vitest";
import { drawFrames, openGame } from "../../../test/open-game";
import { ops, wrap } from "../core/operations";
import { progress } from "../core/progress";
import { stage } from "../core/stage";

it("a run's first frames build no shaders, also with fewer effects in a quality just picked", async () => {
  localStorage.setItem("virizaFxLevel", "1");
  await openGame(1, { drawn: true });
  wrap("getRenderPixelRatio", "frame-budget", () => () => 0.1); // without a graphics card pixels take their time
  progress.tutorialComplete = true;
  ops.setGraphicsQuality("high");
  drawFrames(90);
  const programs = () => stage.renderer.info.programs?.length;
  const before = programs();
  await ops.startGame({ sector: 3 });
  drawFrames(20);
  expect(programs()).toBe(before);
});
