/** Enters a sector: its colours, sky and opening line, and the step from one sector to the next. */

import { Color } from "three";
import { setStatus } from "../../core/browser/speak";
import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { CAMPAIGN_WON, run } from "../../core/state/run";
import { getSectorModifier } from "../../core/state/sector-conditions";
import { stage } from "../../core/state/stage";
import { LEVELS, type SectorRow } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { randomBetween } from "../../core/values/random";
import { playLevelUpSound } from "../../engine/audio/interface-sounds";
import { playBackgroundMusic } from "../../engine/audio/soundtrack";
import { emitParticles } from "../../engine/effects/emitters";
import { applyDeckSurfaceSkin } from "../../engine/scene/plain-deck";
import { applyPanoramaSky } from "../../engine/scene/sky";
import { addVisualBackdrops } from "../../engine/scene/stars";
import { leaveCheckpoint } from "./checkpoint";
import { clearGroundMines } from "./clear-field";
import { hideWaveBanner } from "./wave-banner";
import { prepareWave, restartSpawnTimers } from "./wave-start";

/** Makes this sector (counted from 0) the current one and recolours the scene. `quiet` skips particles and sounds. */
export function applyLevel(index: number, quiet = false): void {
  // The sector is shown before the event is sent, so listeners already find `run.levelIndex` and
  // the scene changed.
  showSector(index, quiet);
  emit("sectorShown", index, quiet);
}

function showSector(index: number, quiet: boolean): void {
  // Set first, because the modifier, the sky, the backdrops and the deck below all read the sector
  // from `run`. The index must lie within `LEVELS`; the cast doesn't check it.
  run.levelIndex = index;
  const level = LEVELS[index] as SectorRow;
  recolourScene(level);
  const modifier = `Modifier: ${getSectorModifier().name}.`;
  // The start of a run comes this way: it may begin in any wave, hence the wave in the text, and
  // it starts the music itself.
  if (quiet) {
    setStatus(`${level.message} Wave ${run.waveIndex}/${WAVES_PER_LEVEL}. ${modifier}`);
    return;
  }
  setStatus(`${level.message} ${modifier}`);
  emitParticles({ x: 0, y: 0.4, z: 0 }, 42, level.ring);
  playLevelUpSound(index);
  if (run.gameRunning) playBackgroundMusic();
}

function recolourScene(level: SectorRow): void {
  // Without a scene there is nothing to recolour, but the sector still becomes current and its
  // status line is still set.
  if (!stage.scene) return;
  stage.scene.background = new Color(level.sky);
  stage.scene.fog?.color.set(level.sky);
  const { sectorAccentLight, sectorRimLight } = stage.scene.userData;
  sectorAccentLight?.color.set(level.accent);
  sectorRimLight?.color.set(level.ring);
  applyPanoramaSky(run.levelIndex);
  addVisualBackdrops(run.levelIndex);
  applyDeckSurfaceSkin(run.levelIndex);
}

/** Ends the break and starts the next sector. After the last one, the run ends as won. */
export function startNextLevel(now: number): void {
  emit("breakEnded");
  // The selected cards are claimed before the checkpoint is left and before the sector changes.
  ops.claimSelectedRewardChoices();
  leaveCheckpoint();
  hideWaveBanner();
  // With the last sector cleared, `run.levelIndex` stays on it and the run ends, so no index past
  // the table is ever entered.
  if (run.levelIndex + 1 >= LEVELS.length) {
    emit("campaignWon");
    ops.gameOver(CAMPAIGN_WON);
    return;
  }
  run.levelIndex++;
  // Score, coins and rewards count per sector; left standing, they would show up again in the next
  // sector's report.
  run.levelScore = 0;
  run.levelCoins = 0;
  run.levelRewards = [];
  clearGroundMines();
  // The spawn director stops at a maximum of mines per sector, so without this reset a full count
  // would keep the new sector free of mines.
  run.levelMinesSpawned = 0;
  run.waveIndex = 1;
  run.missionObjective = ops.createMissionObjective(run.levelIndex);
  run.missionObjectiveRewarded = false;
  run.currentDangerEvent = null;
  run.nextDangerEventAt = now + randomBetween(12_000, 22_000);
  // Comes after sector, wave and directive are set, so that the wave is prepared for the new
  // sector and not for the old one.
  prepareWave();
  run.levelStartTime = now;
  run.levelPauseUntil = 0;
  run.levelCompleteMessage = "";
  restartSpawnTimers(now);
  // Not quiet, unlike the start of a run: particles and the sound mark the step into the new
  // sector.
  applyLevel(run.levelIndex);
  ops.updateHud();
  emit("sectorStarted");
}

exposeToConsole({ applyLevel, startNextLevel });
