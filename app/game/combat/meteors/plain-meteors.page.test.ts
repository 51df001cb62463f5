/** Meteors are plain rocks if the HD files can't be loaded, and the game still works. */
import type { Material } from "three";
import { beforeAll, expect, it, vi } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

/**
 * Answers the geometry request with a 404, opens the game, then follows one shielded meteor from
 * spawn to destruction. The console spy is installed while the module loads, before the game
 * opens, so a warning printed during loading is already recorded when the test reads it.
 */
const warnings = vi.spyOn(console, "warn").mockImplementation(() => {});

beforeAll(() => {
  // The real function is kept first, because calling window.fetch inside the mock would call the
  // mock again without end.
  const read = window.fetch;
  vi.spyOn(window, "fetch").mockImplementation((path, options) =>
    String(path).includes("viriza-geometry") ? Promise.resolve(new Response("", { status: 404 })) : read(path, options),
  );
  return openGame();
});

it("spawns and destroys plain rocks when the model is missing", async () => {
  await expect.poll(() => stage.rockGeometries).toHaveLength(8);
  const said = warnings.mock.calls.map(([text]) => text);
  expect(said).toContain("HD meteors could not load, keeping classic meteors:");

  ops.startGame({ sector: 1 });
  const meteor = services.virizaTypesV2?.spawn("shielded") as VirizaRecord;
  const { rock } = meteor.mesh.userData.virizaVisual as VirizaVisual;
  expect([stage.rockGeometries.includes(rock.geometry), (rock.material as Material).visible]).toEqual([true, true]);
  drawFrames(2);
  meteor.mesh.position.y = 8;
  ops.destroyViriza(meteor, true);
  drawFrames(2);
  expect(run.obstacles).not.toContain(meteor);
  // The live count is 0 whenever the HD batch isn't ready, however many meteors fall, so only the
  // check above proves the removal.
  expect(services.virizaHdVirizasV48?.()).toMatchObject({ ready: false, live: 0 });
});
