/**
 * The endless run: starts in sector 1 and goes on until the pilot is defeated, with two special rules that change every
 * UTC week. Results are ranked by cleared waves, then by score.
 */

import { setStatus, speak } from "../../core/browser/speak";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { isSectorCleared, run } from "../../core/state/run";
import { formatScore } from "../../core/tables";
import { pickHash, weekId } from "../../core/values/calendar";
import { ENDLESS_RULES, type EndlessRuleId } from "./endless-rules.data";
import { applyModeRules } from "./mode-rules";
import { launchMode, modeStart } from "./run-mode";

interface EndlessResult {
  waves: number;
  score: number;
  /** The sector in which it ended, counted from 1. */
  sector: number;
  /** Whether this is the pilot's best run of the week. */
  best: boolean;
  week: string;
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The last week in which the pilot played. The next four fields describe the best run of that week. */
    endlessWeekId?: string;
    endlessWeekWaves?: number;
    endlessWeekScore?: number;
    endlessWeekSector?: number;
    endlessWeekRunMs?: number;
    /** The most waves cleared in any endless run. */
    endlessBestWaves?: number;
  }
}

/** Each cleared sector adds this fraction to the health of new meteors. */
const HEALTH_PER_SECTOR = 0.06;
const BANNER_MS = 3200;
const NOTICE_MS = 5000;
const RULE_IDS = Object.keys(ENDLESS_RULES) as EndlessRuleId[];

/** Picks the two rules of a week. */
export function rulesFor(week = weekId()): EndlessRuleId[] {
  const hash = pickHash(`viriza-endless:${week}`);
  const count = RULE_IDS.length;
  const first = hash % count;
  let second = (hash >>> 8) % count;
  if (second === first) second = (first + 1 + ((hash >>> 16) % (count - 1))) % count;
  return [RULE_IDS[first], RULE_IDS[second]] as EndlessRuleId[];
}

const endless = {
  week: "",
  rules: [] as readonly EndlessRuleId[],
  /** Waves cleared in this run. */
  waves: 0,
  sectorsCleared: 0,
  /** Date and time of its start, in ms since 1970. */
  startedAt: 0,
  get active(): boolean {
    return run.gameRunning && run.mode === "endless";
  },
  /** The last run was an endless run, so "Try again" starts another one. */
  get retry(): boolean {
    return !run.gameRunning && run.mode === "endless";
  },
};

/** Waves cleared in the current endless run; null in any other run. */
export const endlessWaves = () => (endless.active ? endless.waves : null);

let last: EndlessResult | null = null;

export const lastEndless = () => last;

const applyRules = () =>
  applyModeRules(
    endless.rules.map((id) => ENDLESS_RULES[id]),
    1 + HEALTH_PER_SECTOR * endless.sectorsCleared,
  );

wrap("startGame", "endless-run", (next) => (request) => {
  if (request?.mode !== "endless") return next(request);
  const week = weekId();
  Object.assign(endless, { week, rules: rulesFor(week), waves: 0, sectorsCleared: 0, startedAt: Date.now() });
  applyRules();
  const started = next(request);
  showStartBanner();
  return started;
});

wrap("getRunStart", "endless-run", (next) => (request) => {
  return request?.mode === "endless" ? modeStart(1) : next(request);
});

function showStartBanner(): void {
  speak("Endless run: survive as many waves as you can.", BANNER_MS);
  ops.showBanner({
    id: "endlessBanner",
    about: "run",
    kicker: `Endless - week of ${endless.week}`,
    title: endless.rules.map((id) => ENDLESS_RULES[id].name).join(" + "),
    color: "#c89bff",
    ms: BANNER_MS,
  });
}

on("waveCleared", () => {
  if (run.mode !== "endless") return;
  endless.waves++;
  if (!isSectorCleared()) return;
  endless.sectorsCleared++;
  applyRules();
});

on("runEnded", () => {
  if (run.mode !== "endless") return;
  last = saveResult();
  const { waves, score, best } = last;
  const text = `Endless run over: ${waves} waves cleared, ${formatScore(score)} points.${best ? " New best this week!" : ""}`;
  setStatus(text);
  ops.showMegaToast(text, "gain", { ms: NOTICE_MS });
  ops.renderMenus();
});

/** The pilot's best run of a week. The record only keeps the last week played. */
export function endlessBest(week = weekId()): { waves: number; score: number } {
  const isStored = progress.endlessWeekId === week;
  return { waves: (isStored && progress.endlessWeekWaves) || 0, score: (isStored && progress.endlessWeekScore) || 0 };
}

function saveResult(): EndlessResult {
  const { week, waves, startedAt } = endless;
  const { score } = run;
  const sector = run.levelIndex + 1;
  const before = endlessBest(week);
  const best = waves > before.waves || (waves === before.waves && score > before.score);
  if (progress.endlessWeekId !== week || best) {
    Object.assign(progress, {
      endlessWeekId: week,
      endlessWeekWaves: best ? waves : 0,
      endlessWeekScore: best ? score : 0,
      endlessWeekSector: best ? sector : 0,
      endlessWeekRunMs: best ? Math.max(0, Date.now() - startedAt) : 0,
    });
  }
  progress.endlessBestWaves = Math.max(progress.endlessBestWaves || 0, waves);
  ops.saveProgress(true);
  return { waves, score, sector, best, week };
}

const service = {
  version: "1.3.1",
  run: endless,
  rules: ENDLESS_RULES,
  weekId,
  rulesFor,
  /** Does the same as the button on the mode's card. */
  launch: () => launchMode("endless"),
};

declare module "../../core/services" {
  interface Services {
    virizaEndless: typeof service;
  }
}

publish("virizaEndless", service);
