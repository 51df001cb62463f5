/** The cockpit belongs to the flight: it hides while a menu or a checkpoint has the word. */
import { run } from "../core/run";
import { menuDelay } from "../ships/breakup";

export function isFlying(): boolean {
  return run.gameRunning && !run.menuOpen && !run.rewardPause;
}

/** While the lost ship breaks apart only the stage speaks. */
export function isBreakingUp(): boolean {
  return menuDelay() > 0;
}
