/** Risk and reward estimates on the route cards after a sector, and the rare routes among them. */
import { bossNameOf } from "../../combat/bosses/signature-bosses";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { changeGameplay, type GameplaySettings, gameplay } from "../../core/state/settings";
import { CAMPAIGN_ROUTES, type CampaignRoute } from "../../core/tables";
import { ROUTE_HISTORY_LENGTH } from "../record/migrations";

/** Estimated risk, 8 to 100, by the route's effect on meteors, raiders and boss. */
export function riskForRoute({ virizaRate, enemyRate, bossHealth, heatPenalty }: Partial<CampaignRoute>): number {
  // A factor that is missing or 0 counts as 1, so it leaves the estimate neutral.
  const mean = ((virizaRate || 1) + (enemyRate || 1) + (bossHealth || 1) + (heatPenalty || 1)) / 4;
  // A mean of 0.75 or less ends at the lower limit of 8, and one of about 1.66 reaches 100.
  return Math.min(100, Math.max(8, Math.round((mean - 0.75) * 110) || 8));
}

/**
 * The score bonus is added on top and starts from 0, while the other three are factors around 1. A
 * route without effects gets 3 * 25 = 75.
 */
export function rewardForRoute({ coinRate, xpBonus, scoreBonus, bossReward }: Partial<CampaignRoute>): number {
  return Math.round(((coinRate || 1) + (xpBonus || 1) + (scoreBonus ?? 0) + (bossReward || 1)) * 25);
}

const TYPES: Readonly<Record<string, string>> = { boss: "boss", elite: "combat", salvage: "salvage" };

/**
 * The row's own v32Node wins over the table above. A route found in neither is a plain "route".
 */
export function routeType({ id = "", v32Node }: Partial<CampaignRoute>): string {
  return v32Node ?? TYPES[id] ?? "route";
}

/**
 * Holds the same objects as the table, which lets includes() below recognise a rare route that was
 * picked anyway.
 */
const RARE_ROUTES = CAMPAIGN_ROUTES.filter(({ v32Node }) => v32Node);
/** Moves on to the next rare route with each one offered. Not reset between runs. */
let rareTurn = 0;

wrap("pickCampaignRoutes", "route-risk", (next) => (count = 3) => {
  const routes = next(Math.max(count, 3));
  const place = run.levelIndex + run.waveIndex;
  // At index 0 after wave 3, the place is 3 and a rare route is due. The turn advances even if
  // that route is already among the picks, so the same place offers another one next time.
  if (place % 3 === 0 && routes.length > 0) {
    const rare = RARE_ROUTES[(place + rareTurn++) % RARE_ROUTES.length];
    if (rare && !routes.includes(rare)) routes.splice(-1, 1, rare);
  }
  return routes.slice(0, count);
});

wrap("getRewardGroups", "route-risk", (next) => () => {
  const groups = next();
  if (!gameplay.campaignMap) return groups;
  // The index counts from 0 and bossNameOf() from 1: at index 2, sector 3 is being played and the
  // boss of sector 4 is named.
  const boss = bossNameOf(run.levelIndex + 2);
  return groups.map((group) => {
    if (group.id !== "route") return group;
    // Copies the group and its choices, so the objects that next() returned stay unchanged.
    return {
      ...group,
      beside: ["Campaign Map / Risk Preview", boss ? `Next boss intel: ${boss}` : "Next node preview"] as const,
      choices: group.choices.map((choice) => ({ ...choice, ...estimate(choice.id) })),
    };
  });
});

/**
 * An id that is not in the table gets the neutral estimate: type "route", reward 75 and risk 28.
 */
function estimate(id: string) {
  const route = CAMPAIGN_ROUTES.find((row) => row.id === id) ?? {};
  return { detail: `Type: ${routeType(route)} • Reward ${rewardForRoute(route)}`, risk: riskForRoute(route) };
}

wrap("claimSelectedRewardChoices", "route-risk", (next) => () => {
  // Read before next(), so the history doesn't depend on what claiming does to the selection.
  const id = run.selectedRouteId;
  next();
  if (!id) return;
  const taken = { id, sector: run.levelIndex + 1, at: Date.now() };
  // Keeps the latest entries only; the oldest one drops out when the list is full.
  progress.routeHistory = [...(progress.routeHistory ?? []), taken].slice(-ROUTE_HISTORY_LENGTH);
  ops.saveProgress();
});

declare module "../../core/services" {
  interface Services {
    VirizaCoreV32: {
      version: string;
      settings(): GameplaySettings;
      saveSettings(settings: Partial<GameplaySettings>): GameplaySettings;
      /** A route's risk, 8 to 100. */
      riskForRoute: typeof riskForRoute;
    };
  }
}

publish("VirizaCoreV32", {
  version: "v32-core-campaign-boss-settings-major-update",
  // A function, so that each call reads the current settings object.
  settings: () => gameplay,
  saveSettings: changeGameplay,
  riskForRoute,
});
