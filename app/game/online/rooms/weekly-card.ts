/** What the week's operation is, and how the pilots stand in it: a card of the online panel. */
import { html, type TemplateResult } from "lit-html";
import { askService } from "../../core/browser/ask-service";
import { progress } from "../../core/state/progress";
import { wantedRoom } from "./online-client";
import { showOnline } from "./online-status";
import { roomState } from "./room-state";

const SHOWN_LEADERS = 5;

interface Operation {
  weekId: string;
  boss: string;
  objectiveLabel: string;
  modifier: string;
  reward?: { coins?: number };
  seed?: string;
}

interface Leader {
  name: string;
  score: number;
  wave: number;
  completed?: boolean;
}

let operation: Operation | undefined;
let leaders: Leader[] = [];
let hasFailed = false;

export async function fetchOperation(): Promise<void> {
  try {
    const answer = await askService<{ operation?: Operation; leaderboard?: Leader[] }>("/api/operation/weekly");
    ({ operation } = answer);
    leaders = (answer.leaderboard ?? []).slice(0, SHOWN_LEADERS);
    wantedRoom.seed = operation?.seed ?? "";
    hasFailed = false;
  } catch {
    hasFailed = true;
  }
  showOnline();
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
  if (hasFailed) return "Weekly operation details are temporarily unavailable.";
  if (!operation) return "Loading weekly operation...";
  const { boss, objectiveLabel, modifier, reward } = operation;
  return `${boss}: ${objectiveLabel}. ${modifier} Reward: ${reward?.coins ?? 0} coins + medal.`;
}

/** In a weekly room the squad's own boss, else the pilot's best of the week. */
function standing(): string {
  const { difficulty, operation: boss } = roomState.expedition;
  if (difficulty === "weekly" && boss) {
    const { progress: done = 0, weakpointOpen, bossHealth = 0, bossMaxHealth = 1 } = boss;
    const hull = `${Math.max(0, Math.round(bossHealth))}/${Math.max(1, Math.round(bossMaxHealth))}`;
    const core = weakpointOpen ? "BOSS CORE EXPOSED" : "Boss core shielded";
    return `${Math.round(done)}% objective | ${core} | Shared hull ${hull}`;
  }
  const own = leaders.find(({ name }) => name.toLowerCase() === progress.playerName.toLowerCase());
  if (!own) return "Join a Weekly Deep Orbit room to begin.";
  return `Your best: wave ${own.wave}, ${own.score} points${own.completed ? " | Operation complete" : ""}`;
}

function leaderLine(): string {
  if (leaders.length === 0) return "Weekly board is ready for the first crew.";
  return `Leaders: ${leaders.map(({ name, score }, index) => `${index + 1}. ${name} ${score}`).join(" | ")}`;
}
