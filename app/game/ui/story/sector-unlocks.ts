/** Hides features that a new pilot hasn't unlocked yet: directives, routes, and parts of the menu and of checkpoints. */

import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { isUnlocked } from "../../core/state/unlocks";

wrap("createMissionObjective", "sector-unlocks", (next) => (index) => (isUnlocked("directives") ? next(index) : null));

/** Without a choice of routes, the run keeps the current one. */
wrap("pickCampaignRoutes", "sector-unlocks", (next) => (count) => (isUnlocked("routes") ? next(count) : []));

// The style sheets hide elements under these classes.
on("checkpointDrawn", () => {
  document.body.classList.toggle("dv-early-checkpoint", !isUnlocked("checkpoint"));
});
on("menusDrawn", () => {
  document.body.classList.toggle("dv-early-menu", !isUnlocked("routes"));
});
