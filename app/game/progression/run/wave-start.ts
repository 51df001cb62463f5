/** Opens a wave: its counters, its clocks and its line in the status. */

import { setStatus } from "../../core/browser/spoken";
import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { isRunGoing } from "../../core/loop/run-clock";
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
    /** Counts a lost meteor, so that another comes in its place. */
    addVirizaReplacementSpawn(reason?: "missed" | "platform" | "deckShot"): void;
  }
}

/** Resets the wave's counters and shows its status line. */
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

/** The first meteor and the first mine wait for one interval. */
export function restartSpawnClocks(now: number): void {
  run.lastSpawnTime = now;
  run.lastGroundHazardTime = now;
}

/** Leaves the break and opens the next wave. */
export function startNextWave(now: number): void {
  emit("breakEnded");
  ops.claimSelectedRewardChoices();
  leaveCheckpoint();
  hideWaveBanner();
  run.waveIndex++;
  prepareWave();
  restartSpawnClocks(now);
  ops.updateHud();
}

define("addVirizaReplacementSpawn", (reason = "missed") => {
  if (!isRunGoing()) return;
  const { regularTarget } = ops.getWavePlan();
  if (run.waveReplacementSpawns < Math.max(12, 6 * regularTarget)) run.waveReplacementSpawns++;
  if (reason !== "platform") return;
  setStatus(
    `Viriza hit the platform — destroy meteors in the air. Air kills: ${run.waveVirizaAirKills}/${regularTarget}.`,
  );
});

exposeToConsole({ prepareWave, startNextWave });
