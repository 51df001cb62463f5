/*
 * Opens the whole game once, draws two frames, then checks the model under the player's object and
 * the ship named by the published status.
 */
import { beforeAll, expect, test } from "vitest";
import { drawFrames, openGame } from "../../../test/open-game";
import { services } from "../core/services";
import { stage } from "../core/stage";

beforeAll(() => openGame());

test("the pilot's ship wears the drawn hull of the chosen ship", () => {
  drawFrames(2);
  expect(stage.player.getObjectByName("hdShipModel")).toBeDefined();
  expect(services.virizaHdShips?.status().playerShip).toBe("scout");
});
