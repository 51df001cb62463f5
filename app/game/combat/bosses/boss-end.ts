/**
 * A boss's death: it unlocks the sector's end and is saved in the player's record. If no other enemy is left, nothing
 * can hurt the player or the carrier until the boss has broken apart.
 */

import { clock } from "../../core/loop/clock";
import { emit, on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { schedule } from "../../engine/effects/timed-effects";
import { isBossBeaten, speakNotice, unlockSectorEnd } from "./sector-gate";

declare module "../../core/state/progress" {
  interface ProgressRecord {
    /** The last kill of each sector's boss, by `levelIndex`. */
    sectorBossKills?: Record<string, SectorBossKill>;
    /** The number of kills by the boss's name. */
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
    /** The sector doesn't end before this time. */
    bossFarewellUntil?: number;
  }
}

/** The time until a boss has broken apart and its last explosion has faded. */
const BREAKUP_MS = 1750;
/** How long the banner about the victory is visible after that. */
const BANNER_MS = 2200;

on("enemyDestroyed", ({ isBoss, bossProfile, v32Boss }) => {
  if (!isBoss) return;
  unlockSectorEnd();
  const boss = bossProfile?.name ?? "Sector boss";
  // The record uses the sector boss's original name, even if this one fought under another.
  const known = v32Boss?.profileName ?? boss;
  progress.sectorBossKills = {
    ...progress.sectorBossKills,
    [run.levelIndex]: { defeated: true, boss, sector: run.levelIndex + 1, at: Date.now() },
  };
  progress.bossIntel = { ...progress.bossIntel, [known]: (progress.bossIntel?.[known] ?? 0) + 1 };
  ops.saveProgress();
  speakNotice(`${boss} defeated. Clear all remaining enemies to unlock the sector route.`, true);
  for (const id of ["b2Banner", "virizaBossPhaseBanner"]) ops.endBanner(id); // warnings of its next attack
  run.bossFarewellUntil = clock.now() + BREAKUP_MS + BANNER_MS;
  // Once the countdown has begun there is nothing left to collect. At low frame rates it can start before this banner.
  const { levelIndex } = run;
  const isTrue = () => run.levelIndex === levelIndex && run.levelPauseUntil === 0;
  schedule(BREAKUP_MS, () => {
    if (!isTrue()) return;
    ops.showBossBanner("BOSS DESTROYED", "Sector control restored. Collect the salvage.", {
      color: "#62e6ae",
      foot: `${boss} destroyed. Boss intel saved. New route rewards improved.`,
      ms: BANNER_MS,
      isTrue,
    });
  });
});

/** The time for the ship's victory roll, before the sector's report covers it. */
const VICTORY_MS = 1250;

on("enemyDestroyed", () => {
  if (!run.gameRunning || !isBossBeaten() || run.enemies.length > 0) return;
  run.bossFarewellUntil = Math.max(run.bossFarewellUntil ?? 0, clock.now() + VICTORY_MS);
  emit("sectorWon");
});

/** Less important messages wait until the farewell is over. */
wrap("isStageReserved", "boss-end", (next) => () => next() || clock.now() < (run.bossFarewellUntil ?? 0));

/** The boss is breaking apart, or the ship celebrates, and no other enemy is left: the player can watch in peace. */
const isFarewell = () => clock.now() < (run.bossFarewellUntil ?? 0) && run.enemies.length === 0;

wrap("maybeAdvanceLevel", "boss-end", (next) => (now) => {
  if (!isFarewell()) next(now);
});
/** An anomaly could bring new raiders, which would delay the end of the sector. */
wrap("updateDangerEvent", "boss-end", (next) => (now) => {
  if (!isBossBeaten()) next(now);
});
wrap("applyPlayerDamage", "boss-end", (next) => (amount, message, source) => {
  return !isFarewell() && next(amount, message, source);
});
wrap("applyCarrierDamage", "boss-end", (next) => (amount, message, source) => {
  return !isFarewell() && next(amount, message, source);
});
