import { topDialog } from "../../core/browser/dialogs";
import { run } from "../../core/state/run";

/**
 * Whether notices of rewards can be shown now: during a run, but not at a checkpoint, whose cards they would cover;
 * after a run, once the menu is open. Never while a dialog, such as the defeat screen, hides them.
 */
export const canShowNotices = (): boolean => (run.gameRunning ? !run.rewardPause : run.menuOpen) && !topDialog();
