/**
 * The endless run: from the first sector on for as long as the pilot holds out, under two rules that change with the UTC
 * week. What counts is the waves that were cleared, then the score.
 */

import { setStatus, speak } from "../../core/browser/spoken";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { formatScore } from "../../core/tables";
import { pickHash, weekId } from "../../core/values/calendar";
import { ENDLESS_RULES, type EndlessRuleId } from "./endless-rules.data";
import { enforce } from "./mode-rules";
import { launchMode, startInSector } from "./run-mode";

export interface EndlessResult {
  waves: number;
  score: number;
  /** The sector in which it ended, from 1. */
  sector: number;
  /** Better than the week's best so far. */
  best: boolean;
  week: string;
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The week that the next four belong to: the pilot's best run in it, its last sector and its length in ms. */
    endlessWeekId?: string;
    endlessWeekWaves?: number;
    endlessWeekScore?: number;
    endlessWeekSector?: number;
    endlessWeekRunMs?: number;
    /** The most waves of any endless run. */
    endlessBestWaves?: number;
  }
}

/** Each cleared sector adds this share to the health of new meteors. */
const TOUGHER = 0.06;
const BANNER_MS = 3200;
const NOTICE_MS = 5000;
const RULE_IDS = Object.keys(ENDLESS_RULES) as EndlessRuleId[];

/** A week's two rules. */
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
  /** Cleared in this run. */
  waves: 0,
  sectorsCleared: 0,
  /** Date of its start, in ms. */
  startedAt: 0,
  get active(): boolean {
    return run.gameRunning && run.mode === "endless";
  },
  /** The last run was an endless one, and no other has begun. */
  get retry(): boolean {
    return !run.gameRunning && run.mode === "endless";
  },
};

export const endlessWaves = () => (endless.active ? endless.waves : null);

let last: EndlessResult | null = null;

export const lastEndless = () => last;

const putRulesInForce = () =>
  enforce(
    endless.rules.map((id) => ENDLESS_RULES[id]),
    1 + TOUGHER * endless.sectorsCleared,
  );

wrap("startGame", "endless-run", (next) => (request) => {
  if (request?.mode !== "endless") return next(request);
  const week = weekId();
  Object.assign(endless, { week, rules: rulesFor(week), waves: 0, sectorsCleared: 0, startedAt: Date.now() });
  putRulesInForce();
  const started = next(request);
  announce();
  return started;
});

wrap("getRunStart", "endless-run", (next) => (request) => {
  return request?.mode === "endless" ? startInSector(1) : next(request);
});

function announce(): void {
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
  if (run.levelPauseUntil === 0) return;
  endless.sectorsCleared++;
  putRulesInForce();
});

on("runEnded", () => {
  if (run.mode !== "endless") return;
  last = keepResult();
  const { waves, score, best } = last;
  const text = `Endless run over: ${waves} waves cleared, ${formatScore(score)} points.${best ? " New best this week!" : ""}`;
  setStatus(text);
  ops.showMegaToast(text, "gain", { ms: NOTICE_MS });
  ops.renderMenus();
});

/** What the pilot has done in a week; nothing when the record tells of another one. */
export function endlessBest(week = weekId()): { waves: number; score: number } {
  const isKept = progress.endlessWeekId === week;
  return { waves: (isKept && progress.endlessWeekWaves) || 0, score: (isKept && progress.endlessWeekScore) || 0 };
}

function keepResult(): EndlessResult {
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
  /** Starts the run as its card does. */
  launch: () => launchMode("endless"),
};

declare module "../../core/services" {
  interface Services {
    virizaEndless: typeof service;
  }
}

publish("virizaEndless", service);
