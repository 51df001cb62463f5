/**
 * The pause between two waves or sectors: a countdown that ends by itself. Before the boss wave and after a sector the
 * checkpoint comes first, and leaving it starts the countdown.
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
    /** The continue button: leaves the checkpoint for a countdown. */
    continueRewardPause(): void;
  }
}

declare module "../../core/services" {
  interface Services {
    virizaWaveFlow: {
      /** Length of a break. */
      BREAK_MS: number;
      isBonusWave(wave: number): boolean;
      /** What the countdown shows; null without one. */
      banner: typeof bannerState;
    };
  }
}

const BREAK_MS = 10_000;
const TRAINING_BREAK_MS = 3_500;

/** The pilot picks a bonus after the wave before the boss wave. */
export function isBonusWave(wave: number): boolean {
  return Number(wave) === WAVES_PER_LEVEL - 1;
}

const sectorName = () => LEVELS[run.levelIndex]?.name || `Sector ${run.levelIndex + 1}`;

function waveWords() {
  const next = run.waveIndex + 1;
  const isBossNext = next >= WAVES_PER_LEVEL;
  return {
    kicker: sectorName(),
    title: `WAVE ${run.waveIndex} CLEARED`,
    next: isBossNext ? "Sector boss wave in" : `Wave ${next} starts in`,
    isBossNext,
  };
}

function sectorWords() {
  return {
    kicker: "Sector secured",
    title: `${sectorName().toUpperCase()} CLEARED`,
    next: run.levelIndex + 1 >= LEVELS.length ? "Final debrief in" : "Next sector in",
    isBossNext: false,
  };
}

/** Starts the countdown to the next wave or sector. A menu opened in it does not make it another break. */
export function startBreak(kind: "wave" | "sector", note = ""): void {
  const total = isTraining() ? TRAINING_BREAK_MS : BREAK_MS;
  run[kind === "sector" ? "levelPauseUntil" : "wavePauseUntil"] = clock.now() + total;
  showWaveBanner({ kind, total, note, ...(kind === "sector" ? sectorWords() : waveWords()) });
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
