/** Describes the state of the run in one sentence for screen readers. */
import { clock } from "../../core/loop/clock";
import { run } from "../../core/state/run";
import { LEVELS } from "../../core/tables";
import { getMissionObjectiveProgressText } from "../../progression/run/directive";
import { getWaveProgressSummary } from "../../progression/run/wave-progress";

/**
 * Rounds up and stays at 1 or more: 2100 ms left gives 3, 200 ms gives 1.
 */
const secondsTo = (end: number) => Math.max(1, Math.ceil((end - clock.now()) / 1000));

/** Null keeps the current text, such as the confirmation of a purchase in the menu. */
export function statusText(): string | null {
  const now = clock.now();
  // Asked before the menu, so that a hit is still told while the menu is open.
  if (run.damageNoticeText && now < run.damageNoticeUntil) return run.damageNoticeText;
  if (run.menuOpen) return null;
  // Stands before both countdowns: a choice that waits for the pilot hides their seconds even if
  // their end times lie ahead.
  if (run.rewardPause) {
    const message = run.rewardPause.type === "level" ? run.levelCompleteMessage : run.waveCompleteMessage;
    return `${message} Choose repairs, shop, or continue.`;
  }
  if (run.levelPauseUntil > now)
    return `${run.levelCompleteMessage} Next level in ${secondsTo(run.levelPauseUntil)}...`;
  if (run.wavePauseUntil > now) return `${run.waveCompleteMessage} Next wave in ${secondsTo(run.wavePauseUntil)}...`;
  return run.gameRunning ? runText() : null;
}

function runText(): string {
  // Any value above 0 replaces the sector's message, the directive and the danger event with the
  // count of enemies left.
  if (run.waveStragglerSince > 0) {
    const { remainingEnemies } = getWaveProgressSummary();
    return `Defeat all remaining enemies to clear this wave (${remainingEnemies} left).`;
  }
  const { missionObjective: objective, currentDangerEvent: event } = run;
  const directive = objective ? `Directive: ${objective.name} (${getMissionObjectiveProgressText(objective)}).` : "";
  // An index outside the table gives an empty message, and the space after the message stays even
  // without a directive.
  return `${LEVELS[run.levelIndex]?.message ?? ""} ${directive}${event ? ` ${event.name}: ${event.description}` : ""}`;
}
