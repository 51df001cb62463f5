/**
 * Who has what from which sector on: systems open one after another, by the deepest sector ever reached or by the
 * pilot's level. What opens during a run is told in the next countdown, one thing in each.
 */
import { after, before, ops } from "../core/operations";
import { progress } from "../core/progress";
import { run } from "../core/run";
import { publish, services } from "../core/services";
import { LEVELS } from "../core/tables";
import { UNLOCKS, type UnlockRow } from "./unlocks.data";

declare module "../core/progress" {
  interface ProgressRecord {
    /** What the pilot has been told of, by id. */
    seenUnlocks?: string[];
  }
}

declare module "../core/services" {
  interface Services {
    virizaUnlocks: {
      version: string;
      list: readonly UnlockRow[];
      /** Whether this has opened; what is not in the list is always open. */
      has(id: string): boolean;
      /** The deepest sector ever reached, from 1. */
      reached(): number;
      /** Tells of it at once. */
      show(id: string): void;
    };
  }
}

/** Milliseconds that a card speaks: the countdown has the stage again before it ends. */
const CARD_MS = 6500;

function reached(): number {
  const beaten = Object.values(progress.sectorBossKills ?? {}).map(({ sector }) => Number(sector) || 0);
  const present = run.gameRunning && !services.virizaDaily?.run.active ? run.levelIndex + 1 : 1;
  const kept = [progress.maxSector, progress.bestSector].map((sector) => Number(sector) || 1);
  return Math.min(LEVELS.length, Math.max(...kept, Math.max(0, ...beaten) + 1, present));
}

function isOpen({ sector, pilot }: UnlockRow): boolean {
  return sector ? reached() >= sector : ops.getPilotLevel() >= (pilot ?? 1);
}

const rowOf = (id: string) => UNLOCKS.find((row) => row.id === id);

function has(id: string): boolean {
  const row = rowOf(id);
  return !row || isOpen(row);
}

function show(id: string): void {
  const row = rowOf(id);
  if (!row) return;
  const { title, text } = row;
  ops.showBanner({
    id: "unlkCard",
    about: "discovery",
    kicker: "New unlock",
    title,
    text,
    color: "var(--gold)",
    ms: CARD_MS,
  });
  ops.playLevelUpSound(1);
}

// Best sectors fall with a new season, and the present one is forgotten with the run. The deepest one stays.
before("saveProgress", "unlock-milestones", () => {
  progress.maxSector = reached();
});

/** What was open before the run or has been noticed in it. */
let known = new Set<string>();
/** What opened during a run and is still to be told. */
let news: string[] = [];

before("startGame", "unlock-milestones", () => {
  known = new Set(UNLOCKS.filter(isOpen).map(({ id }) => id));
});

after("startBreak", "unlock-milestones", () => {
  const seen = Array.isArray(progress.seenUnlocks) ? progress.seenUnlocks : [];
  const opened = UNLOCKS.filter((row) => isOpen(row) && !known.has(row.id)).map(({ id }) => id);
  for (const id of opened) known.add(id);
  news = [...news, ...opened].filter((id) => !seen.includes(id));
  const id = news.shift();
  if (!id) return;
  progress.seenUnlocks = [...seen, id];
  ops.saveProgress();
  show(id);
});

publish("virizaUnlocks", { version: "1.3.1", list: UNLOCKS, has, reached, show });
