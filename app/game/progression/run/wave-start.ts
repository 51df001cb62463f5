/** Starts a wave: resets its counters and spawn timers, and shows its status line. */

import { setStatus } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { isCombatActive } from "../../core/loop/run-clock";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { LEVELS } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { leaveCheckpoint } from "./checkpoint";
import { hideWaveBanner } from "./wave-banner";
import { NO_PROGRESS_KEY } from "./wave-progress";

declare module "../../core/operations" {
  interface Operations {
    /**
     * Counts a meteor that was lost without an air kill. It spawns nothing: the spawn director keeps sending meteors
     * until the wave has its air kills anyway. The count is for the console.
     */
    addVirizaReplacementSpawn(reason?: "missed" | "platform" | "deckShot"): void;
  }
}

export function prepareWave(): void {
  const now = clock.now();
  const plan = ops.getWavePlan();
  run.waveHullHit = false;
  run.waveKills = 0;
  run.waveVirizaAirKills = 0;
  run.waveEnemyKills = 0;
  run.waveSpawned = 0;
  run.waveReplacementSpawns = 0;
  run.waveEnemySpawned = 0;
  run.waveTarget = plan.totalTarget;
  run.wavePauseUntil = 0;
  run.waveCompleteMessage = "";
  run.waveStartedAt = now;
  run.waveLastProgressAt = now;
  run.waveLastProgressKey = NO_PROGRESS_KEY;
  run.waveStragglerSince = 0;

  const wave = plan.boss ? "boss wave incoming" : `wave ${run.waveIndex}/${WAVES_PER_LEVEL}`;
  const directive = run.missionObjective ? ` Directive: ${run.missionObjective.name}.` : "";
  setStatus(`${LEVELS[run.levelIndex]?.name}: ${wave}.${directive}`);
  emit("wavePrepared");
}

/** Delays the wave's first meteor and first mine by one spawn interval. */
export function restartSpawnTimers(now: number): void {
  run.lastSpawnTime = now;
  run.lastGroundHazardTime = now;
}

/** Ends the break and starts the next wave. */
export function startNextWave(now: number): void {
  emit("breakEnded");
  ops.claimSelectedRewardChoices();
  leaveCheckpoint();
  hideWaveBanner();
  run.waveIndex++;
  prepareWave();
  restartSpawnTimers(now);
  ops.updateHud();
}

define("addVirizaReplacementSpawn", (reason = "missed") => {
  if (!isCombatActive()) return;
  const { regularTarget } = ops.getWavePlan();
  if (run.waveReplacementSpawns < Math.max(12, 6 * regularTarget)) run.waveReplacementSpawns++;
  if (reason !== "platform") return;
  setStatus(
    `Viriza hit the platform — destroy meteors in the air. Air kills: ${run.waveVirizaAirKills}/${regularTarget}.`,
  );
});

exposeToConsole({ prepareWave, startNextWave });
