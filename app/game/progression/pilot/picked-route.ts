/** The route that the pilot has picked for all next runs. Without one, each sector uses its own. */
import { ops, wrap } from "../../core/operations";
import { CAMPAIGN_ROUTES, type CampaignRoute } from "../../core/tables";
import { changeMega, getMega } from "./growth";

export function pickedRoute(): CampaignRoute | undefined {
  const { lastRouteId } = getMega();
  return CAMPAIGN_ROUTES.find(({ id }) => id === lastRouteId);
}

/** Picks a route; an unknown id clears the choice. The current run stays on its route. */
export function selectMegaRoute(id: string): void {
  const route = CAMPAIGN_ROUTES.find((row) => row.id === id);
  changeMega({ lastRouteId: route?.id ?? "" });
  ops.endNotices("routeNotice"); // about the route picked before
  ops.showMegaToast(`Route selected: ${route?.name ?? "By sector"}`, "", { id: "routeNotice" });
  ops.renderMenus();
}

wrap("getStartRoute", "picked-route", (next) => (levelIndex) => pickedRoute() ?? next(levelIndex));
