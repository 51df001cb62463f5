/*
 * Checks the ship's damage at four distances, the last beyond the blast.
 */
import { expect, it } from "vitest";
import { blastAt } from "./deck-impact";

it("an explosion on the deck does less damage to a ship farther away", () => {
  expect([0, 1, 2, 2.5].map(blastAt)).toEqual([20, 12, 4, 0]);
});
