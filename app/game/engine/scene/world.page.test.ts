/*
 * Runs the whole game in a browser page and checks what its scene shows: colours, skies, recovery
 * from a lost WebGL context, GPU memory and model files. The tests share one game, opened once in
 * low quality, so each starts with the sector, quality and cached skies that earlier ones left
 * behind. Their order therefore matters. Frames are drawn on request with `drawFrames`, and
 * colours are read back from the canvas.
 */
import { BoxGeometry, Mesh, MeshBasicMaterial, PointLight, Vector3 } from "three";
import { beforeAll, expect, it, vi } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { after, ops } from "../../core/operations";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { applyLevel } from "../../progression/run/sector";
import { removeAndRetire } from "./disposal";
import { loadRockModels } from "./models";
import { needsSkyPainting, paintSkyAhead } from "./sky";

beforeAll(() => {
  // The hook has to be registered before the game opens, because opening it loads the progress.
  after("loadProgress", "carrier-model", () =>
    localStorage.setItem("drovanneCampaignMapV2", JSON.stringify({ unlockedSector: 3 })),
  );
  return openGame(1, { drawn: true, signedIn: false }); // a pilot's profile would replace this record
});

it("the menu shows the sky of the sector that the pilot has reached", () => {
  // The saved record counts sectors from 1, the mood service from 0, so unlocked sector 3 is index
  // 2.
  expect(services.virizaSectorMood?.current()).toBe(2);
});

it("low quality has no point lights, which make every lit surface more expensive", () => {
  expect(ops.getGraphicsQuality()).toBe("low");
  stage.scene.traverseVisible((node) => expect(node).not.toBeInstanceOf(PointLight));
});

/** The brightest colour around a point of the carrier, given in the carrier's local coordinates. */
function colorAt(x: number, y: number, z: number): [number, number, number] {
  // Draws right before reading, in the same task, because a WebGL canvas may lose its content once
  // the browser has shown it. This also makes the latest applyLevel visible.
  drawFrames(1);
  const point = new Vector3(x, y, z).multiplyScalar(1.3).project(stage.camera);
  const { width, height } = stage.canvas;
  const copy = new OffscreenCanvas(width, height).getContext("2d") as OffscreenCanvasRenderingContext2D;
  copy.drawImage(stage.canvas, 0, 0);
  // `project` gives -1 to 1 with y pointing up, while canvas pixels count from the top. In a
  // canvas 800 wide, x = 0 becomes 400, and the square of 7 by 7 pixels spans 397 to 403.
  const { data } = copy.getImageData(((point.x + 1) / 2) * width - 3, ((1 - point.y) / 2) * height - 3, 7, 7);
  const strongest: [number, number, number] = [0, 0, 0];
  // The data holds four bytes per pixel, and every fourth, the alpha, is skipped. Each channel has
  // its own maximum, so the three may come from different pixels.
  for (let i = 0; i < data.length; i++)
    if (i % 4 < 3) strongest[i % 4] = Math.max(strongest[i % 4] as number, data[i] as number);
  return strongest;
}

it("the carrier's rim has the colour of the sector", () => {
  expect(services.virizaCarrierV2?.ready()).toBe(true);
  applyLevel(0, true);
  const [red, , blue] = colorAt(-14, 0, 0);
  applyLevel(8, true);
  const [otherRed, , otherBlue] = colorAt(-14, 0, 0);
  // From cyan to rose.
  expect(otherRed).toBeGreaterThan(red + 30);
  expect(otherBlue).toBeLessThan(blue - 30);
});

it("a new sky is painted in the background; sectors 1 and 9 share one", async () => {
  const sky = () => stage.panoramaSky?.material.map;
  const skies = [];
  // Index 8 wraps round to palette 0, while index 1 in between makes sure that the first sky
  // really has to come back.
  for (const index of [0, 1, 8]) {
    applyLevel(index, true);
    await vi.waitFor(() => {
      drawFrames(1);
      // Throws while the painting is unfinished, which makes `waitFor` try again with another
      // frame.
      expect(needsSkyPainting(index)).toBe(false);
    }, 60_000);
    drawFrames(1);
    skies.push(sky());
  }
  expect(skies[2]).toBe(skies[0]);
  expect(skies[1]).not.toBe(skies[0]);
});

