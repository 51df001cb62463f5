/** A card about the weekly operation: its boss, the pilot's standing and the leaders. */
import { html, type TemplateResult } from "lit-html";
import { askService } from "../../core/browser/ask-service";
import { emit } from "../../core/moments";
import { progress } from "../../core/state/progress";
import { roomState } from "./room-state";

const MAX_LEADERS = 5;

interface Operation {
  weekId: string;
  boss: string;
  objectiveLabel: string;
  modifier: string;
  reward?: { coins?: number };
}

interface Leader {
  name: string;
  score: number;
  wave: number;
  completed?: boolean;
}

/**
 * These three are written only by `fetchOperation` and read when the card is drawn. `operation`
 * stays undefined until a response contains one.
 */
let operation: Operation | undefined;
let leaders: Leader[] = [];
let hasFailed = false;

/**
 * A failed request doesn't reject: it ends up in `hasFailed`, so callers needn't catch it.
 */
export async function fetchOperation(): Promise<void> {
  try {
    const response = await askService<{ operation?: Operation; leaderboard?: Leader[] }>("/api/operation/weekly");
    // Without the parentheses, the braces would start a block instead of assigning to the module's
    // variable.
    ({ operation } = response);
    leaders = (response.leaderboard ?? []).slice(0, MAX_LEADERS);
    hasFailed = false;
  } catch {
    // The last operation and leaders are kept, so the heading and the leader line can still show
    // them.
    hasFailed = true;
  }
  // Emitted after success and failure alike, because both change the card's text.
  emit("onlineChanged");
}

export function weeklyCard(): TemplateResult {
  return html`<section id="virizaWeeklyOperation" class="online-weekly">
    <h3>WEEKLY DEEP ORBIT${operation ? ` | ${operation.weekId}` : ""}</h3>
    <p>${description()}</p>
    <p><b>${standing()}</b></p>
    <p>${leaderLine()}</p>
  </section>`;
}

function description(): string {
  // Comes first because an operation from an earlier request may still be held.
  if (hasFailed) return "Weekly operation details are temporarily unavailable.";
  if (!operation) return "Loading weekly operation...";
  const { boss, objectiveLabel, modifier, reward } = operation;
  return `${boss}: ${objectiveLabel}. ${modifier} Reward: ${reward?.coins ?? 0} coins + medal.`;
}

/** In a weekly room the state of its boss, otherwise the pilot's best result of the week. */
function standing(): string {
  const { difficulty, operation: boss } = roomState.expedition;
  if (difficulty === "weekly" && boss) {
    const { progress: done, weakpointOpen, bossHealth, bossMaxHealth } = boss;
    // Rounded for display only: 1234.6 of 5000 becomes "1235/5000".
    const hull = `${Math.round(bossHealth)}/${Math.round(bossMaxHealth)}`;
    const core = weakpointOpen ? "BOSS CORE EXPOSED" : "Boss core shielded";
    return `${Math.round(done)}% objective | ${core} | Shared hull ${hull}`;
  }
  // Names are matched regardless of case, and only among the leaders kept above.
  const own = leaders.find(({ name }) => name.toLowerCase() === progress.playerName.toLowerCase());
  if (!own) return "Join a Weekly Deep Orbit room to begin.";
  return `Your best: wave ${own.wave}, ${own.score} points${own.completed ? " | Operation complete" : ""}`;
}

function leaderLine(): string {
  if (leaders.length === 0) return "Weekly board is ready for the first crew.";
  // Ranks are positions in the list, in the service's order: "1. Ada 900 | 2. Bo 750".
  return `Leaders: ${leaders.map(({ name, score }, index) => `${index + 1}. ${name} ${score}`).join(" | ")}`;
}
