/**
 * The pause between two waves or sectors: a countdown that ends by itself. Before the boss wave and after a sector the
 * checkpoint comes first, and leaving it starts the countdown.
 */
import { clock } from "../core/clock";
import { WAVES_PER_LEVEL } from "../core/constants";
import { define, ops } from "../core/operations";
import { progress } from "../core/progress";
import { run } from "../core/run";
import { publish } from "../core/services";
import { LEVELS, RUN_MODULES } from "../core/tables";
import { leaveCheckpoint } from "./checkpoint";
import { bannerState, showWaveBanner } from "./wave-banner";

declare module "../core/operations" {
  interface Operations {
    /** The continue button: leaves the checkpoint for a countdown. */
    continueRewardPause(): void;
  }
}

const BREAK_MS = 10_000;
const TRAINING_BREAK_MS = 3_500;

function breakLength(): number {
  return run.tutorialMode && !progress.tutorialComplete ? TRAINING_BREAK_MS : BREAK_MS;
}

const sectorName = () => LEVELS[run.levelIndex]?.name || `Sector ${run.levelIndex + 1}`;

/** The pilot picks a bonus after the wave before the boss wave. */
export function isBonusWave(wave: number): boolean {
  return Number(wave) === WAVES_PER_LEVEL - 1;
}

/** Starts the countdown after a wave. */
export function startWaveBreak(wave: number, note = ""): void {
  const length = breakLength();
  const isBossNext = wave + 1 >= WAVES_PER_LEVEL;
  run.wavePauseUntil = clock.now() + length;
  showWaveBanner({
    kind: "wave",
    total: length,
    kicker: sectorName(),
    title: `WAVE ${wave} CLEARED`,
    next: isBossNext ? "Sector boss wave in" : `Wave ${wave + 1} starts in`,
    note,
    isBossNext,
  });
  ops.updateHud();
}

/** Starts the countdown after a sector. */
export function startSectorBreak(): void {
  const length = breakLength();
  const isLast = run.levelIndex + 1 >= LEVELS.length;
  run.levelPauseUntil = clock.now() + length;
  showWaveBanner({
    kind: "sector",
    total: length,
    kicker: "Sector secured",
    title: `${sectorName().toUpperCase()} CLEARED`,
    next: isLast ? "Final debrief in" : "Next sector in",
    note: "",
    isBossNext: false,
  });
  ops.updateHud();
}

define("continueRewardPause", () => {
  if (!run.rewardPause) return;
  const { type } = run.rewardPause;
  const picked = RUN_MODULES.find((row) => row.id === run.selectedRewardLootId);
  ops.claimSelectedRewardChoices();
  leaveCheckpoint();
  ops.closeMenu();
  if (type === "level") startSectorBreak();
  else startWaveBreak(run.waveIndex, picked ? `Bonus active: ${picked.name}` : "");
});

publish("virizaWaveFlow", { BREAK_MS, isBonusWave, banner: bannerState });
