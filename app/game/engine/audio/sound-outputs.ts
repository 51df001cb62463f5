/** Where sounds go. */

import { stage } from "../../core/state/stage";
import { clamp01 } from "../../core/values/rounding";

/** A stored volume as a number from 0 to 1; 0.75 for anything that is no number. */
export function clampVolume(value: unknown): number {
  const volume = Number(value);
  return Number.isFinite(volume) ? clamp01(volume) : 0.75;
}

/** The output for effects: their bus, else the master bus, else the speakers. */
export function getAudioOutput(): AudioNode | null {
  return stage.sfxGainNode ?? stage.masterGainNode ?? stage.audioContext?.destination ?? null;
}

export function getMusicAudioOutput(): AudioNode | null {
  return stage.musicGainNode ?? stage.masterGainNode ?? stage.audioContext?.destination ?? null;
}
