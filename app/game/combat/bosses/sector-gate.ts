/**
 * No sector is won without its boss: it comes when the last wave's other goals
 * are met, comes back when it has vanished without dying, and until it dies the
 * wave stays open.
 */

import { speak } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LEVELS } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { removeAndRetire } from "../../engine/scene/disposal";

/** Least time between two attempts to bring a boss, in ms. */
const ATTEMPT_GAP = 700;
/** Least time between two minor announcements, in ms. */
const NOTICE_GAP = 1600;

/** Sectors are keyed by their index. */
const gate = {
  /** Whose boss has died in this run. */
  defeatedSectors: {} as Record<string, boolean>,
  /** How many bosses have come to each. */
  bossSpawnAttemptsBySector: {} as Record<string, number>,
  lastBossSpawnAttemptAt: 0,
  lastBossNoticeAt: 0,
};

declare module "../../core/services" {
  interface Services {
    VirizaBossGateV38: typeof gate;
  }
}

publish("VirizaBossGateV38", gate);

/** Whether the boss of the present sector has died in this run. */
export const isBossBeaten = () => gate.defeatedSectors[run.levelIndex] === true;

/** Whether the present wave cannot end before a boss has died. */
const isBossOwed = () => run.waveIndex >= WAVES_PER_LEVEL && !isBossBeaten();

function areGoalsMet(): boolean {
  const { regularTarget, enemyTarget } = ops.getWavePlan();
  return run.waveVirizaAirKills >= regularTarget && run.waveEnemyKills >= enemyTarget;
}

const isLivingBoss = ({ isBoss, health }: EnemyRecord) => isBoss && health > 0;

/** The sector is won as soon as its other enemies are gone. */
export function openSector(): void {
  gate.defeatedSectors[run.levelIndex] = true;
}

/** Counts a boss that comes to the present sector: 1 for the first. */
export function countArrival(): number {
  const count = (gate.bossSpawnAttemptsBySector[run.levelIndex] ?? 0) + 1;
  gate.bossSpawnAttemptsBySector[run.levelIndex] = count;
  return count;
}

export function announce(message: string, isImportant = false): void {
  const now = clock.now();
  if (!isImportant && now - gate.lastBossNoticeAt < NOTICE_GAP) return;
  gate.lastBossNoticeAt = now;
  speak(message, isImportant ? 2600 : 1500);
}

/** The sector's boss: the living one, else a new one if it is due; null while there is none. */
export function spawnSectorBossNow(): EnemyRecord | null {
  dropBrokenBosses();
  const living = run.enemies.find(isLivingBoss);
  if (living) return living;
  const now = clock.now();
  if (!isBossOwed() || !areGoalsMet() || now - gate.lastBossSpawnAttemptAt < ATTEMPT_GAP) return null;
  gate.lastBossSpawnAttemptAt = now;
  const boss = ops.spawnEnemyShip(now, true);
  if (!boss) return null;
  run.waveLastProgressAt = now;
  const isFirst = gate.bossSpawnAttemptsBySector[run.levelIndex] === 1;
  announce(`${boss.bossProfile?.name ?? "Sector boss"} ${isFirst ? "inbound!" : "has entered the arena!"}`, true);
  return boss;
}

/** A boss whose health is no number could never die. It goes without a reward, and another one comes. */
function dropBrokenBosses(): void {
  for (const boss of run.enemies) {
    if (!boss.isBoss || Number.isFinite(boss.health + boss.maxHealth)) continue;
    run.enemies = run.enemies.filter((other) => other !== boss);
    removeAndRetire(boss);
  }
}

on("wavePrepared", () => {
  if (run.waveIndex === 1) {
    gate.defeatedSectors[run.levelIndex] = false;
    gate.bossSpawnAttemptsBySector[run.levelIndex] = 0;
  }
  if (isBossOwed()) {
    announce(`${LEVELS[run.levelIndex]?.name}: complete the wave objectives to draw out the sector boss.`);
  }
});

export function callOwedBoss(): void {
  if (isBossOwed()) spawnSectorBossNow();
}

for (const [name, message] of [
  ["completeWave", "Sector locked: defeat the boss before advancing."],
  ["completeLevel", "Next sector locked: boss fight required."],
] as const) {
  wrap(name, "sector-gate", (next) => (now) => {
    if (!isBossOwed()) return next(now);
    if (spawnSectorBossNow()) announce(message, name === "completeLevel");
  });
}

export function announceRecovery(): void {
  if (!isBossOwed()) return;
  announce(areGoalsMet() ? "Boss signal restored." : "Wave recovery: reinforcements are inbound.", true);
}

/** What clears the field leaves an owed boss where it is. */
wrap("clearDangerObjects", "sector-gate", (next) => () => {
  const staying = isBossOwed() ? run.enemies.filter(isLivingBoss) : [];
  next();
  for (const boss of staying) stage.scene.add(boss.mesh);
  run.enemies.push(...staying);
});

exposeToConsole({ spawnSectorBossNow });
