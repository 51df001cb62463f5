/** What the daily challenge and the endless run share: how the pilot asks for one, and where it begins. */
import { ops } from "../../core/operations";
import { isOpen } from "../../core/state/unlocks";
import { CAMPAIGN_ROUTES, type CampaignRoute } from "../../core/tables";

export type RunMode = "daily" | "endless";

const QUESTIONS: Readonly<Record<RunMode, string>> = {
  daily: "Play the daily challenge?",
  endless: "Start an endless run?",
};

/** Starts a mode's run, with the pilot's word if another run has to end for it. */
export async function launchMode(mode: RunMode): Promise<void> {
  if (!isOpen(mode)) return;
  if (!(await ops.mayLeaveRun(QUESTIONS[mode]))) return;
  if (ops.ensurePilotName()) await ops.startGame({ mode });
  else ops.renderMenus();
}

/** Every pilot flies a mode on the same route. */
export const startInSector = (sector: number) => ({
  levelIndex: sector - 1,
  route: CAMPAIGN_ROUTES[0] as CampaignRoute,
});
