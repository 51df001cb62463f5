import { stage } from "../../core/state/stage";
import { clamp01 } from "../../core/values/math";

/** Turns a stored volume into a number from 0 to 1; 0.75 if it isn't a number. */
export function clampVolume(value: unknown): number {
  const volume = Number(value);
  return Number.isFinite(volume) ? clamp01(volume) : 0.75;
}

/** The node that sound effects connect to: the effects bus, else the master bus, else the speakers. */
export function getAudioOutput(): AudioNode | null {
  return stage.sfxGainNode ?? stage.masterGainNode ?? stage.audioContext?.destination ?? null;
}

export function getMusicAudioOutput(): AudioNode | null {
  return stage.musicGainNode ?? stage.masterGainNode ?? stage.audioContext?.destination ?? null;
}
