/** Without the files of the burning rocks, plain ones fall, and the fight goes on as ever. */
import type { Material } from "three";
import { expect, it, vi } from "vitest";
import { drawFrames, openGame } from "../../../test/open-game";
import { ops } from "../core/operations";
import type { VirizaRecord, VirizaVisual } from "../core/records";
import { run } from "../core/run";
import { services } from "../core/services";
import { stage } from "../core/stage";

it("plain rocks fall and burst when the model is missing", async () => {
  const warnings = vi.spyOn(console, "warn").mockImplementation(() => {});
  // The real fetch must be kept before the spy replaces it; otherwise the mock would call itself
  // for the other paths. Only paths with "viriza-geometry" get the 404.
  const read = window.fetch;
  vi.spyOn(window, "fetch").mockImplementation((path, options) =>
    String(path).includes("viriza-geometry") ? Promise.resolve(new Response("", { status: 404 })) : read(path, options),
  );
  // The mocks have to stand before the game opens, so that its loading already meets the missing
  // file.
  await openGame();
  await vi.waitFor(() => expect(stage.rockGeometries).toHaveLength(8));
  expect(warnings.mock.calls[0]?.[0]).toBe("HD meteors could not load, keeping classic meteors:");
  warnings.mockRestore();

  ops.startGame({ sector: 1 });
  const meteor = services.virizaTypesV2?.spawn("shielded") as VirizaRecord;
  const { rock } = meteor.mesh.userData.virizaVisual as VirizaVisual;
  expect([stage.rockGeometries.includes(rock.geometry), (rock.material as Material).visible]).toEqual([true, true]);
  drawFrames(2);
  // destroyViriza counts an air kill only more than 0.22 above the height at which the meteor
  // strikes the deck, so it is put high up before it is shot.
  meteor.mesh.position.y = 8;
  ops.destroyViriza(meteor, true);
  drawFrames(2);
  expect(run.obstacles).not.toContain(meteor);
  expect(services.virizaHdVirizasV48?.()).toMatchObject({ ready: false, live: 0 });
});