it("a higher quality repaints the sky in higher resolution, which is then kept", () => {
  const width = () => stage.panoramaSky?.material.map?.width;
  const before = width() as number;
  ops.setGraphicsQuality("medium");
  // Each call paints for a few milliseconds only, hence the loop. A coarse sky is replaced only
  // while the game isn't being played.
  while (needsSkyPainting(run.levelIndex)) paintSkyAhead(run.levelIndex);
  ops.setGraphicsQuality("low");
  // The frame handler puts the fine texture on the sky. Back in low quality it still counts as
  // good enough, so it isn't painted again.
  drawFrames(1);
  expect(width()).toBe(2 * before);
});

it("the next sector's sky is painted at a checkpoint", async () => {
  applyLevel(3, true);
  // With a reward pause set, the frame handler goes on to index 4 as soon as the sky of index 3 is
  // done.
  run.rewardPause = { type: "level", createdAt: 0 };
  await vi.waitFor(() => {
    drawFrames(1);
    expect(stage.textureCache.__sky4).toBeDefined();
  }, 60_000);
  run.rewardPause = null;
  applyLevel(4, true);
  // No frame is drawn in between: a cached sky must appear at once.
  expect(stage.panoramaSky?.material.map).toBe(stage.textureCache.__sky4);
});

it("everything is drawn again after the WebGL context was lost, whatever has changed meanwhile", async () => {
  const report = vi.spyOn(console, "error");
  const extension = stage.renderer.getContext().getExtension("WEBGL_lose_context") as WEBGL_lose_context;
  const happened = (name: string) =>
    // The browser allows a restoration only after all listeners have run.
    new Promise((done) => stage.canvas.addEventListener(`webglcontext${name}`, () => setTimeout(done), { once: true }));
  const rim = colorAt(-14, 0, 0);
  for (const quality of ["medium", "low"]) {
    // Listens before the context is lost, so that the event can't be missed.
    const lost = happened("lost");
    extension.loseContext();
    ops.setGraphicsQuality(quality);
    // Draws both before and after the event arrives, since the game must survive frames in either
    // state.
    drawFrames(3);
    await lost;
    drawFrames(3);
    const restored = happened("restored");
    extension.restoreContext();
    await restored;
    drawFrames(3);
    expect(Math.max(...colorAt(-14, 0, 0))).toBeGreaterThan(0.5 * Math.max(...rim));
  }
  expect(report).not.toHaveBeenCalled();
});

it("200 retired meshes and ten sector changes leak no GPU memory", () => {
  drawFrames(80); // until the menu has compiled all shaders
  const { memory } = stage.renderer.info;
  // Copied, because the renderer keeps updating the same object.
  const before = { ...memory };
  const meshes = Array.from({ length: 200 }, () => new Mesh(new BoxGeometry(), new MeshBasicMaterial()));
  stage.scene.add(...meshes);
  drawFrames(1);
  expect(memory.geometries).toBeGreaterThanOrEqual(before.geometries + 200);
  for (const mesh of meshes) removeAndRetire({ mesh });
  // Alternates between indices 0 and 8, which share a sky texture, so a correct run adds none.
  for (let i = 0; i < 10; i++) applyLevel((i % 2) * 8, true);
  drawFrames(2);
  expect({ ...memory }).toEqual(before);
});

it("all model files load", async () => {
  await loadRockModels();
  expect(stage.rockGeometries).toHaveLength(8);
  // These geometries may arrive later than the rocks, so the check is repeated until both entries
  // exist.
  await expect.poll(() => Object.values(stage.assetModelGeometries)).toHaveLength(2);
  expect(Object.values(stage.assetModelGeometries)).not.toContain(null);
});
