/** Starts a daily or endless run from the menu. */
import { ops } from "../../core/operations";
import { isUnlocked } from "../../core/state/unlocks";
import { CAMPAIGN_ROUTES, type CampaignRoute } from "../../core/tables";

export type RunMode = "daily" | "endless";

const QUESTIONS: Readonly<Record<RunMode, string>> = {
  daily: "Play the daily challenge?",
  endless: "Start an endless run?",
};

/** Starts a run in this mode. If that ends another run, asks the pilot first. */
export async function launchMode(mode: RunMode): Promise<void> {
  if (!isUnlocked(mode)) return;
  if (!(await ops.mayLeaveRun(QUESTIONS[mode]))) return;
  if (ops.ensurePilotName()) await ops.startGame({ mode });
  else ops.renderMenus();
}

/** Where such a run starts. The route is always the same, so that results can be compared. */
export const modeStart = (sector: number) => ({
  levelIndex: sector - 1,
  route: CAMPAIGN_ROUTES[0] as CampaignRoute,
});
