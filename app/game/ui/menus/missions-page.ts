/** The Missions page: a list of all quests with their rewards and the progress in this run. */
import { html, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { progress } from "../../core/state/progress";
import { formatScore, QUESTS, type QuestRow } from "../../core/tables";
import { getQuestValue } from "../../progression/pilot/quests";

/**
 * Counts along QUESTS rather than the saved list, so a saved id that the table lacks can't push
 * the count above the total.
 */
export function missionsCard(): TemplateResult {
  const done = QUESTS.filter((quest) => progress.completedQuests.includes(quest.id)).length;
  return html`<header class="dv-page-head">
      <h2>Missions</h2>
      <p>${done} of ${QUESTS.length} done. Each is reached within one run, and paid when a sector or the run ends.</p>
    </header>
    <ol class="dv-quests" tabindex="0" aria-label="Missions">${QUESTS.map(questItem)}</ol>`;
}

function questItem(quest: QuestRow): TemplateResult {
  // Comes from the saved progress, while the value below belongs to the run. A completed quest
  // therefore keeps its full bar when the run's value is low.
  const isDone = progress.completedQuests.includes(quest.id);
  // Capped at the target: 63 of 50 shows as 50 and fills the bar. Until the quest is paid, it
  // still shows its progress text instead of "Done".
  const value = Math.min(quest.target, getQuestValue(quest));
  // For example, 10 of 25 gives 40. The target must not be 0.
  const percent = isDone ? 100 : Math.round((100 * value) / quest.target);
  return html`<li class=${isDone ? "done" : ""}>
    <b>${quest.name}</b>
    <em>+${formatScore(quest.reward)}</em>
    <p>
      ${
        isDone
          ? `Completed - reward claimed: ${quest.reward} coins`
          : html`${quest.description} <span class="sr-only">Reward: ${quest.reward} coins.</span>`
      }
    </p>
    <span>${isDone ? "Done" : quest.progressText(value)}</span>
    <div class="dv-bar"><i style=${styleMap({ width: `${percent}%` })}></i></div>
  </li>`;
}
