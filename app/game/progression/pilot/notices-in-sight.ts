/** Notices of what a pilot has gained wait until somebody can read them. */
import { topDialog } from "../../core/browser/dialogs";
import { run } from "../../core/state/run";

/**
 * In flight, but not at a checkpoint, whose cards they would cover; after a run, once the deck is open. Under a dialog,
 * such as the report of a defeat, nobody sees them.
 */
export const areNoticesInSight = (): boolean => (run.gameRunning ? !run.rewardPause : run.menuOpen) && !topDialog();
