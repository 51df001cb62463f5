/*
 * Checks each hero's ratings as one text row: the id, then speed, fire, def and util in the order
 * shipRatings returns them.
 */
import { expect, it } from "vitest";
import { HEROES } from "../../core/tables";
import { shipRatings } from "./ship-ratings";

it("rates the nine ships", () => {
  const ratings = HEROES.map((ship) => [ship.id, ...Object.values(shipRatings(ship))].join(" "));
  expect(ratings).toEqual([
    "scout 3 1 1 3",
    "knight 1 2 5 1",
    "spark 5 3 1 1",
    "lunar 3 1 1 4",
    "plasma 3 4 1 1",
    "miner 2 2 2 3",
    "void 2 1 1 5",
    "sentinel 2 3 4 2",
    "phantom 5 3 3 1",
  ]);
});
