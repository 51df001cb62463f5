/*
 * Compares screen pixels with and without bloom on a simple picture: a white stripe on a dark
 * wall, fixed to the camera. Each test sets the quality and switches bloom through its published
 * service, then reads colours back from the canvas. Both share one opened game, so each first
 * brings bloom into a known state.
 */
import { Mesh, MeshBasicMaterial, PlaneGeometry } from "three";
import { beforeAll, expect, it, vi } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { stage } from "../../core/state/stage";

const bloom = () => services.virizaPostFx as NonNullable<typeof services.virizaPostFx>;
const textures = () => stage.renderer.info.memory.textures;

/** The screen colours in the light, right beside it and far from it. */
function screenColors(): number[][] {
  drawFrames(1);
  const { width, height } = stage.canvas;
  const copy = new OffscreenCanvas(width, height).getContext("2d") as OffscreenCanvasRenderingContext2D;
  copy.drawImage(stage.canvas, 0, 0);
  return [0.5, 0.57, 0.8].map((y) => [...copy.getImageData(width / 2, height * y, 1, 1).data.slice(0, 3)]);
}

beforeAll(async () => {
  await openGame(1, { drawn: true });
  stage.renderer.setSize(320, 180); // small, to render fast
  // The camera sees only a dark wall with a white stripe.
  const wall = new Mesh(new PlaneGeometry(9, 9), new MeshBasicMaterial({ color: 0x102030, fog: false }));
  const light = new Mesh(new PlaneGeometry(9, 0.3), new MeshBasicMaterial({ color: 0xffffff, fog: false }));
  wall.position.z = -2;
  light.position.z = -1.99;
  stage.scene.add(stage.camera.add(wall, light));
  // The camera then skips everything that is still on the default layer 0.
  for (const node of [wall, light, stage.camera]) node.layers.set(1);
  // Without this flag, bloom would stay off under software rendering or could turn itself off as
  // too slow.
  Object.assign(window, { __virizaBloomForce: true });
});

it.each(["medium", "high"])("in %s quality bloom brightens the surroundings of a light and nothing else", (quality) => {
  ops.setGraphicsQuality(quality); // loads the quality's own textures, which don't count as the bloom's
  bloom().disable();
  drawFrames(1);
  ops.setGraphicsQuality("low");
  drawFrames(1);
  // Counted at low quality, where a drawn frame has released the bloom's buffers.
  const without = textures();
  ops.setGraphicsQuality(quality);
  bloom().disable();
  const [light, beside, far] = screenColors() as [number[], number[], number[]];
  expect(beside).toEqual(far);

  bloom().enable();
  const [litLight, litBeside, litFar] = screenColors() as [number[], number[], number[]];
  for (const i of [0, 1, 2]) {
    // A precision of -0.7 allows a difference of about 2.5 colour levels, while the pixel beside
    // the light must gain more than 4.
    expect(litFar[i]).toBeCloseTo(far[i] as number, -0.7);
    expect(litLight[i]).toBeGreaterThanOrEqual(light[i] as number);
    expect(litBeside[i]).toBeGreaterThan((beside[i] as number) + 4);
  }
  ops.setGraphicsQuality("low");
  expect(bloom().isActive()).toBe(false);
  drawFrames(1);
  // The same count as before shows that the bloom's textures were released.
  expect(textures()).toBe(without);
});

it("when a bloom pass fails, the frame is still drawn and bloom stays off", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  ops.setGraphicsQuality("medium");
  bloom().disable();
  const plain = screenColors();
  bloom().enable();
  vi.spyOn(stage.renderer, "copyFramebufferToTexture").mockImplementationOnce(() => {
    throw new Error("lost");
  });
  // The failing frame is drawn again without bloom, so it must match the plain one exactly.
  expect(screenColors()).toEqual(plain);
  expect(bloom().isActive()).toBe(false);
  expect(warn).toHaveBeenCalledOnce();
});
