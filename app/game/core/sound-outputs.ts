/** Where sounds go, and the one sound that the core makes itself. */
import { define, ops } from "./operations";
import { stage } from "./stage";

declare module "./operations" {
  interface Operations {
    /** A raider or boss warps in. */
    playEnemyWarpSound(isBoss?: boolean): void;
  }
}

/** A stored volume as a number from 0 to 1; 0.75 for anything that is no number. */
export function clampVolume(value: unknown): number {
  const volume = Number(value);
  return Number.isFinite(volume) ? Math.min(1, Math.max(0, volume)) : 0.75;
}

/** The output for effects: their bus, else the master bus, else the speakers. */
export function getAudioOutput(): AudioNode | null {
  return stage.sfxGainNode ?? stage.masterGainNode ?? stage.audioContext?.destination ?? null;
}

export function getMusicAudioOutput(): AudioNode | null {
  return stage.musicGainNode ?? stage.masterGainNode ?? stage.audioContext?.destination ?? null;
}

define("playEnemyWarpSound", (isBoss = false) => {
  if (isBoss) {
    ops.playPitchDrop(620, 110, 0.42, 0.12, "sawtooth");
    ops.playNoiseBurst(0.34, 0.1, 1200, "bandpass");
  } else {
    ops.playPitchDrop(440, 180, 0.24, 0.06, "sawtooth");
    ops.playNoiseBurst(0.18, 0.045, 1800, "bandpass");
  }
});
