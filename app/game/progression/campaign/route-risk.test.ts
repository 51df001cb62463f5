/*
 * Pins the numbers on the route cards and the rotation of rare routes, both of which depend on the
 * rows of CAMPAIGN_ROUTES and their order.
 */
import { expect, it } from "vitest";
import "../../all-files";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { CAMPAIGN_ROUTES } from "../../core/tables";
import { rewardForRoute, riskForRoute, routeType } from "./route-risk";

it("estimates risk, reward and type of every route", () => {
  // The empty row shows the neutral values: a mean of 1 gives (1 - 0.75) * 110 = 27.5, rounded to
  // 28.
  const estimates = [{}, ...CAMPAIGN_ROUTES].map((row) => [riskForRoute(row), rewardForRoute(row), routeType(row)]);
  expect(estimates).toEqual([
    [28, 75, "route"],
    [20, 70, "route"],
    [28, 60, "salvage"],
    [45, 91, "combat"],
    [37, 106, "boss"],
    [40, 82, "route"],
    [15, 64, "repair"],
    [36, 99, "shop"],
    [39, 100, "event"],
  ]);
});

it("offers a rare route after every third sector, taking turns", () => {
  progress.maxSector = 5; // unlocks routes
  const offers = [
    [0, 51],
    [0, 0],
    [1, 0],
    [3, 85],
  ].map(([levelIndex, runCoins]) => {
    // With wave 3, the place is 3, 3, 4 and 6. The third offer gets no rare route and uses up no
    // turn.
    Object.assign(run, { levelIndex, runCoins, waveIndex: 3 });
    return ops.pickCampaignRoutes().map(({ id }) => id);
  });
  expect(offers).toEqual([
    ["blackmarket", "anomaly", "repair"], // instead of "safe"
    ["boss", "storm", "blackmarket"],
    ["storm", "repair", "blackmarket"], // no rare one after the second sector
    ["boss", "storm", "anomaly"],
  ]);
});
