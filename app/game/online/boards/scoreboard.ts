/**
 * Loads the leaderboards, keeps the last response for each tab, and refreshes the open page. Also stores the current
 * run's score in the pilot's progress, from which the service ranks it.
 */

import { askService, refusalOf } from "../../core/browser/ask-service";
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { clampedInt, isPlainRecord } from "../../progression/record/plain-values";
import { account } from "../account/state";
import { type BoardAnswer, fromLegacy } from "./board";
import { drawPage } from "./leaderboard-page";
import { TABS, type TabId, tabOf } from "./tabs.data";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The current or last run, as of its last score checkpoint. Sector and wave count from 1. */
    runScore?: number;
    runSector?: number;
    runWave?: number;
    /** The number of the run. */
    runId?: number;
  }
}

export interface BoardState {
  /** The open tab. */
  period: TabId;
  /** The last response for each tab. */
  data: Partial<Record<TabId, BoardAnswer>>;
  loading: boolean;
  /** Shown to the player after a failed load. */
  error: string;
  /** The service is an older one that only has the plain list. */
  legacy: boolean;
  /** Rank of the pilot whose card is open; 0 = none. */
  open: number;
  /** Interval that refreshes the open page. */
  timer: number;
}

declare module "../../core/services" {
  interface Services {
    virizaScoreboardV2: {
      version: string;
      /** Opens a board, by default the last one, and loads it unless it is fresh. */
      open(period?: string): void;
      load(period?: TabId): Promise<void>;
      render(): void;
      /** Read-only, except that `period` may be set before the page opens. */
      state: BoardState;
    };
  }
}

/** A response is loaded again if it is older than this: when the page opens, and when the player changes tabs. */
const FRESH_ON_OPEN_MS = 15_000;
const FRESH_ON_TAB_MS = 20_000;
const RELOAD_MS = 45_000;

const state: BoardState = { period: "all", data: {}, loading: false, error: "", legacy: false, open: 0, timer: 0 };

let root: HTMLElement | undefined;

function render(): void {
  if (root) drawPage(root, state, { openTab, toggleCard, refresh: () => void load() });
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
  const response = await askService(`/api/scoreboard/v2?period=${id}`, { token: account.token });
  if (!isPlainRecord(response) || !Array.isArray(response.players))
    throw new Error("The response isn't a leaderboard.");
  return { ...(response as unknown as BoardAnswer), at: Date.now() };
}

/**
 * Number of the last load. If loads overlap, only the last one may show an error: an earlier one was for another tab.
 */
let lastLoadNumber = 0;

/** Whether the service doesn't know this board. Older services respond with a 404 of any kind. */
const isUnknownBoard = (error: unknown) => refusalOf(error).status === 404 || (error as Error).cause === 404;

async function load(id: TabId = state.period): Promise<void> {
  const number = ++lastLoadNumber;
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
    if (number === lastLoadNumber)
      state.error = "Leaderboard unavailable right now. Check your connection and try again.";
  }
  state.loading = false;
  render();
}

/** The plain list gives two boards. Requests for any other board show the first. */
async function loadLegacy(requestedId: TabId): Promise<void> {
  const id = tabOf(requestedId).isOld ? requestedId : "all";
  if (id !== requestedId) state.period = id;
  const response = await askService("/api/scoreboard", { token: account.token });
  state.data[id] = { ...fromLegacy(response, tabOf(id), progress.accountId), at: Date.now() };
}

function loadUnlessFresh(freshMs: number): void {
  const { at = 0 } = state.data[state.period] ?? {};
  if (Date.now() - at > freshMs) load();
}

/** Shows the open tab: on a phone, the row of tabs is wider than the screen. */
function scrollToTab(): void {
  root?.querySelector(".lb-tabs [aria-pressed=true]")?.scrollIntoView({ block: "nearest", inline: "center" });
}

function openTab(id: TabId): void {
  playUiSound("click");
  state.period = id;
  state.open = 0;
  render();
  scrollToTab();
  loadUnlessFresh(FRESH_ON_TAB_MS);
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
  scrollToTab();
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
    runId: clampedInt(progress.totalRunsStarted),
  });
});

publish("virizaScoreboardV2", { version: "1.3.1", open, load, render, state });
