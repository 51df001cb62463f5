import { expect, it } from "vitest";
import "../../all-files";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { CAMPAIGN_ROUTES } from "../../core/tables";
import { rewardForRoute, riskForRoute, routeType } from "./route-risk";

it("foresees risk, reward and kind of every route", () => {
  const known = [{}, ...CAMPAIGN_ROUTES].map((row) => [riskForRoute(row), rewardForRoute(row), routeType(row)]);
  expect(known).toEqual([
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

it("offers a rare route after every third sector, each in its turn", () => {
  progress.maxSector = 5; // routes have opened
  const offers = [
    [0, 51],
    [0, 0],
    [1, 0],
    [3, 85],
  ].map(([levelIndex, runCoins]) => {
    Object.assign(run, { levelIndex, runCoins, waveIndex: 3 });
    return ops.pickCampaignRoutes().map(({ id }) => id);
  });
  expect(offers).toEqual([
    ["blackmarket", "anomaly", "repair"], // in place of "safe"
    ["boss", "storm", "blackmarket"],
    ["storm", "repair", "blackmarket"], // no chance after the second sector
    ["boss", "storm", "anomaly"],
  ]);
});
