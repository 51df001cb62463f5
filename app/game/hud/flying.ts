/** The cockpit belongs to the flight: it hides while a menu or a checkpoint has the word. */
import { run } from "../core/run";

export function isFlying(): boolean {
  return run.gameRunning && !run.menuOpen && !run.rewardPause;
}
