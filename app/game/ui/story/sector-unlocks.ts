/** Systems that a new pilot meets later stay out of sight until they have opened. */

import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { isOpen } from "../../core/state/unlocks";

wrap("createMissionObjective", "sector-unlocks", (next) => (index) => (isOpen("directives") ? next(index) : null));

/** Without an offer the run keeps its route. */
wrap("pickCampaignRoutes", "sector-unlocks", (next) => (count) => (isOpen("routes") ? next(count) : []));

// By these classes the page leaves out what is still to come.
on("checkpointDrawn", () => {
  document.body.classList.toggle("dv-early-checkpoint", !isOpen("checkpoint"));
});
on("menusDrawn", () => {
  document.body.classList.toggle("dv-early-menu", !isOpen("routes"));
});
