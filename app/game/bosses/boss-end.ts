/** How a boss ends: never by a ram, and its death is kept in the pilot's record. */
import { clock } from "../core/clock";
import { after, ops, wrap } from "../core/operations";
import { progress } from "../core/progress";
import type { EnemyRecord } from "../core/records";
import { run } from "../core/run";
import { throwBack } from "./boss-flight";
import { announce, openSector } from "./sector-gate";

declare module "../core/progress" {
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

declare module "../core/records" {
  interface EnemyRecord {
    /** When this boss last hurt the ship by touching it. */
    v40LastCollisionAt?: number;
  }
}

declare module "../core/run" {
  interface RunState {
    /** Until then the sector waits with its end. */
    bossFarewellUntil?: number;
  }
}

const RAM_GAP = 900;
/** Milliseconds for the death of a boss. */
const FAREWELL = 2200;

wrap("destroyEnemy", "boss-control", (next) => (enemy, shotDown) => {
  if (enemy.isBoss && shotDown === false && enemy.health > 0) ram(enemy);
  else next(enemy, shotDown);
});

/** The boss shrugs it off; the pilot's ship does not. */
function ram(boss: EnemyRecord): void {
  throwBack(boss);
  const now = clock.now();
  if (boss.v40LastCollisionAt && now - boss.v40LastCollisionAt <= RAM_GAP) return;
  boss.v40LastCollisionAt = now;
  ops.applyPlayerDamage(28, "Boss hull impact. Keep distance and target the core.", boss);
  run.cameraShake = Math.max(run.cameraShake, 0.22);
}

after("destroyEnemy", "boss-gate", (_, { isBoss, bossProfile, v32Boss }) => {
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
  ops.showBossBanner("BOSS DESTROYED", "Sector control restored. Collect the salvage.", {
    tone: "victory",
    note: `${known} destroyed. Boss intel saved. New route rewards improved.`,
    ms: FAREWELL,
  });
  run.bossFarewellUntil = clock.now() + FAREWELL;
});

/** The last boss breaks apart, and nothing else is left to fight: the pilot may watch it. */
const isFarewell = () => clock.now() < (run.bossFarewellUntil ?? 0) && run.enemies.length === 0;

wrap("maybeAdvanceLevel", "boss-gate", (next) => (now) => {
  if (!isFarewell()) next(now);
});
wrap("applyPlayerDamage", "boss-gate", (next) => (amount, message, source) => {
  return !isFarewell() && next(amount, message, source);
});
wrap("applyCarrierDamage", "boss-gate", (next) => (amount, message, source) => {
  return !isFarewell() && next(amount, message, source);
});
