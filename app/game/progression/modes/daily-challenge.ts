/**
 * The daily challenge: one sector with one special rule, the same for every pilot on a UTC day. Beating the boss wins
 * it.
 */

import { speak } from "../../core/browser/speak";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { payOnce, wasPaid } from "../../core/state/earnings";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { formatScore } from "../../core/tables";
import { dayId, pickHash } from "../../core/values/calendar";
import { playLevelCompleteSound } from "../../engine/audio/interface-sounds";
import { checkpointLocalScore } from "../record/score-records";
import { awardSectorClearBonus } from "../run/score";
import { DAILY_RULES, type DailyRuleId } from "./daily-rules.data";
import { showDailyWin } from "./daily-win";
import { applyModeRules } from "./mode-rules";
import { launchMode, modeStart } from "./run-mode";

interface DailyChallenge {
  /** Its UTC date, as in "2026-01-31". */
  id: string;
  /** Counted from 1. */
  sector: number;
  rule: DailyRuleId;
}

export interface DailyResult {
  id: string;
  score: number;
  /** The boss was beaten. */
  cleared: boolean;
  /** Whether this is the pilot's best score of the day. */
  best: boolean;
  /** Coins paid for it. */
  reward: number;
  sector: number;
}

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The last day on which the pilot played the challenge. The next three fields are the best result of that day. */
    dailyChalId?: string;
    dailyChalScore?: number;
    dailyChalSector?: number;
    dailyChalCleared?: boolean;
  }
}

/** Coins for the first clear of a day. */
const REWARD = 200;
const WIN_FACTOR = 1.25;
const BANNER_MS = 3200;
const NOTICE_MS = 5000;
/** Key for `payOnce`, which pays the reward only once across all of the pilot's devices. */
const rewardKey = (id: string) => `daily:${id}`;
const RULE_IDS = Object.keys(DAILY_RULES) as DailyRuleId[];

export function challengeFor(id = dayId()): DailyChallenge {
  const hash = pickHash(`viriza-daily:${id}`);
  return { id, sector: 3 + (hash % 6), rule: RULE_IDS[(hash >>> 8) % RULE_IDS.length] as DailyRuleId };
}

const daily = {
  /** The current or last challenge. A run past midnight keeps the one that it started with. */
  ch: null as DailyChallenge | null,
  get active(): boolean {
    return run.gameRunning && run.mode === "daily";
  },
  /** The last run was a daily challenge that was lost, so "Try again" repeats it. */
  get retry(): boolean {
    return !run.gameRunning && run.mode === "daily" && !isWon;
  },
};

let isWon = false;
let last: DailyResult | null = null;

export const lastDaily = () => last;

/** The pilot's best result of a day. The record only keeps the last day played. */
export function dailyBest(id = dayId()): { score: number; isCleared: boolean } {
  const isStored = progress.dailyChalId === id;
  return {
    score: (isStored && progress.dailyChalScore) || 0,
    isCleared: (isStored && progress.dailyChalCleared === true) || wasPaid(rewardKey(id)),
  };
}

wrap("startGame", "daily-challenge", (next) => (request) => {
  if (request?.mode !== "daily") return next(request);
  daily.ch = challengeFor();
  isWon = false;
  applyModeRules([DAILY_RULES[daily.ch.rule]]);
  const started = next(request);
  showStartBanner(daily.ch);
  return started;
});

wrap("getRunStart", "daily-challenge", (next) => (request) => {
  return request?.mode === "daily" ? modeStart((daily.ch ?? challengeFor()).sector) : next(request);
});

function showStartBanner({ id, sector, rule }: DailyChallenge): void {
  const { name, text } = DAILY_RULES[rule];
  speak(`Daily challenge: sector ${sector}, ${name}.`, BANNER_MS);
  ops.showBanner({
    id: "dailyBanner",
    about: "run",
    kicker: `Daily challenge - ${id}`,
    title: `Sector ${sector} · ${name}`,
    text,
    color: "#5ad1ff",
    ms: BANNER_MS,
  });
  services.virizaLive?.count("dailyPlayed");
}

const totalPoints = () => Math.round(Math.max(0, Math.round(run.score)) * (isWon ? WIN_FACTOR : 1));

/** Clearing the sector ends the run. It doesn't count for the campaign, so the layers further in are not called. */
wrap("completeLevel", "daily-challenge", (next) => (now) => {
  if (run.mode !== "daily") {
    next(now);
    return;
  }
  awardSectorClearBonus();
  checkpointLocalScore();
  isWon = true;
  ops.gameOver(`Daily challenge cleared! ${formatScore(totalPoints())} points.`);
});

/** Winning ends the run too, but not with the sound of a crash. */
wrap("playGameOverCrash", "daily-challenge", (next) => () => {
  if (run.mode === "daily" && isWon) playLevelCompleteSound();
  else next();
});

on("runEnded", () => {
  if (run.mode !== "daily" || !daily.ch) return;
  last = saveResult(daily.ch);
  ops.renderMenus();
  if (last.cleared) showDailyWin(last);
  else ops.showMegaToast(resultText(last), "gain", { id: "dlyToast", ms: NOTICE_MS });
});

function saveResult({ id, sector }: DailyChallenge): DailyResult {
  const score = totalPoints();
  const before = dailyBest(id);
  const best = score > before.score;
  const reward = isWon && !before.isCleared ? REWARD : 0;
  Object.assign(progress, {
    dailyChalId: id,
    dailyChalScore: Math.max(score, before.score),
    dailyChalSector: sector,
    dailyChalCleared: before.isCleared || isWon,
  });
  if (reward) {
    payOnce(rewardKey(id), reward);
    services.virizaLive?.count("dailyCleared");
  }
  ops.saveProgress(true);
  return { id, score, cleared: isWon, best, reward, sector };
}

function resultText({ score, best }: DailyResult): string {
  return `Daily challenge: ${formatScore(score)} points${best ? " New best today." : ""}`;
}

const service = {
  version: "1.3.1",
  run: daily,
  rules: DAILY_RULES,
  challengeFor,
  dayId,
  /** Does the same as the button on the challenge's card. */
  launch: () => launchMode("daily"),
};

declare module "../../core/services" {
  interface Services {
    virizaDaily: typeof service;
  }
}

publish("virizaDaily", service);
