/**
 * The online scoreboard: fetches the boards, keeps the last answer for each tab, and keeps the open page fresh. And each
 * checkpoint of the score notes the run in the pilot's record, from which the service ranks it.
 */

import { askService, refusalOf } from "../../core/browser/ask-service";
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { clampedWhole, isPlainRecord } from "../../progression/record/plain-values";
import { account } from "../account/state";
import { type BoardAnswer, fromLegacy } from "./board";
import { drawPage } from "./leaderboard-page";
import { TABS, type TabId, tabOf } from "./tabs.data";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The present run, or the last one, as of its last checkpoint. Sector and wave count from 1. */
    runScore?: number;
    runSector?: number;
    runWave?: number;
    /** Which of the pilot's runs it is. */
    runId?: number;
  }
}

export interface BoardState {
  /** The tab that is shown. */
  period: TabId;
  /** The last answer for each tab. */
  data: Partial<Record<TabId, BoardAnswer>>;
  loading: boolean;
  /** What the last load has failed with, for the pilot. */
  error: string;
  /** The service only has the plain list. */
  legacy: boolean;
  /** Rank of the pilot whose card is open; 0 for none. */
  open: number;
  /** Loads the open page again and again. */
  timer: number;
}

declare module "../../core/services" {
  interface Services {
    virizaScoreboardV2: {
      version: string;
      /** Shows a board, the present one by default, and loads it unless it is fresh. */
      open(period?: string): void;
      load(period?: TabId): Promise<void>;
      render(): void;
      /** To read; `period` may be set before the page opens. */
      state: BoardState;
    };
  }
}

/** An answer is fresh for so many ms: when the page opens, and when the pilot turns to another tab. */
const FRESH_ON_OPEN_MS = 15_000;
const FRESH_ON_TURN_MS = 20_000;
const RELOAD_MS = 45_000;

const state: BoardState = { period: "all", data: {}, loading: false, error: "", legacy: false, open: 0, timer: 0 };

let root: HTMLElement | undefined;

function render(): void {
  if (root) drawPage(root, state, { turnTo, toggleCard, refresh: () => void load() });
}

wrap("menuCards", "scoreboard", (next) => (page) => {
  if (page !== "leaderboard") return next(page);
  if (!root) {
    root = document.createElement("section");
    root.className = "lb";
    render();
  }
  return [root, ...next(page)];
});

const isShown = () => Boolean(root?.closest(".dv-deck:not(.hidden) .dv-page.active"));

async function fetchBoard(id: TabId): Promise<BoardAnswer> {
  const answer = await askService(`/api/scoreboard/v2?period=${id}`, { token: account.token });
  if (!isPlainRecord(answer) || !Array.isArray(answer.players)) throw new Error("This is no board.");
  return { ...(answer as unknown as BoardAnswer), at: Date.now() };
}

/** Counts the loads. Of those that overlap, only the last one tells of its failure: an earlier one was for another tab. */
let lastLoad = 0;

/** An older service may say so in any words. */
const isUnknownBoard = (error: unknown) => refusalOf(error).status === 404 || (error as Error).cause === 404;

async function load(id: TabId = state.period): Promise<void> {
  const number = ++lastLoad;
  state.loading = true;
  state.error = "";
  render();
  try {
    if (!state.legacy) {
      try {
        state.data[id] = await fetchBoard(id);
      } catch (error) {
        if (!isUnknownBoard(error)) throw error;
        state.legacy = true;
      }
    }
    if (state.legacy) await loadLegacy(id);
  } catch {
    if (number === lastLoad) state.error = "Leaderboard unavailable right now. Check your connection and try again.";
  }
  state.loading = false;
  render();
}

/** The plain list makes two boards; whoever asks for another one gets the first. */
async function loadLegacy(wanted: TabId): Promise<void> {
  const id = tabOf(wanted).isOld ? wanted : "all";
  if (id !== wanted) state.period = id;
  const answer = await askService("/api/scoreboard", { token: account.token });
  state.data[id] = { ...fromLegacy(answer, tabOf(id), progress.accountId), at: Date.now() };
}

function loadUnlessFresh(freshMs: number): void {
  const { at = 0 } = state.data[state.period] ?? {};
  if (Date.now() - at > freshMs) load();
}

/** On a phone the tabs are a row that is longer than the screen. */
function showTab(): void {
  root?.querySelector(".lb-tabs [aria-pressed=true]")?.scrollIntoView({ block: "nearest", inline: "center" });
}

function turnTo(id: TabId): void {
  playUiSound("click");
  state.period = id;
  state.open = 0;
  render();
  showTab();
  loadUnlessFresh(FRESH_ON_TURN_MS);
}

function toggleCard(rank: number): void {
  state.open = state.open === rank ? 0 : rank;
  render();
  root?.querySelector(".lb-card")?.scrollIntoView({ block: "nearest", behavior: "smooth" });
}

function open(period?: string): void {
  const tab = TABS.find(({ id }) => id === period);
  if (tab) Object.assign(state, { period: tab.id, open: 0 });
  render();
  showTab();
  loadUnlessFresh(FRESH_ON_OPEN_MS);
  clearInterval(state.timer);
  state.timer = window.setInterval(() => {
    if (!isShown()) clearInterval(state.timer);
    else if (!document.hidden) load();
  }, RELOAD_MS);
}

for (const opened of ["menuPageOpened", "menuOpened"] as const) {
  on(opened, () => {
    if (isShown()) open(state.period);
  });
}

on("savingScore", () => {
  if (!(Number.isFinite(run.score) && run.score > 0)) return;
  Object.assign(progress, {
    runScore: Math.floor(run.score),
    runSector: run.levelIndex + 1,
    runWave: Math.max(1, run.waveIndex || 1),
    runId: clampedWhole(progress.totalRunsStarted),
  });
});

publish("virizaScoreboardV2", { version: "1.3.1", open, load, render, state });
