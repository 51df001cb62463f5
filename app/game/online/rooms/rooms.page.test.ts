import { beforeAll, expect, test, vi } from "vitest";
import { advance, openGame } from "../../../../test/open-game";
import { ops } from "../../core/operations";
import { progress } from "../../core/progress";
import { services } from "../../core/services";
import { onlineStatus } from "./online-status";

const client = () => services.virizaOnlineCoopV48 as NonNullable<typeof services.virizaOnlineCoopV48>;

beforeAll(async () => {
  await openGame();
  progress.tutorialComplete = true; // the training is flown alone
});

test("what belongs to a run waits until the room has heard that this pilot flies", async () => {
  await vi.waitFor(() => expect(onlineStatus.message).toMatch(/^Global chat online as .+\.$/));
  expect(client().getRoom()).toBe("");
  client().connect(true);
  await vi.waitFor(() => expect(client().getRoom()).toMatch(/^[A-Z0-9]{6}$/));

  expect(client().send({ type: "support" })).toBe(false);
  ops.startGame();
  expect(client().send({ type: "support" })).toBe(false);
  await vi.waitFor(() => expect(client().send({ type: "support" })).toBe(true));
  advance(10);
  ops.gameOver();
  expect(client().send({ type: "support" })).toBe(false);
});
