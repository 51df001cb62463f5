/** How a boss ends: its death opens the sector, is kept in the pilot's record, and may be watched in peace. */

import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { schedule } from "../../engine/effects/timed-effects";
import { announce, isBossBeaten, openSector } from "./sector-gate";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The last kill of each sector's boss, by the sector's index. */
    sectorBossKills?: Record<string, SectorBossKill>;
    /** How often bosses of each name were destroyed. */
    bossIntel?: Record<string, number>;
  }
}

interface SectorBossKill {
  defeated: true;
  boss: string;
  /** Counted from 1. */
  sector: number;
  /** Milliseconds since the epoch. */
  at: number;
}

declare module "../../core/state/run" {
  interface RunState {
    /** Until then the sector waits with its end. */
    bossFarewellUntil?: number;
  }
}

/** Milliseconds until a boss has broken apart and its last blast burns down, and those of the words behind it. */
const BREAKUP = 1750;
const FAREWELL = 2200;

on("enemyDestroyed", ({ isBoss, bossProfile, v32Boss }) => {
  if (!isBoss) return;
  openSector();
  const boss = bossProfile?.name ?? "Sector boss";
  // A boss that fights under another name is known by its sector's.
  const known = v32Boss?.profileName ?? boss;
  progress.sectorBossKills = {
    ...progress.sectorBossKills,
    [run.levelIndex]: { defeated: true, boss, sector: run.levelIndex + 1, at: Date.now() },
  };
  progress.bossIntel = { ...progress.bossIntel, [known]: (progress.bossIntel?.[known] ?? 0) + 1 };
  ops.saveProgress();
  announce(`${boss} defeated. Clear all remaining enemies to unlock the sector route.`, true);
  for (const id of ["b2Banner", "virizaBossPhaseBanner"]) ops.endBanner(id); // what it was about to do
  run.bossFarewellUntil = clock.now() + BREAKUP + FAREWELL;
  // The break counts down and has nothing to collect; where few frames are drawn it may come before the last blast.
  const { levelIndex } = run;
  const isTrue = () => run.levelIndex === levelIndex && run.levelPauseUntil === 0;
  schedule(BREAKUP, () => {
    if (!isTrue()) return;
    ops.showBossBanner("BOSS DESTROYED", "Sector control restored. Collect the salvage.", {
      color: "#62e6ae",
      foot: `${boss} destroyed. Boss intel saved. New route rewards improved.`,
      ms: FAREWELL,
      isTrue,
    });
  });
});

/** Until it has broken apart and its end is told, nobody speaks of smaller things. */
wrap("isStageReserved", "boss-end", (next) => () => next() || clock.now() < (run.bossFarewellUntil ?? 0));

/** The last boss breaks apart, and nothing else is left to fight: the pilot may watch it. */
const isFarewell = () => clock.now() < (run.bossFarewellUntil ?? 0) && run.enemies.length === 0;

wrap("maybeAdvanceLevel", "boss-end", (next) => (now) => {
  if (!isFarewell()) next(now);
});
/** The raiders of an anomaly would hold up a sector that is won. */
wrap("updateDangerEvent", "boss-end", (next) => (now) => {
  if (!isBossBeaten()) next(now);
});
wrap("applyPlayerDamage", "boss-end", (next) => (amount, message, source) => {
  return !isFarewell() && next(amount, message, source);
});
wrap("applyCarrierDamage", "boss-end", (next) => (amount, message, source) => {
  return !isFarewell() && next(amount, message, source);
});
