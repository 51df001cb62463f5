/**
 * A sector can't be won without defeating its boss. The boss spawns once the other goals of the last wave are met, and
 * again if it has disappeared without dying. The wave stays open until it is dead.
 */

import { speak } from "../../core/browser/speak";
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
import { isLiveBoss } from "./attack-state";

/** Tries to spawn a boss at most this often. */
const ATTEMPT_GAP_MS = 700;
/** Speaks minor notices at most this often. */
const NOTICE_GAP_MS = 1600;

/** The records are keyed by `levelIndex`. */
const gate = {
  /** Sectors whose boss was killed in this run. */
  defeatedSectors: {} as Record<string, boolean>,
  /** How many bosses have spawned in each sector. */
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

/** Whether the current sector's boss was killed in this run. */
export const isBossBeaten = () => gate.defeatedSectors[run.levelIndex] === true;

/** Whether the current wave can't end until the boss is dead. */
const isBossRequired = () => run.waveIndex >= WAVES_PER_LEVEL && !isBossBeaten();

function areGoalsMet(): boolean {
  const { regularTarget, enemyTarget } = ops.getWavePlan();
  return run.waveVirizaAirKills >= regularTarget && run.waveEnemyKills >= enemyTarget;
}

/** From now on the sector ends as soon as no enemies are left. */
export function unlockSectorEnd(): void {
  gate.defeatedSectors[run.levelIndex] = true;
}

/** Counts the bosses that spawn in the current sector, and returns the number, 1 for the first. */
export function countBossSpawn(): number {
  const count = (gate.bossSpawnAttemptsBySector[run.levelIndex] ?? 0) + 1;
  gate.bossSpawnAttemptsBySector[run.levelIndex] = count;
  return count;
}

/** Speaks a notice about the boss. Minor ones are dropped if they come too soon after the last. */
export function speakNotice(message: string, isImportant = false): void {
  const now = clock.now();
  if (!isImportant && now - gate.lastBossNoticeAt < NOTICE_GAP_MS) return;
  gate.lastBossNoticeAt = now;
  speak(message, isImportant ? 2600 : 1500);
}

/** Returns the sector's boss. If there is none but it is due, spawns it; otherwise returns null. */
export function spawnSectorBossNow(): EnemyRecord | null {
  removeBrokenBosses();
  const living = run.enemies.find(isLiveBoss);
  if (living) return living;
  const now = clock.now();
  if (!isBossRequired() || !areGoalsMet() || now - gate.lastBossSpawnAttemptAt < ATTEMPT_GAP_MS) return null;
  gate.lastBossSpawnAttemptAt = now;
  const boss = ops.spawnEnemyShip(now, true);
  if (!boss) return null;
  run.waveLastProgressAt = now;
  const isFirst = gate.bossSpawnAttemptsBySector[run.levelIndex] === 1;
  speakNotice(`${boss.bossProfile?.name ?? "Sector boss"} ${isFirst ? "inbound!" : "has entered the arena!"}`, true);
  return boss;
}

/** A boss whose health is NaN could never die. Removes it without a reward, and a new one spawns. */
function removeBrokenBosses(): void {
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
  if (isBossRequired()) {
    speakNotice(`${LEVELS[run.levelIndex]?.name}: complete the wave objectives to draw out the sector boss.`);
  }
});

export function spawnRequiredBoss(): void {
  if (isBossRequired()) spawnSectorBossNow();
}

for (const [name, message] of [
  ["completeWave", "Sector locked: defeat the boss before advancing."],
  ["completeLevel", "Next sector locked: boss fight required."],
] as const) {
  wrap(name, "sector-gate", (next) => (now) => {
    if (!isBossRequired()) return next(now);
    if (spawnSectorBossNow()) speakNotice(message, name === "completeLevel");
  });
}

export function speakRecovery(): void {
  if (!isBossRequired()) return;
  speakNotice(areGoalsMet() ? "Boss signal restored." : "Wave recovery: reinforcements are inbound.", true);
}

/** Clearing the field doesn't remove a boss that the sector still needs. */
wrap("clearDangerObjects", "sector-gate", (next) => () => {
  const staying = isBossRequired() ? run.enemies.filter(isLiveBoss) : [];
  next();
  for (const boss of staying) stage.scene.add(boss.mesh);
  run.enemies.push(...staying);
});

exposeToConsole({ spawnSectorBossNow });
