/*
 * Opens the game with a broken canvas method and two damaged model files, then checks that it
 * falls back instead of stopping. The spies must be in place before `openGame`, since the failures
 * happen while the game loads. All tests share that one opened game and its recorded warnings.
 */
import type { Mesh } from "three";
import { beforeAll, expect, it, vi } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { services } from "../../core/services";
import { stage } from "../../core/state/stage";

const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
const warnings = (about: string) => warn.mock.calls.filter(([text]) => String(text).includes(about)).length;

beforeAll(() => {
  // The carrier's deck can't be painted, one model file is missing and one is cut off.
  vi.spyOn(CanvasRenderingContext2D.prototype, "roundRect").mockImplementation(() => {
    throw new Error("not in this browser");
  });
  // Kept before the spy replaces `fetch`; calling `window.fetch` inside the mock would recurse
  // forever.
  const read = window.fetch;
  vi.spyOn(window, "fetch").mockImplementation(async (path, options) => {
    if (String(path).includes("machine_generator")) return new Response("", { status: 404 });
    if (String(path).includes("machine_wireless"))
      return new Response((await (await read(path)).text()).slice(0, -400));
    return read(path, options);
  });
  return openGame(1, { signedIn: false });
});

it("the plain deck replaces the carrier, first with simple shapes and then with the platform model", async () => {
  expect(services.virizaCarrierV2?.ready()).toBe(false);
  expect(warnings("using a plain deck")).toBe(1);
  // The three children are the plates, the grid and the core.
  expect(stage.platformLines?.children).toHaveLength(3);
  await expect.poll(() => stage.platformLines?.children).toHaveLength(14);
  drawFrames(2);
  const names = stage.platformLines?.children.map(({ name }) => name);
  expect(names).toContain("platform-landingPad");
  // Only plates and lines are swapped; the disc stays in the scene.
  expect((stage.ground as Mesh).parent).toBe(stage.scene);
});

it.each(["machineGenerator", "machineWireless"])("without %s the game logs one warning and continues", (key) => {
  // Turns "machineGenerator" into "machine_generator", as in the file's path.
  const file = key.replace("machine", "machine_").toLowerCase();
  expect(stage.assetModelGeometries[key]).toBeNull();
  expect(warnings(file)).toBe(1);
});
