/** Systems that a new pilot meets later stay out of sight until they have opened. */
import { after, wrap } from "../../core/operations";
import { isOpen } from "../../core/state/unlocks";

wrap("createMissionObjective", "sector-unlocks", (next) => (index) => (isOpen("directives") ? next(index) : null));

/** Without an offer the run keeps its route. */
wrap("pickCampaignRoutes", "sector-unlocks", (next) => (count) => (isOpen("routes") ? next(count) : []));

// By these classes the page leaves out what is still to come.
after("renderRewardChoices", "sector-unlocks", () => {
  document.body.classList.toggle("dv-early-checkpoint", !isOpen("checkpoint"));
});
after("renderMenus", "sector-unlocks", () => {
  document.body.classList.toggle("dv-early-menu", !isOpen("routes"));
});
