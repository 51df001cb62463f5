/**
 * The countdown between two waves or sectors. Before the boss wave and after a sector, the checkpoint opens first, and
 * closing it starts the countdown.
 */

import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { LEVELS, RUN_MODULES } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { leaveCheckpoint } from "./checkpoint";
import { closeMenu } from "./menu-pause";
import { bannerState, showWaveBanner } from "./wave-banner";

declare module "../../core/operations" {
  interface Operations {
    /** The checkpoint's continue button: closes the checkpoint and starts the countdown. */
    continueRewardPause(): void;
  }
}

declare module "../../core/services" {
  interface Services {
    virizaWaveFlow: {
      /** Length of the countdown. */
      BREAK_MS: number;
      isBonusWave(wave: number): boolean;
      /** What the countdown shows; null if there is none. */
      banner: typeof bannerState;
    };
  }
}

const BREAK_MS = 10_000;
const TRAINING_BREAK_MS = 3_500;

/** Whether the pilot picks a bonus after this wave. It is the one before the boss wave. */
export function isBonusWave(wave: number): boolean {
  return Number(wave) === WAVES_PER_LEVEL - 1;
}

const sectorName = () => LEVELS[run.levelIndex]?.name || `Sector ${run.levelIndex + 1}`;

function waveBannerText() {
  const next = run.waveIndex + 1;
  const isBossNext = next >= WAVES_PER_LEVEL;
  return {
    kicker: sectorName(),
    title: `WAVE ${run.waveIndex} CLEARED`,
    next: isBossNext ? "Sector boss wave in" : `Wave ${next} starts in`,
    isBossNext,
  };
}

function sectorBannerText() {
  return {
    kicker: "Sector secured",
    title: `${sectorName().toUpperCase()} CLEARED`,
    next: run.levelIndex + 1 >= LEVELS.length ? "Final debrief in" : "Next sector in",
    isBossNext: false,
  };
}

/** Starts the countdown to the next wave or sector. It runs once per break: a menu pause doesn't start it again. */
export function startBreak(kind: "wave" | "sector", note = ""): void {
  const total = isTraining() ? TRAINING_BREAK_MS : BREAK_MS;
  run[kind === "sector" ? "levelPauseUntil" : "wavePauseUntil"] = clock.now() + total;
  showWaveBanner({ kind, total, note, ...(kind === "sector" ? sectorBannerText() : waveBannerText()) });
  ops.updateHud();
  emit("breakStarted");
}

define("continueRewardPause", () => {
  if (!run.rewardPause) return;
  const { type } = run.rewardPause;
  const picked = RUN_MODULES.find((row) => row.id === run.selectedRewardLootId);
  ops.claimSelectedRewardChoices();
  leaveCheckpoint();
  closeMenu();
  startBreak(type === "level" ? "sector" : "wave", picked ? `Bonus active: ${picked.name}` : "");
});

publish("virizaWaveFlow", { BREAK_MS, isBonusWave, banner: bannerState });

exposeToConsole({ startBreak });
